/*
 * Carries voices and pictures between the joined channels and the relay. Calls from outside mostly
 * just note what is wanted; Step then brings each channel in line with it: it tells the relay,
 * settles what is published, shows pictures, and mixes and sends sound. What the relay sends comes
 * in through Receive on the network thread, and whatever touches channels_ is posted to the main
 * thread. News for the handler is posted there too, and carries copies, since its channel may be
 * gone by then.
 */
#include "voice/rtc/RtcEngineEx.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <optional>
#include <utility>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/loop/Frame.h"
#include "engine/loop/MainThread.h"
#include "engine/media/PcmEncoder.h"
#include "engine/media/VideoDevices.h"
#include "engine/text/Format.h"
#include "voice/rtc/VideoChannel.h"

namespace zevrin::voice::rtc {

using engine::Clock;
using wire::VoicePacket;

namespace {

// All are negative, so that a caller can tell them from 0, which means success.
enum Refusal { kInvalidArgument = -2, kNotInitialized = -7, kRejected = -17, kNotInChannel = -113 };

constexpr double kTellInterval = 1;  // seconds; shorter than the relay's patience
constexpr double kJoinInterval = 0.25;
constexpr double kPatience = 4;  // with a relay that doesn't answer
constexpr double kLongAgo = -std::numeric_limits<double>::infinity();
constexpr std::size_t kLongestName = 200;
constexpr std::size_t kRecordedFrame = kVoiceRate / 10;
constexpr int kMostWaitingPictures = 4000;  // pieces of them; more are lost

// The list is never destroyed, so an engine that goes at the very end of the program can still
// take itself out of it.
std::vector<RtcEngineEx*>& Engines() {
  static auto* engines = new std::vector<RtcEngineEx*>;
  return *engines;
}

/// So that it can be seen what the engine was asked to do, and when.
template <class... Arguments>
void Trace(const char* operation, const Arguments&... arguments) {
  // The arguments are joined by commas; the first finds the string empty and gets none before it.
  std::string all;
  ((all += (all.empty() ? "" : ", ") + engine::Format("{0}", arguments)), ...);
  engine::LogInfo(engine::Format("[RtcEngineEx] {0}({1})", operation, all));
}

std::string WishesOf(const ChannelMediaOptions& options) {
  std::string wishes = engine::Format("{0}", options.clientRoleType);
  if (options.publishMicrophoneTrack) wishes += " microphone";
  if (options.publishCustomAudioTrack) wishes += " track";
  if (options.publishCameraTrack) wishes += " camera";
  if (options.publishScreenTrack) wishes += " screen";
  if (options.publishScreenCaptureAudio) wishes += " screen's sound";
  return wishes;
}

int Milliseconds(double seconds) {
  return static_cast<int>(seconds * 1000);
}

float Peak(const std::vector<float>& samples) {
  float peak = 0;
  for (const float sample : samples) peak = std::max(peak, std::abs(sample));
  return peak;
}

/// Of a sound, and for a moment after it.
class Loudness {
 public:
  /// There may be no samples, without a microphone.
  float Add(const std::vector<float>& samples, std::size_t moments) {
    // Counted in samples: a peak of 0.8 has sunk to 0.4 after a tenth of a second without anything
    // louder.
    constexpr float kHalfLife = 0.1f * kVoiceRate;
    peak_ *= std::exp2(-static_cast<float>(moments) / kHalfLife);
    return peak_ = std::max(peak_, Peak(samples));
  }

 private:
  float peak_ = 0;
};

AudioVolumeInfo VolumeOf(std::uint32_t uid, float peak) {
  // From 0 to 255, rounded down. A peak of 0.01 gives 2, which doesn't count as a voice yet; 0.012
  // gives 3, which does.
  const auto volume = static_cast<std::uint32_t>(std::min(peak, 1.f) * 255);
  return {.uid = uid, .volume = volume, .vad = volume > 2};
}

}  // namespace

// What the engine knows of one channel, from joining until leaving. A lost connection doesn't end
// it: the options and volumes stay, and state goes back to connected with the relay's next answer.
struct RtcEngineEx::Channel {
  RtcConnection connection;
  ChannelMediaOptions options;
  std::uint32_t join;  // which of this engine's
  double since;
  VideoChannel video;

  CONNECTION_STATE_TYPE state = CONNECTION_STATE_CONNECTING;
  // At minus infinity any interval has passed, so the next step tells the relay at once. Others
  // set it back to this when there is news that shouldn't wait.
  double told = kLongAgo;    // the relay, that we are here
  double heard = kLongAgo;   // from the relay
  // Set with the first complaint, so that it isn't repeated in each frame.
  bool isOverdue = false;    // its first answer
  bool knowsOthers = false;  // and so does the handler

  // As last reported.
  CLIENT_ROLE_TYPE role = CLIENT_ROLE_AUDIENCE;
  // Publishes() goes by this, so sound is sent only after UpdatePublishing has settled it.
  STREAM_PUBLISH_STATE audio = PUB_STATE_NO_PUBLISHED;

  std::optional<VoiceEncoder> encoder;  // from the first word on
  std::map<std::uint32_t, std::shared_ptr<RemoteVoice>> speakers;
  // Kept apart from the speakers, so that a volume can be set before somebody comes and still
  // holds when he comes back.
  std::map<std::uint32_t, int> volumes;

  double indicationInterval = 0;
  double indicated = 0;
  float ownPeak = 0;         // since then
  Loudness person, program;  // of what he says there, and of all else
  std::uint32_t activeSpeaker = 0;

  bool IsJoined() const { return state == CONNECTION_STATE_CONNECTED; }
  bool Publishes() const { return audio == PUB_STATE_PUBLISHED; }
};

// The camera's opener reads cameraId_ when it is called, not now, so a device chosen later is used
// at the next opening.
RtcEngineEx::RtcEngineEx()
    : camera_(
          VIDEO_SOURCE_CAMERA_PRIMARY,
          [this] { return engine::VideoDevices::OpenCamera(cameraId_); },
          TellOf(VIDEO_SOURCE_CAMERA_PRIMARY)),
      screen_(VIDEO_SOURCE_SCREEN_PRIMARY, engine::VideoDevices::OpenScreen,
              TellOf(VIDEO_SOURCE_SCREEN_PRIMARY)) {
  Engines().push_back(this);
}

RtcEngineEx::~RtcEngineEx() {
  // Out of the list first, so that StepAll no longer reaches it; then the channels are left while
  // the link can still tell the relay.
  std::erase(Engines(), this);
  LeaveChannel();
}

int RtcEngineEx::Initialize(const RtcEngineContext& context) {
  Trace("Initialize", context.server.host, context.server.port, context.audioScenario,
        context.areaCode);
  try {
    // If this throws, link_ stays as it was. Without a link JoinChannelEx refuses, so no channel
    // can come to use one that isn't there.
    link_ = std::make_unique<VoiceLink>(context.server, context.appId,
                                        [this](VoicePacket packet) { Receive(std::move(packet)); });
    return SetAudioScenario(context.audioScenario);
  } catch (const std::exception& failure) {
    engine::LogWarning(std::string("Voices can't be carried: ") + failure.what());
    return kRejected;
  }
}

int RtcEngineEx::SetAudioProfile(AUDIO_PROFILE_TYPE profile) {
  Trace("SetAudioProfile", profile);
  // Indexed by the profile, so each profile below AUDIO_PROFILE_NUM needs its entry here, in the
  // order of the enum.
  static constexpr std::array kBits{32'000, 18'000, 32'000, 48'000, 64'000, 96'000, 16'000};
  if (profile < 0 || profile >= AUDIO_PROFILE_NUM) return kInvalidArgument;
  SetQuality({.bitsPerSecond = kBits[profile], .isMusic = quality_.isMusic});
  return 0;
}

int RtcEngineEx::SetAudioScenario(AUDIO_SCENARIO_TYPE scenario) {
  Trace("SetAudioScenario", scenario);
  if (scenario < 0 || scenario >= AUDIO_SCENARIO_NUM) return kInvalidArgument;
  const bool isMusic =
      scenario == AUDIO_SCENARIO_GAME_STREAMING || scenario == AUDIO_SCENARIO_CHORUS;
  // The profile sets the bits and the scenario the music; each keeps the other's half as it is.
  SetQuality({.bitsPerSecond = quality_.bitsPerSecond, .isMusic = isMusic});
  return 0;
}

// Encoders exist only where something has been sent already. Those made later start with quality_,
// so the change reaches them as well.
void RtcEngineEx::SetQuality(const VoiceQuality& quality) {
  quality_ = quality;
  input_.isCleaned = !quality.isMusic;
  for (const auto& [name, channel] : channels_) {
    if (channel->encoder) channel->encoder->SetQuality(quality);
  }
}

// It isn't owned. Events look for it when they are delivered, so one raised earlier goes to the
// handler set by then, or is dropped if there is none.
int RtcEngineEx::InitEventHandler(IRtcEngineEventHandler* handler) {
  handler_ = handler;
  return 0;
}

// It is noted twice: here for what the microphone records, and in the playback. It isn't owned, so
// it has to be unregistered before it goes.
int RtcEngineEx::RegisterAudioFrameObserver(IAudioFrameObserver* observer) {
  if (!observer) return kInvalidArgument;
  observers_.push_back(observer);
  playback_.AddObserver(observer);
  return 0;
}

int RtcEngineEx::UnregisterAudioFrameObserver(IAudioFrameObserver* observer) {
  playback_.RemoveObserver(observer);
  return std::erase(observers_, observer) ? 0 : kInvalidArgument;
}

// Nothing is sent yet, and 0 just means that the channel is noted. The next step tells the relay,
// and the handler hears of success once HearSpeakers gets the first answer.
int RtcEngineEx::JoinChannelEx(const std::string&, const RtcConnection& connection,
                               const ChannelMediaOptions& options) {
  Trace("JoinChannelEx", connection.channelId, connection.localUid, WishesOf(options));
  if (!link_) return kNotInitialized;
  const std::string& name = connection.channelId;
  if (name.empty() || name.size() > kLongestName) return kInvalidArgument;
  // Channels are found by name alone, so a name can't be joined a second time, not even with
  // another uid.
  if (channels_.contains(name)) return kRejected;
  const VideoChannel::Link link{.send = [this](const VoicePacket& packet) { link_->Send(packet); },
                                .raise = [this](RtcEvent event) { Raise(std::move(event)); }};
  channels_[name].reset(new Channel{.connection = connection,
                                    .options = options,
                                    .join = ++joins_,
                                    .since = Clock::UnscaledNow(),
                                    .video = {connection, link}});
  return 0;
}

int RtcEngineEx::UpdateChannelMediaOptionsEx(const ChannelMediaOptions& options,
                                             const RtcConnection& connection) {
  Trace("UpdateChannelMediaOptionsEx", connection.channelId, WishesOf(options));
  Channel* channel = Find(connection);
  if (!channel) return kNotInChannel;
  channel->options = options;
  // A new role changes what the relay is told, and shouldn't wait for the next regular time.
  channel->told = kLongAgo;
  return 0;
}

int RtcEngineEx::LeaveChannelEx(const RtcConnection& connection) {
  Trace("LeaveChannelEx", connection.channelId);
  Channel* channel = Find(connection);
  if (!channel) return kNotInChannel;
  // While the channel still exists, since the packet is made from its name, uid and join.
  Tell(*channel, VoicePacket::Kind::Absent);
  for (const auto& [uid, voice] : channel->speakers) {
    playback_.Remove({connection.channelId, uid});
  }
  const int duration = static_cast<int>(Clock::UnscaledNow() - channel->since);
  // The event gets a copy of the connection, because the channel is erased before it is delivered.
  Raise([left = channel->connection, duration](auto& handler) {
    handler.OnLeaveChannel(left, duration);
  });
  channels_.erase(connection.channelId);
  return 0;
}

// Each call erases one channel, which ends the loop. The connection is copied, since
// LeaveChannelEx would otherwise hold a reference into the channel that it erases.
void RtcEngineEx::LeaveChannel() {
  while (!channels_.empty()) LeaveChannelEx(RtcConnection(channels_.begin()->second->connection));
}

CONNECTION_STATE_TYPE RtcEngineEx::GetConnectionStateEx(const RtcConnection& connection) const {
  const Channel* channel = Find(connection);
  return channel ? channel->state : CONNECTION_STATE_DISCONNECTED;
}

// Just the microphone is left out; a custom track or the screen's sound goes on. If nothing else
// is published, the next step reports that publishing has ended.
int RtcEngineEx::MuteLocalAudioStream(bool mute) {
  Trace("MuteLocalAudioStream", mute);
  muted_ = mute;
  return 0;
}

int RtcEngineEx::SetRecordingDevice(const std::string& id) {
  Trace("SetRecordingDevice", id);
  input_.SetDevice(id);
  return 0;
}

int RtcEngineEx::AdjustRecordingSignalVolume(int volume) {
  Trace("AdjustRecordingSignalVolume", volume);
  input_.volume = std::max(volume, 0);
  return 0;
}

// The numbers count up, so that of a destroyed track isn't given to the next one.
std::uint32_t RtcEngineEx::CreateCustomAudioTrack() {
  Trace("CreateCustomAudioTrack");
  const std::lock_guard lock(tracksMutex_);
  tracks_[++lastTrack_] = std::make_shared<CustomAudioTrack>();
  return lastTrack_;
}

int RtcEngineEx::DestroyCustomAudioTrack(std::uint32_t track) {
  Trace("DestroyCustomAudioTrack", track);
  const std::lock_guard lock(tracksMutex_);
  return tracks_.erase(track) ? 0 : kInvalidArgument;
}

int RtcEngineEx::GetAudioTrackCount() {
  const std::lock_guard lock(tracksMutex_);
  return static_cast<int>(tracks_.size());
}

// Brings a frame to one channel of sound at kVoiceRate and adds it to the track. A frame that
// finds no room is refused whole, with kRejected.
int RtcEngineEx::PushAudioFrame(const AudioFrame& frame, std::uint32_t track) {
  std::unique_lock lock(tracksMutex_);
  const auto found = tracks_.find(track);
  if (found == tracks_.end() || frame.channels < 1 || frame.samplesPerSec < 1) {
    return kInvalidArgument;
  }
  // Sharing the track keeps it alive if it is destroyed meanwhile, so the slow work below can do
  // without the lock.
  const auto to = found->second;
  lock.unlock();
  const auto all = engine::PcmEncoder::Decode(frame.RawBuffer);
  // Each sample is the mean of its channels: 0.2 on the left and 0.6 on the right make 0.4. An
  // incomplete set at the end is dropped by the division.
  std::vector<float> mono(all.size() / frame.channels);
  for (std::size_t i = 0; i < mono.size(); ++i) {
    for (int k = 0; k < frame.channels; ++k) mono[i] += all[i * frame.channels + k];
    mono[i] /= static_cast<float>(frame.channels);
  }
  mono = engine::PcmEncoder::Resample(mono, frame.samplesPerSec, kVoiceRate);
  return to->Push(mono) ? 0 : kRejected;
}

int RtcEngineEx::AdjustUserPlaybackSignalVolumeEx(std::uint32_t uid, int volume,
                                                  const RtcConnection& connection) {
  Channel* channel = Find(connection);
  if (!channel) return kNotInChannel;
  // Somebody unknown starts at 100. The volume is kept even if he isn't in the channel, and
  // SetSpeakers applies it when he comes.
  int& known = channel->volumes.try_emplace(uid, 100).first->second;
  const int before = std::exchange(known, std::max(volume, 0));
  // It changes in each frame while somebody walks.
  if (before / 10 != known / 10) {
    // Just a change of the tens is logged: from 57 to 52 says nothing, from 52 to 49 does.
    Trace("AdjustUserPlaybackSignalVolumeEx", uid, known, connection.channelId);
  }
  const auto speaker = channel->speakers.find(uid);
  if (speaker != channel->speakers.end()) speaker->second->volume = known;
  return 0;
}

// This reaches the channels joined now; one joined later starts without it.
int RtcEngineEx::AdjustUserPlaybackSignalVolume(std::uint32_t uid, int volume) {
  for (const auto& [name, channel] : channels_) {
    AdjustUserPlaybackSignalVolumeEx(uid, volume, channel->connection);
  }
  return 0;
}

int RtcEngineEx::EnableAudioVolumeIndicationEx(int intervalMs, int, bool,
                                               const RtcConnection& connection) {
  Channel* channel = Find(connection);
  if (!channel) return kNotInChannel;
  // Zero or less turns the reports off. Otherwise the first one comes a whole interval from now.
  channel->indicationInterval = intervalMs / 1000.0;
  channel->indicated = Clock::UnscaledNow();
  return 0;
}

// Like the other video switches this sets a flag; ShowPictures and See go by it when they are next
// called.
int RtcEngineEx::EnableLocalVideo(bool enable) {
  Trace("EnableLocalVideo", enable);
  hasCamera_ = enable;
  return 0;
}

int RtcEngineEx::StartPreview() {
  Trace("StartPreview");
  hasPreview_ = true;
  return 0;
}

int RtcEngineEx::StopPreview() {
  Trace("StopPreview");
  hasPreview_ = false;
  return 0;
}

int RtcEngineEx::SetVideoDevice(const std::string& id) {
  Trace("SetVideoDevice", id);
  cameraId_ = id;
  // An open camera would go on with the old device; closed, it has to be opened anew, with the new
  // id.
  camera_.Close();
  return 0;
}

int RtcEngineEx::SetVideoEncoderConfiguration(const engine::VideoForm& form) {
  Trace("SetVideoEncoderConfiguration", form.width, form.height);
  if (form.width <= 0 || form.height <= 0 || form.picturesPerSecond <= 0) return kInvalidArgument;
  cameraForm_ = form;
  return 0;
}

int RtcEngineEx::StartScreenCapture(const engine::VideoForm& form) {
  Trace("StartScreenCapture", form.width, form.height);
  screenForm_ = form;
  hasScreen_ = true;
  return 0;
}

int RtcEngineEx::StopScreenCapture() {
  Trace("StopScreenCapture");
  hasScreen_ = false;
  return 0;
}

int RtcEngineEx::MuteLocalVideoStream(bool mute) {
  Trace("MuteLocalVideoStream", mute);
  videoMuted_ = mute;
  return 0;
}

// For uid 0 it is the player's own picture, and the channel doesn't matter. His camera can be seen
// with the preview alone, without being enabled for others. Null when the source is off or the
// channel isn't joined.
std::shared_ptr<const engine::Picture> RtcEngineEx::See(std::uint32_t uid,
                                                        const std::string& channel,
                                                        VIDEO_SOURCE_TYPE source) {
  if (uid == 0 && source == VIDEO_SOURCE_SCREEN_PRIMARY) {
    return hasScreen_ ? screen_.See() : nullptr;
  }
  if (uid == 0) return hasCamera_ || hasPreview_ ? camera_.See() : nullptr;
  const auto found = channels_.find(channel);
  return found == channels_.end() ? nullptr : found->second->video.See(uid);
}

RtcEngineEx::Channel* RtcEngineEx::Find(const RtcConnection& connection) const {
  const auto found = channels_.find(connection.channelId);
  // The uid has to match too, so a connection kept from an earlier stay under another uid finds
  // nothing.
  if (found == channels_.end() || found->second->connection != connection) return nullptr;
  return found->second.get();
}

// Delivers an event on the main thread. The weak pointer is asked before anything else, because
// handler_ belongs to the engine and can't be read once that is gone.
void RtcEngineEx::Raise(RtcEvent event) {
  engine::MainThread::Post([this, alive = std::weak_ptr(alive_), event = std::move(event)] {
    if (!alive.expired() && handler_) event(*handler_);
  });
}

void RtcEngineEx::RaiseError(ERROR_CODE_TYPE error, std::string message) {
  Raise([error, message = std::move(message)](auto& handler) { handler.OnError(error, message); });
}

VideoInput::Tell RtcEngineEx::TellOf(VIDEO_SOURCE_TYPE source) {
  return [this, source](LOCAL_VIDEO_STATE state, const std::string& reason) {
    Raise([=](auto& handler) { handler.OnLocalVideoStateChanged(source, state, reason); });
  };
}

// On the network thread.
void RtcEngineEx::Receive(VoicePacket packet) {
  // Sound goes straight to the playback, without waiting for a frame. The list of speakers changes
  // channels_ and has to go to the main thread. Kinds after Sound are taken for pictures, so their
  // order in the enum matters.
  if (packet.kind == VoicePacket::Kind::Sound) {
    playback_.Receive({packet.channel, packet.user}, packet.number, std::move(packet.content));
  } else if (packet.kind == VoicePacket::Kind::Speakers) {
    engine::MainThread::Post([this, alive = std::weak_ptr(alive_), packet = std::move(packet)] {
      if (!alive.expired()) HearSpeakers(packet);
    });
  } else if (packet.kind > VoicePacket::Kind::Sound) {
    ReceivePicture(std::move(packet));
  }
}

void RtcEngineEx::ReceivePicture(VoicePacket packet) {
  if (packet.content.size() > PictureJoiner::kLongestPiece) return;
  // While the main thread is held up, pieces would pile up without end. At 4000 of at most 1103
  // octets each, their content stays below 4.5 million octets.
  if (waitingPictures_ >= kMostWaitingPictures) return;
  ++waitingPictures_;
  engine::MainThread::Post([this, alive = std::weak_ptr(alive_), packet = std::move(packet)] {
    if (alive.expired()) return;
    // After the check, as the count is a member too. It falls even if the channel has been left,
    // or its room would be lost for good.
    --waitingPictures_;
    const auto channel = channels_.find(packet.channel);
    if (channel != channels_.end()) channel->second->video.Receive(packet);
  });
}

void RtcEngineEx::AddFrameStep() {
  // One step serves all engines, so it may be added just once however often this is called.
  static bool done = false;
  if (std::exchange(done, true)) return;
  engine::Frame::InsertAfter("Render", "Sound", {"Voice", StepAll});
}

void RtcEngineEx::StepAll() {
  // No engine may be made or destroyed within a step, since that would change the list while it is
  // gone through.
  for (RtcEngineEx* engine : Engines()) engine->Step();
}

// The order matters: StayIn may lose a channel, UpdatePublishing settles who publishes, and
// ShowPictures picks the sources before they make their step. Speak relies on all of that, and the
// volumes come last because it fills ownPeak.
void RtcEngineEx::Step() {
  for (const auto& [name, channel] : channels_) {
    StayIn(*channel);
    UpdatePublishing(*channel);
    ShowPictures(*channel);
  }
  camera_.Step(cameraForm_.picturesPerSecond);
  screen_.Step(screenForm_.picturesPerSecond);
  Speak();
  for (const auto& [name, channel] : channels_) IndicateVolumes(*channel);
  TellTraffic();
}

void RtcEngineEx::TellTraffic() {
  constexpr double kInterval = 2;  // seconds
  const double passed = Clock::UnscaledNow() - trafficTold_;
  if (!link_ || passed < kInterval) return;
  // This sets it to now. The rates are divided by the time that really passed, which a slow frame
  // makes longer: 50'000 taken after 2 s gives 200'000, and after 2.5 s gives 160'000.
  trafficTold_ += passed;
  const int up = static_cast<int>(link_->TakeSent() * 8 / passed);
  const int down = static_cast<int>(link_->TakeReceived() * 8 / passed);
  Raise([=](auto& handler) {
    handler.OnUplinkNetworkInfoUpdated(up);
    handler.OnDownlinkNetworkInfoUpdated(down);
  });
}

void RtcEngineEx::StayIn(Channel& channel) {
  const double now = Clock::UnscaledNow();
  // Once joined, the relay is told every second, so several answers in a row have to fail before
  // the channel counts as lost.
  if (channel.IsJoined() && now - channel.heard > kPatience) Lose(channel);
  // The exchange comes last, so the flag is set only when the wait really was too long. Joining
  // goes on regardless.
  if (channel.state == CONNECTION_STATE_CONNECTING && now - channel.since > kPatience &&
      !std::exchange(channel.isOverdue, true)) {
    RaiseError(ERR_TIMEDOUT, "The relay doesn't answer for " + channel.connection.channelId);
  }
  // Four times a second until the relay answers, also after a loss; then once a second.
  if (now - channel.told < (channel.IsJoined() ? kTellInterval : kJoinInterval)) return;
  channel.told = now;
  Tell(channel, VoicePacket::Kind::Present);
}

void RtcEngineEx::Tell(const Channel& channel, VoicePacket::Kind kind) {
  const auto& options = channel.options;
  const bool speaks = options.clientRoleType == CLIENT_ROLE_BROADCASTER;
  // One octet with a bit for each role. An audience that just listens is told as well, so that the
  // relay goes on sending to it.
  const int presence = (speaks ? VoicePacket::kSpeaks : 0) |
                       (options.autoSubscribeAudio ? VoicePacket::kListens : 0) |
                       (channel.video.Shows() ? VoicePacket::kShows : 0);
  link_->Send({.kind = kind,
               .channel = channel.connection.channelId,
               .user = channel.connection.localUid,
               .number = channel.join,
               .content = std::string(1, static_cast<char>(presence))});
}

// The relay's answer: who speaks in a channel, and that we are in it.
void RtcEngineEx::HearSpeakers(const VoicePacket& packet) {
  Channel* channel = Find({packet.channel, packet.user});
  // The relay sends back the number of the join it answers.
  if (!channel || channel->join != packet.number) return;  // from before we left
  // This is what StayIn measures its patience by.
  channel->heard = Clock::UnscaledNow();
  if (!channel->IsJoined()) {
    // Has to be read before the state is overwritten, as it decides which of two events is raised.
    const bool again = channel->state == CONNECTION_STATE_RECONNECTING;
    channel->state = CONNECTION_STATE_CONNECTED;
    const int elapsed = Milliseconds(channel->heard - channel->since);
    Raise([connection = channel->connection, again, elapsed](auto& handler) {
      if (again) {
        handler.OnRejoinChannelSuccess(connection, elapsed);
      } else {
        handler.OnJoinChannelSuccess(connection, elapsed);
      }
    });
  }
  std::set<std::uint32_t> speakers, showing;
  for (const auto& speaker : VoicePacket::ReadSpeakers(packet.content)) {
    // Everybody listed counts as a speaker, but his pictures are wanted only if the options ask
    // for video.
    speakers.insert(speaker.user);
    if (speaker.shows && channel->options.autoSubscribeVideo) showing.insert(speaker.user);
  }
  SetSpeakers(*channel, speakers, USER_OFFLINE_QUIT);
  channel->video.SetOthers(showing);
  // Asked for with each answer until it has taken effect. Until then ShowPictures holds the
  // player's own pictures back.
  if (!channel->knowsOthers) LetShow(*channel);
}

// Once the handler has heard who else shows something there, he may not want to any more.
void RtcEngineEx::LetShow(const Channel& joined) {
  engine::MainThread::Post(
      [this, alive = std::weak_ptr(alive_), connection = joined.connection, join = joined.join] {
        // Between posting and running, the channel may have been left, joined again or lost. So it
        // is looked up anew, its join compared, and the flag set only if it is still connected.
        Channel* channel = alive.expired() ? nullptr : Find(connection);
        if (channel && channel->join == join) channel->knowsOthers = channel->IsJoined();
      });
}

// The channel stays and StayIn keeps telling the relay. For the handler all others drop out, and
// they join anew with the answer that ends the loss.
void RtcEngineEx::Lose(Channel& channel) {
  channel.state = CONNECTION_STATE_RECONNECTING;
  channel.knowsOthers = false;
  RaiseError(ERR_TIMEDOUT, "The relay answers no more for " + channel.connection.channelId);
  channel.video.SetOthers({});
  SetSpeakers(channel, {}, USER_OFFLINE_DROPPED);
}

// Brings the known speakers in line with the list. With 3 and 5 known and 5 and 8 listed, 3 goes
// offline, 8 joins, and the voice of 5 goes on untouched.
void RtcEngineEx::SetSpeakers(Channel& channel, const std::set<std::uint32_t>& speakers,
                              USER_OFFLINE_REASON_TYPE reason) {
  const RtcConnection& connection = channel.connection;
  std::erase_if(channel.speakers, [&](const auto& known) {
    const std::uint32_t uid = known.first;
    if (speakers.contains(uid)) return false;
    playback_.Remove({connection.channelId, uid});
    Raise([=](auto& handler) { handler.OnUserOffline(connection, uid, reason); });
    return true;
  });
  const int elapsed = Milliseconds(Clock::UnscaledNow() - channel.since);
  for (const std::uint32_t uid : speakers) {
    if (channel.speakers.contains(uid)) continue;
    auto voice = playback_.Add({connection.channelId, uid});
    // Somebody may have set it before he came, or during an earlier stay.
    if (const auto volume = channel.volumes.find(uid); volume != channel.volumes.end()) {
      voice->volume = volume->second;
    }
    channel.speakers[uid] = std::move(voice);
    Raise([=](auto& handler) { handler.OnUserJoined(connection, uid, elapsed); });
  }
}

void RtcEngineEx::UpdatePublishing(Channel& channel) {
  // While the connection is lost, the role and state last reported stand, and a change is reported
  // after rejoining.
  if (!channel.IsJoined()) return;
  const RtcConnection& connection = channel.connection;
  const auto role = channel.options.clientRoleType;
  if (role != channel.role) {
    const auto before = std::exchange(channel.role, role);
    Raise([=](auto& handler) { handler.OnClientRoleChanged(connection, before, role); });
  }
  const bool publishes =
      role == CLIENT_ROLE_BROADCASTER && (UsesMicrophone(channel) || UsesScreenSound(channel) ||
                                          channel.options.publishCustomAudioTrack);
  // This runs in each frame, but the handler hears just of changes.
  if (publishes == channel.Publishes()) return;
  const auto change = [&](STREAM_PUBLISH_STATE now) {
    const auto before = std::exchange(channel.audio, now);
    const int elapsed = Milliseconds(Clock::UnscaledNow() - channel.since);
    Raise([=](auto& handler) {
      handler.OnAudioPublishStateChanged(connection.channelId, before, now, elapsed);
    });
  };
  // Starting is reported in two steps, none to publishing and then to published; ending takes one.
  if (publishes) change(PUB_STATE_PUBLISHING);
  change(publishes ? PUB_STATE_PUBLISHED : PUB_STATE_NO_PUBLISHED);
  // Speak adds nothing more for this channel, so the encoder has to be told that the sound breaks
  // off here.
  if (!publishes && channel.encoder) channel.encoder->Interrupt();
}

void RtcEngineEx::ShowPictures(Channel& channel) {
  const auto& options = channel.options;
  const bool may =
      channel.knowsOthers && options.clientRoleType == CLIENT_ROLE_BROADCASTER && !videoMuted_;
  // Kept from before the choice below, to notice whether showing begins or ends.
  const bool showed = channel.video.Shows();
  // The screen goes before the camera when both are wanted, as a channel shows one source at a
  // time.
  if (may && options.publishScreenTrack && hasScreen_) {
    channel.video.Show(&screen_, screenForm_);
  } else if (may && options.publishCameraTrack && hasCamera_) {
    channel.video.Show(&camera_, cameraForm_);
  } else {
    channel.video.Show(nullptr, {});
  }
  if (channel.video.Shows() != showed) channel.told = kLongAgo;  // so that the others hear of it
  channel.video.Step();
}

bool RtcEngineEx::UsesMicrophone(const Channel& channel) const {
  return channel.options.publishMicrophoneTrack && !muted_;
}

bool RtcEngineEx::UsesScreenSound(const Channel& channel) const {
  // The screen's sound goes only with its pictures: nothing is heard of a screen that isn't shown
  // yet.
  return channel.options.publishScreenCaptureAudio && channel.options.publishScreenTrack &&
         hasScreen_ && channel.video.Shows();
}

// The inputs are shared, so one publishing channel that needs an input keeps it open for all.
void RtcEngineEx::OpenInputs() {
  bool microphone = false, screen = false;
  for (const auto& [name, channel] : channels_) {
    microphone |= channel->Publishes() && UsesMicrophone(*channel);
    screen |= channel->Publishes() && UsesScreenSound(*channel);
  }
  input_.Open(microphone);
  // Wanted but not recording counts as a failure, whatever the cause.
  TellOfMicrophone(!microphone        ? LOCAL_AUDIO_STATE_STOPPED
                   : input_.Records() ? LOCAL_AUDIO_STATE_RECORDING
                                      : LOCAL_AUDIO_STATE_FAILED);
  screenSound_.Open(screen);
}

void RtcEngineEx::TellOfMicrophone(LOCAL_AUDIO_STATE state) {
  // It is called in each frame; just a change gets any further.
  if (std::exchange(microphone_, state) == state) return;
  Raise([state](auto& handler) { handler.OnLocalAudioStateChanged(state); });
  if (state == LOCAL_AUDIO_STATE_FAILED) RaiseError(ERR_NO_MICROPHONE, "No microphone can be used");
}

// Takes the same stretch of time from each source once, then mixes it for each channel by that
// channel's options.
void RtcEngineEx::Speak() {
  OpenInputs();
  const auto said = input_.Take();
  if (!said.empty()) ShowToObservers(said);
  // The microphone has a clock of its own.
  const std::size_t due = DueMoments();
  // A running microphone says how much is sent, so that nothing of it is left over or lacking.
  // Without one the frame's time decides.
  const std::size_t count = input_.Records() ? said.size() : due;
  if (count == 0) return;
  // Once for all channels: taking removes the sound, so a second channel would otherwise get what
  // comes after it.
  const auto played = TakeFromTracks(count);
  const auto ofScreen = screenSound_.Take(count);

  for (const auto& [name, channel] : channels_) {
    if (!channel->Publishes()) continue;
    std::vector<float> samples(count);
    const auto track = played.find(channel->options.publishCustomAudioTrackId);
    if (channel->options.publishCustomAudioTrack && track != played.end()) {
      std::ranges::transform(samples, track->second, samples.begin(), std::plus());
    }
    if (UsesScreenSound(*channel)) {
      std::ranges::transform(samples, ofScreen, samples.begin(), std::plus());
    }
    // Has to come before the microphone is mixed in, because samples then holds just what the
    // program plays, and the two are compared.
    const bool isSpoken = IsSpoken(*channel, said, samples);
    if (UsesMicrophone(*channel) && !said.empty()) {
      std::ranges::transform(samples, said, samples.begin(), std::plus());
    }
    Send(*channel, samples, isSpoken);
  }
}

/// Whoever speaks is a person, also while his program does, which is mostly the louder one. His
/// microphone may hear a little of that.
bool RtcEngineEx::IsSpoken(Channel& channel, const std::vector<float>& said,
                           const std::vector<float>& played) const {
  constexpr float kLeastPart = 0.25f;
  // Added even if the microphone isn't used, so that its loudness is right when it is turned on.
  const float program = channel.program.Add(played, played.size());
  if (!UsesMicrophone(channel)) return false;
  // With the program at 0.8, the person needs 0.2. If both are silent, 0 >= 0 holds and it counts
  // as spoken. Both fade by the same count, also when the microphone gave nothing.
  return channel.person.Add(said, played.size()) >= program * kLeastPart;
}

std::size_t RtcEngineEx::DueMoments() {
  due_ += Clock::UnscaledDelta() * kVoiceRate;
  // Whole samples are handed out and the rest is kept: 10.6 gives 10 now and carries 0.6 over, so
  // nothing is lost over many frames.
  const auto moments = static_cast<std::size_t>(due_);
  due_ -= static_cast<double>(moments);
  // After a long standstill at most one second is made up for; the rest is dropped.
  return std::min<std::size_t>(moments, kVoiceRate);
}

std::map<std::uint32_t, std::vector<float>> RtcEngineEx::TakeFromTracks(std::size_t count) {
  std::map<std::uint32_t, std::vector<float>> taken;
  const std::lock_guard lock(tracksMutex_);
  // Also from tracks that no channel publishes; their sound would otherwise wait and be heard too
  // late.
  for (const auto& [id, track] : tracks_) taken[id] = track->Take(count);
  return taken;
}

void RtcEngineEx::Send(Channel& channel, const std::vector<float>& samples, bool isSpoken) {
  channel.ownPeak = std::max(channel.ownPeak, Peak(samples));
  // Made with the first sound. Later changes of quality reach it through SetQuality.
  if (!channel.encoder) channel.encoder.emplace(quality_);
  // The encoder gives out finished pieces and keeps the rest, so a call may send none, one or
  // several.
  for (auto& piece : channel.encoder->Add(samples, isSpoken)) {
    link_->Send({.kind = VoicePacket::Kind::Sound,
                 .channel = channel.connection.channelId,
                 .user = channel.connection.localUid,
                 .number = piece.number,
                 .content = std::move(piece.opus)});
  }
}

void RtcEngineEx::ShowToObservers(const std::vector<float>& samples) {
  if (observers_.empty()) return;
  // Observers get frames of a tenth of a second, however much came at once. Two and a half frames
  // give two now, and the half waits for more.
  recorded_.insert(recorded_.end(), samples.begin(), samples.end());
  while (recorded_.size() >= kRecordedFrame) {
    const AudioFrame frame{
        .samplesPerChannel = kRecordedFrame,
        .RawBuffer = engine::PcmEncoder::Encode(std::span(recorded_).first(kRecordedFrame))};
    recorded_.erase(recorded_.begin(), recorded_.begin() + kRecordedFrame);
    for (auto* observer : observers_) observer->OnRecordAudioFrame("", frame);
  }
}

void RtcEngineEx::IndicateVolumes(Channel& channel) {
  const double now = Clock::UnscaledNow();
  if (channel.indicationInterval <= 0 || !channel.IsJoined()) return;
  if (now - channel.indicated < channel.indicationInterval) return;
  channel.indicated = now;
  // The player is uid 0 here, not his uid in the channel. Taking a peak sets it back, so each
  // report covers the time since the last one.
  std::vector<AudioVolumeInfo> speakers{VolumeOf(0, std::exchange(channel.ownPeak, 0.f))};
  for (const auto& [uid, voice] : channel.speakers) {
    speakers.push_back(VolumeOf(uid, voice->TakePeak()));
  }
  int total = 0;
  for (const auto& speaker : speakers) total += static_cast<int>(speaker.volume);
  Raise([connection = channel.connection, speakers, total](auto& handler) {
    // The sum may be larger than one voice can be: 200 and 100 are reported as 255.
    handler.OnAudioVolumeIndication(connection, speakers, std::min(total, 255));
  });
  FindActiveSpeaker(channel, speakers);
}

void RtcEngineEx::FindActiveSpeaker(Channel& channel,
                                    const std::vector<AudioVolumeInfo>& speakers) {
  AudioVolumeInfo loudest;
  for (const auto& speaker : speakers) {
    // The player himself is left out, and of two equally loud ones the first stays.
    if (speaker.uid != 0 && speaker.volume > loudest.volume) loudest = speaker;
  }
  // If nobody is loud enough, the exchange isn't reached: the last active speaker stays, and isn't
  // reported again when he goes on after a pause.
  if (!loudest.vad || std::exchange(channel.activeSpeaker, loudest.uid) == loudest.uid) return;
  Raise([connection = channel.connection, uid = loudest.uid](auto& handler) {
    handler.OnActiveSpeaker(connection, uid);
  });
}

}  // namespace zevrin::voice::rtc

#pragma once
#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>

#include "engine/media/VideoEncoder.h"
#include "voice/rtc/CustomAudioTrack.h"
#include "voice/rtc/ScreenSound.h"
#include "voice/rtc/VideoInput.h"
#include "voice/rtc/VoiceInput.h"
#include "voice/rtc/VoiceLink.h"
#include "voice/rtc/VoicePlayback.h"

namespace zevrin::voice::rtc {

/// Carries voices and pictures between clients that are in the same channels. A client may be in
/// many at once. An operation answers 0 when it is accepted; what comes of it is told to the event
/// handler. Its end is silence: no handler or observer is called any more. The log has a line for
/// each call. Main thread only.
class RtcEngineEx {
 public:
  RtcEngineEx();
  ~RtcEngineEx();
  RtcEngineEx(const RtcEngineEx&) = delete;
  RtcEngineEx& operator=(const RtcEngineEx&) = delete;

  /// Comes before all others.
  int Initialize(const RtcEngineContext& context);
  /// How voices travel from now on.
  int SetAudioProfile(AUDIO_PROFILE_TYPE profile);
  int SetAudioScenario(AUDIO_SCENARIO_TYPE scenario);
  /// None: events are dropped. It must live until it is replaced.
  int InitEventHandler(IRtcEngineEventHandler* handler);
  int RegisterAudioFrameObserver(IAudioFrameObserver* observer);
  /// Waits for its running call.
  int UnregisterAudioFrameObserver(IAudioFrameObserver* observer);

  int JoinChannelEx(const std::string& token, const RtcConnection& connection,
                    const ChannelMediaOptions& options);
  int UpdateChannelMediaOptionsEx(const ChannelMediaOptions& options,
                                  const RtcConnection& connection);
  int LeaveChannelEx(const RtcConnection& connection);
  /// Leaves all.
  void LeaveChannel();
  CONNECTION_STATE_TYPE GetConnectionStateEx(const RtcConnection& connection) const;

  /// Switches the microphone off, for all channels.
  int MuteLocalAudioStream(bool mute);
  /// The microphone to use; an empty id means the first.
  int SetRecordingDevice(const std::string& id);
  /// In percent.
  int AdjustRecordingSignalVolume(int volume);

  /// Sound of the program's own, which channels may carry. Returns the track's number.
  std::uint32_t CreateCustomAudioTrack();
  int DestroyCustomAudioTrack(std::uint32_t track);
  /// From any thread.
  int GetAudioTrackCount();
  /// From any thread. Sound that comes faster than it is heard waits, up to 10 s of it.
  int PushAudioFrame(const AudioFrame& frame, std::uint32_t track);

  /// How loud somebody is heard, in percent; more than 100 makes him louder than he is. Holds also
  /// for somebody who is yet to speak.
  int AdjustUserPlaybackSignalVolumeEx(std::uint32_t uid, int volume,
                                       const RtcConnection& connection);
  /// The same in all channels.
  int AdjustUserPlaybackSignalVolume(std::uint32_t uid, int volume);

  /// Tells at intervals how loud everybody is; 0 ends it.
  int EnableAudioVolumeIndicationEx(int intervalMs, int smooth, bool reportVad,
                                    const RtcConnection& connection);

  /// Whether the camera may be used. It is, while somebody sees what it sees.
  int EnableLocalVideo(bool enable);
  /// Lets this client see himself, though others may not.
  int StartPreview();
  int StopPreview();
  /// The camera to use; an empty id means the first.
  int SetVideoDevice(const std::string& id);
  int SetVideoEncoderConfiguration(const engine::VideoForm& form);
  /// Whether the screen may be seen, in channels that publish it.
  int StartScreenCapture(const engine::VideoForm& form = {.width = 1280, .height = 720});
  int StopScreenCapture();
  /// Stops what this client shows from reaching any channel.
  int MuteLocalVideoStream(bool mute);

  /// The newest picture of somebody in a channel, or of this client himself (0). None if there is
  /// none yet. Ask each frame: pictures come only while somebody looks.
  std::shared_ptr<const engine::Picture> See(std::uint32_t uid, const std::string& channel,
                                             VIDEO_SOURCE_TYPE source);

  /// Lets all engines live with the frame, from now on. After RegisterMediaTypes().
  static void AddFrameStep();

 private:
  struct Channel;

  Channel* Find(const RtcConnection& connection) const;
  void Raise(RtcEvent event);
  void RaiseError(ERROR_CODE_TYPE error, std::string message);
  VideoInput::Tell TellOf(VIDEO_SOURCE_TYPE source);
  void Receive(wire::VoicePacket packet);

  static void StepAll();
  void Step();
  void StayIn(Channel& channel);
  void Tell(const Channel& channel, wire::VoicePacket::Kind kind);
  void HearSpeakers(const wire::VoicePacket& packet);
  void LetShow(const Channel& joined);
  void ReceivePicture(wire::VoicePacket packet);
  void ShowPictures(Channel& channel);
  void TellTraffic();
  void Lose(Channel& channel);
  void SetSpeakers(Channel& channel, const std::set<std::uint32_t>& speakers,
                   USER_OFFLINE_REASON_TYPE reason);
  bool UsesMicrophone(const Channel& channel) const;
  bool UsesScreenSound(const Channel& channel) const;
  bool IsSpoken(Channel& channel, const std::vector<float>& said,
                const std::vector<float>& played) const;
  void OpenInputs();
  void TellOfMicrophone(LOCAL_AUDIO_STATE state);
  void Speak();
  std::map<std::uint32_t, std::vector<float>> TakeFromTracks(std::size_t count);
  void Send(Channel& channel, const std::vector<float>& samples, bool isSpoken);
  void SetQuality(const VoiceQuality& quality);
  /// How much sound is due since the last frame.
  std::size_t DueMoments();
  void ShowToObservers(const std::vector<float>& samples);
  void UpdatePublishing(Channel& channel);
  void IndicateVolumes(Channel& channel);
  void FindActiveSpeaker(Channel& channel, const std::vector<AudioVolumeInfo>& speakers);

  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
  IRtcEngineEventHandler* handler_ = nullptr;
  std::vector<IAudioFrameObserver*> observers_;

  std::map<std::string, std::unique_ptr<Channel>> channels_;
  std::uint32_t joins_ = 0;

  VoiceInput input_;
  LOCAL_AUDIO_STATE microphone_ = LOCAL_AUDIO_STATE_STOPPED;  // as last told
  ScreenSound screenSound_;
  bool muted_ = false;
  double due_ = 0;
  VoiceQuality quality_;

  std::mutex tracksMutex_;
  std::map<std::uint32_t, std::shared_ptr<CustomAudioTrack>> tracks_;
  std::uint32_t lastTrack_ = 0;

  std::vector<float> recorded_;  // for the observers

  std::string cameraId_;
  VideoInput camera_;
  VideoInput screen_;
  engine::VideoForm cameraForm_, screenForm_;
  bool hasCamera_ = false;
  bool hasScreen_ = false;
  bool hasPreview_ = false;
  bool videoMuted_ = false;
  std::atomic<int> waitingPictures_ = 0;  // for the main thread

  VoicePlayback playback_;
  double trafficTold_ = 0;
  std::unique_ptr<VoiceLink> link_;  // goes first: its calls reach the rest
};

}  // namespace zevrin::voice::rtc

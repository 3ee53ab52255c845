/*
 * Lets several voice engines talk to one another through one relay inside a test, under the test's
 * own clock. A Client points its engine at the relay's port and registers itself as event handler
 * and audio observer, so that callbacks become short strings, numbers and lists. The Voices
 * fixture owns the relay, and its Live moves the frames, the relay's clock and the network on
 * together. A test therefore acts, calls Live and then checks what the clients have noted.
 */
#pragma once
#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <optional>

#include "engine/loop/Clock.h"
#include "engine/media/MediaTypes.h"
#include "engine/media/Microphone.h"
#include "engine/media/PcmEncoder.h"
#include "engine/testing/TestWorld.h"
#include "engine/web/NetworkThread.h"
#include "local/voice/RelayClock.h"
#include "local/voice/VoiceRelay.h"
#include "voice/rtc/RtcEngineEx.h"
#include "voice/rtc/tests/Speech.h"

namespace zevrin::voice::rtc {

inline constexpr ChannelMediaOptions kSpeaking{.clientRoleType = CLIENT_ROLE_BROADCASTER,
                                               .publishMicrophoneTrack = true};
// Options that aren't named keep the defaults of ChannelMediaOptions, here the role too.
inline constexpr ChannelMediaOptions kListening{.autoSubscribeAudio = true};
inline constexpr ChannelMediaOptions kShowing{.clientRoleType = CLIENT_ROLE_BROADCASTER,
                                              .publishCameraTrack = true};
inline constexpr ChannelMediaOptions kWatching{.autoSubscribeVideo = true};

/// Somebody with an engine of his own, who notes what it tells.
class Client : public IRtcEngineEventHandler, public IAudioFrameObserver {
 public:
  // The relay is only asked for its port and isn't kept, so a client holds no reference to it.
  Client(std::uint32_t uid, const local::VoiceRelay& relay, const std::string& appId = "")
      : hall{"hall", uid} {
    engine.Initialize({.server = {.port = relay.Port()}, .appId = appId});
    engine.InitEventHandler(this);
    engine.RegisterAudioFrameObserver(this);
  }

  // Taking empties the list, so the next call returns only what has come since this one.
  std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }
  // The reset to 0 lets a test measure one stretch of time: take once to drop the past, let time
  // go by, take again.
  float TakePeak() { return std::exchange(peak, 0.f); }

  void OnJoinChannelSuccess(RtcConnection, int) override { events.push_back("joined"); }
  void OnRejoinChannelSuccess(RtcConnection, int) override { events.push_back("rejoined"); }
  void OnLeaveChannel(RtcConnection, int) override { events.push_back("left"); }
  void OnClientRoleChanged(RtcConnection, CLIENT_ROLE_TYPE, CLIENT_ROLE_TYPE role) override {
    events.push_back(role == CLIENT_ROLE_BROADCASTER ? "broadcaster" : "audience");
  }
  void OnUserJoined(RtcConnection, std::uint32_t uid, int) override {
    events.push_back(std::to_string(uid) + " came");
  }
  void OnUserOffline(RtcConnection, std::uint32_t uid, USER_OFFLINE_REASON_TYPE) override {
    events.push_back(std::to_string(uid) + " went");
  }
  void OnAudioPublishStateChanged(std::string, STREAM_PUBLISH_STATE, STREAM_PUBLISH_STATE now,
                                  int) override {
    events.push_back("audio " + std::to_string(now));
  }
  void OnLocalAudioStateChanged(LOCAL_AUDIO_STATE state) override { microphone = state; }
  void OnAudioVolumeIndication(RtcConnection, std::vector<AudioVolumeInfo> speakers, int) override {
    // Each report replaces the one before, whereas events, errors and loudest keep growing.
    volumes = std::move(speakers);
  }
  void OnVideoPublishStateChanged(VIDEO_SOURCE_TYPE source, std::string, STREAM_PUBLISH_STATE,
                                  STREAM_PUBLISH_STATE now, int) override {
    // Any source other than the primary camera is written down as the screen.
    events.push_back((source == VIDEO_SOURCE_CAMERA_PRIMARY ? "camera " : "screen ") +
                     std::to_string(now));
  }
  void OnLocalVideoStateChanged(VIDEO_SOURCE_TYPE, LOCAL_VIDEO_STATE state, std::string) override {
    events.push_back("device " + std::to_string(state));
  }
  void OnRemoteVideoStateChanged(RtcConnection, std::uint32_t uid, REMOTE_VIDEO_STATE state,
                                 int) override {
    events.push_back("video of " + std::to_string(uid) + ": " + std::to_string(state));
  }
  void OnError(int err, std::string) override { errors.push_back(err); }
  void OnActiveSpeaker(RtcConnection, std::uint32_t uid) override { loudest.push_back(uid); }
  void OnRemoteVideoStats(RtcConnection, RemoteVideoStats stats) override { videoStats = stats; }
  void OnUplinkNetworkInfoUpdated(int bitsPerSecond) override { sent = bitsPerSecond; }
  bool OnRecordAudioFrame(const std::string&, const AudioFrame& frame) override {
    recorded += frame.RawBuffer.size();
    return true;
  }
  bool OnPlaybackAudioFrameBeforeMixing(const std::string&, std::uint32_t,
                                        const AudioFrame& frame) override {
    // Samples of either sign count, and all speakers share one peak: -0.4 from one and 0.3 from
    // another leave 0.4.
    for (const float sample : engine::PcmEncoder::Decode(frame.RawBuffer)) {
      peak = std::max(peak, std::abs(sample));
    }
    return true;
  }

  const RtcConnection hall;
  std::vector<std::string> events;
  std::vector<AudioVolumeInfo> volumes;
  std::vector<int> errors;
  LOCAL_AUDIO_STATE microphone = LOCAL_AUDIO_STATE_STOPPED;
  std::vector<std::uint32_t> loudest;
  RemoteVideoStats videoStats;
  std::size_t recorded = 0;
  int sent = 0;  // bits a second
  float peak = 0;
  // Declared last and so destroyed first: a callback that it makes while it shuts down still finds
  // the members above.
  RtcEngineEx engine;
};

class Voices : public testing::Test {
 protected:
  Voices() {
    engine::RegisterMediaTypes();
    RtcEngineEx::AddFrameStep();
    engine::Microphone::AddStandIn("Sentence", Sentence());
    // On a busy machine a second of the test's time can take so many real ones that the relay would
    // forget everybody.
    local::RelayClock::now = [this] {
      return local::RelayClock::Time(std::chrono::milliseconds(milliseconds.load()));
    };
  }

  /// Time is the test's, but datagrams take their own: each frame waits for those that it sent.
  void Live(double seconds) {
    // A part of a frame costs a whole one: 0.02 seconds take two frames, because after the first
    // only 1/60 has passed.
    for (double passed = 0; passed < seconds; passed += 1.0 / 60) {
      world.Frames();
      milliseconds = std::llround(engine::Clock::UnscaledNow() * 1000);
      for (int hop = 0; hop < 4; ++hop) engine::NetworkThread::Run([] {});
    }
  }

  engine::TestWorld world;
  // Atomic because the relay's clock may be read on another thread than the one that runs Live. It
  // stands before the relay so that it outlives it.
  std::atomic<std::int64_t> milliseconds = 0;  // that have passed in it
  // Filled from the start; being optional, it can be emptied or replaced in the middle of a test.
  std::optional<local::VoiceRelay> relay{std::in_place};
};

}  // namespace zevrin::voice::rtc

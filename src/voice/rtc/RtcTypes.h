#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/text/Enumeration.h"

// What voice channels, the voice engine and those who use it tell each other.
namespace zevrin::voice::rtc {

enum CLIENT_ROLE_TYPE : int { CLIENT_ROLE_BROADCASTER = 1, CLIENT_ROLE_AUDIENCE = 2 };
BOOST_DESCRIBE_ENUM(CLIENT_ROLE_TYPE, CLIENT_ROLE_BROADCASTER, CLIENT_ROLE_AUDIENCE)

enum STREAM_PUBLISH_STATE {
  PUB_STATE_IDLE,
  PUB_STATE_NO_PUBLISHED,
  PUB_STATE_PUBLISHING,
  PUB_STATE_PUBLISHED
};
BOOST_DESCRIBE_ENUM(STREAM_PUBLISH_STATE, PUB_STATE_IDLE, PUB_STATE_NO_PUBLISHED,
                    PUB_STATE_PUBLISHING, PUB_STATE_PUBLISHED)

enum USER_OFFLINE_REASON_TYPE { USER_OFFLINE_QUIT, USER_OFFLINE_DROPPED };
BOOST_DESCRIBE_ENUM(USER_OFFLINE_REASON_TYPE, USER_OFFLINE_QUIT, USER_OFFLINE_DROPPED)

enum CONNECTION_STATE_TYPE {
  CONNECTION_STATE_DISCONNECTED = 1,
  CONNECTION_STATE_CONNECTING,
  CONNECTION_STATE_CONNECTED,
  CONNECTION_STATE_RECONNECTING
};
BOOST_DESCRIBE_ENUM(CONNECTION_STATE_TYPE, CONNECTION_STATE_DISCONNECTED,
                    CONNECTION_STATE_CONNECTING, CONNECTION_STATE_CONNECTED,
                    CONNECTION_STATE_RECONNECTING)

/// Where and as whom somebody is in a channel.
struct RtcConnection {
  std::string channelId;
  std::uint32_t localUid = 0;

  friend auto operator<=>(const RtcConnection&, const RtcConnection&) = default;
};
BOOST_DESCRIBE_STRUCT(RtcConnection, (), (channelId, localUid))

/// What goes wrong outside of any call.
enum ERROR_CODE_TYPE { ERR_TIMEDOUT = 10, ERR_NO_MICROPHONE = 1011 };

enum VIDEO_SOURCE_TYPE {
  VIDEO_SOURCE_CAMERA_PRIMARY = 0,
  VIDEO_SOURCE_SCREEN_PRIMARY = 2,
  VIDEO_SOURCE_REMOTE = 9
};
BOOST_DESCRIBE_ENUM(VIDEO_SOURCE_TYPE, VIDEO_SOURCE_CAMERA_PRIMARY, VIDEO_SOURCE_SCREEN_PRIMARY,
                    VIDEO_SOURCE_REMOTE)

/// What comes of this client's microphone.
enum LOCAL_AUDIO_STATE {
  LOCAL_AUDIO_STATE_STOPPED,
  LOCAL_AUDIO_STATE_RECORDING,
  LOCAL_AUDIO_STATE_FAILED = 3  // there is none; it is waited for
};
BOOST_DESCRIBE_ENUM(LOCAL_AUDIO_STATE, LOCAL_AUDIO_STATE_STOPPED, LOCAL_AUDIO_STATE_RECORDING,
                    LOCAL_AUDIO_STATE_FAILED)

/// What comes of this client's camera or screen.
enum LOCAL_VIDEO_STATE {
  LOCAL_VIDEO_STATE_STOPPED,
  LOCAL_VIDEO_STATE_CAPTURING,
  LOCAL_VIDEO_STATE_FAILED = 3
};
BOOST_DESCRIBE_ENUM(LOCAL_VIDEO_STATE, LOCAL_VIDEO_STATE_STOPPED, LOCAL_VIDEO_STATE_CAPTURING,
                    LOCAL_VIDEO_STATE_FAILED)

/// Whether there is something to see of somebody else.
enum REMOTE_VIDEO_STATE {
  REMOTE_VIDEO_STATE_STOPPED,
  REMOTE_VIDEO_STATE_STARTING,  // he shows something
  REMOTE_VIDEO_STATE_DECODING,  // and it is here
  REMOTE_VIDEO_STATE_FROZEN,    // nothing new comes
  REMOTE_VIDEO_STATE_FAILED
};
BOOST_DESCRIBE_ENUM(REMOTE_VIDEO_STATE, REMOTE_VIDEO_STATE_STOPPED, REMOTE_VIDEO_STATE_STARTING,
                    REMOTE_VIDEO_STATE_DECODING, REMOTE_VIDEO_STATE_FROZEN,
                    REMOTE_VIDEO_STATE_FAILED)

/// How somebody's pictures arrive.
struct RemoteVideoStats {
  std::uint32_t uid = 0;
  int width = 0;
  int height = 0;
  int receivedBitrate = 0;  // kilobits a second
  int delay = 0;            // from its first piece until a picture can be seen, in milliseconds
};
BOOST_DESCRIBE_STRUCT(RemoteVideoStats, (), (uid, width, height, receivedBitrate, delay))

/// How much of a voice is kept on its way.
enum AUDIO_PROFILE_TYPE : int {
  AUDIO_PROFILE_DEFAULT,
  AUDIO_PROFILE_SPEECH_STANDARD,
  AUDIO_PROFILE_MUSIC_STANDARD,
  AUDIO_PROFILE_MUSIC_STANDARD_STEREO,
  AUDIO_PROFILE_MUSIC_HIGH_QUALITY,
  AUDIO_PROFILE_MUSIC_HIGH_QUALITY_STEREO,
  AUDIO_PROFILE_IOT,
  AUDIO_PROFILE_NUM
};
BOOST_DESCRIBE_ENUM(AUDIO_PROFILE_TYPE, AUDIO_PROFILE_DEFAULT, AUDIO_PROFILE_SPEECH_STANDARD,
                    AUDIO_PROFILE_MUSIC_STANDARD, AUDIO_PROFILE_MUSIC_STANDARD_STEREO,
                    AUDIO_PROFILE_MUSIC_HIGH_QUALITY, AUDIO_PROFILE_MUSIC_HIGH_QUALITY_STEREO,
                    AUDIO_PROFILE_IOT, AUDIO_PROFILE_NUM)

/// What people do in the channels: talk, or make music.
enum AUDIO_SCENARIO_TYPE : int {
  AUDIO_SCENARIO_DEFAULT = 0,
  AUDIO_SCENARIO_GAME_STREAMING = 3,
  AUDIO_SCENARIO_CHATROOM = 5,
  AUDIO_SCENARIO_CHORUS = 7,
  AUDIO_SCENARIO_MEETING = 8,
  AUDIO_SCENARIO_NUM = 9
};
BOOST_DESCRIBE_ENUM(AUDIO_SCENARIO_TYPE, AUDIO_SCENARIO_DEFAULT, AUDIO_SCENARIO_GAME_STREAMING,
                    AUDIO_SCENARIO_CHATROOM, AUDIO_SCENARIO_CHORUS, AUDIO_SCENARIO_MEETING,
                    AUDIO_SCENARIO_NUM)

enum AUDIO_TRACK_TYPE : int {
  AUDIO_TRACK_MIXABLE,  // beside the microphone
  AUDIO_TRACK_DIRECT    // in its place
};
BOOST_DESCRIBE_ENUM(AUDIO_TRACK_TYPE, AUDIO_TRACK_MIXABLE, AUDIO_TRACK_DIRECT)

/// What a client sends to a channel and wants to get from it. Only a broadcaster sends.
struct ChannelMediaOptions {
  CLIENT_ROLE_TYPE clientRoleType = CLIENT_ROLE_AUDIENCE;
  bool autoSubscribeAudio = false;
  bool publishMicrophoneTrack = false;
  bool publishCustomAudioTrack = false;
  std::uint32_t publishCustomAudioTrackId = 0;
  bool autoSubscribeVideo = false;
  bool publishCameraTrack = false;
  bool publishScreenTrack = false;         // comes before the camera
  bool publishScreenCaptureAudio = false;  // what the machine plays, while its screen is shown

  friend bool operator==(const ChannelMediaOptions&, const ChannelMediaOptions&) = default;
};

/// How loud somebody speaks.
struct AudioVolumeInfo {
  std::uint32_t uid = 0;     // 0: this client
  std::uint32_t volume = 0;  // up to 255
  bool vad = false;          // speaks
};

/// A stretch of sound: 16-bit PCM, little-endian, channels interleaved.
struct AudioFrame {
  int samplesPerChannel = 0;
  int bytesPerSample = 2;
  int channels = 1;
  int samplesPerSec = 48000;
  std::string RawBuffer;
  bool isSpoken = true;  // by a person; else his program says it
};

/// Gets the sound itself, on whatever thread it passes through. Must not wait for others, nor touch
/// objects of the scene.
class IAudioFrameObserver {
 public:
  virtual ~IAudioFrameObserver() = default;

  /// What this client's microphone records, ten times a second while it does. The channel is empty.
  virtual bool OnRecordAudioFrame(const std::string& channelId, const AudioFrame& frame) = 0;
  /// What somebody else says, silence included, before his volume is applied: 10 ms.
  virtual bool OnPlaybackAudioFrameBeforeMixing(const std::string& channelId, std::uint32_t uid,
                                                const AudioFrame& frame) = 0;
};

/// Hears what happens in channels: on the main thread, in order, and never from inside the call
/// that causes it.
class IRtcEngineEventHandler {
 public:
  virtual ~IRtcEngineEventHandler() = default;

  virtual void OnError(int /*err*/, std::string /*msg*/) {}
  virtual void OnJoinChannelSuccess(RtcConnection /*connection*/, int /*elapsedMs*/) {}
  /// The way to the channel was lost for a while.
  virtual void OnRejoinChannelSuccess(RtcConnection /*connection*/, int /*elapsedMs*/) {}
  virtual void OnLeaveChannel(RtcConnection /*connection*/, int /*durationSeconds*/) {}
  virtual void OnClientRoleChanged(RtcConnection /*connection*/, CLIENT_ROLE_TYPE /*oldRole*/,
                                   CLIENT_ROLE_TYPE /*newRole*/) {}
  /// Only broadcasters are told of.
  virtual void OnUserJoined(RtcConnection /*connection*/, std::uint32_t /*uid*/,
                            int /*elapsedMs*/) {}
  virtual void OnUserOffline(RtcConnection /*connection*/, std::uint32_t /*uid*/,
                             USER_OFFLINE_REASON_TYPE /*reason*/) {}
  virtual void OnAudioPublishStateChanged(std::string /*channel*/, STREAM_PUBLISH_STATE /*before*/,
                                          STREAM_PUBLISH_STATE /*now*/, int /*elapsedMs*/) {}
  virtual void OnLocalAudioStateChanged(LOCAL_AUDIO_STATE /*state*/) {}
  virtual void OnAudioVolumeIndication(RtcConnection /*connection*/,
                                       std::vector<AudioVolumeInfo> /*speakers*/,
                                       int /*totalVolume*/) {}
  /// Somebody else has become the loudest. Only while volumes are told.
  virtual void OnActiveSpeaker(RtcConnection /*connection*/, std::uint32_t /*uid*/) {}
  /// What this client sends and gets, in bits a second: every two seconds.
  virtual void OnUplinkNetworkInfoUpdated(int /*bitsPerSecond*/) {}
  virtual void OnDownlinkNetworkInfoUpdated(int /*bitsPerSecond*/) {}
  virtual void OnVideoPublishStateChanged(VIDEO_SOURCE_TYPE /*source*/, std::string /*channel*/,
                                          STREAM_PUBLISH_STATE /*before*/,
                                          STREAM_PUBLISH_STATE /*now*/, int /*elapsedMs*/) {}
  virtual void OnLocalVideoStateChanged(VIDEO_SOURCE_TYPE /*source*/, LOCAL_VIDEO_STATE /*state*/,
                                        std::string /*reason*/) {}
  virtual void OnRemoteVideoStateChanged(RtcConnection /*connection*/, std::uint32_t /*uid*/,
                                         REMOTE_VIDEO_STATE /*state*/, int /*elapsedMs*/) {}
  /// Every two seconds for each whose pictures are looked at. When none have come, it goes on
  /// until they do, also if nobody looks any more.
  virtual void OnRemoteVideoStats(RtcConnection /*connection*/, RemoteVideoStats /*stats*/) {}
};

using RtcEvent = std::function<void(IRtcEngineEventHandler&)>;

}  // namespace zevrin::voice::rtc

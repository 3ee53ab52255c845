#pragma once
#include <boost/describe/class.hpp>

#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {

enum class StreamingVideoSource { Camera, Screen };
BOOST_DESCRIBE_ENUM(StreamingVideoSource, Camera, Screen)

enum class StreamingChannel { Personal, ThisRoom, ThisScene };
BOOST_DESCRIBE_ENUM(StreamingChannel, Personal, ThisRoom, ThisScene)

/// Lets the player choose what he shows to others, his camera or his screen, and to whom: those who
/// meet his avatar, all in the room, or all in the scene. Sits beside the owner of the voice
/// engine.
class ZevAgoraManager : public engine::Component {
 public:
  engine::Ref<ZevAgoraChannelManager> roomInstanceChannel;
  engine::Ref<ZevAgoraChannelManager> globalSceneChannel;
  engine::Event<bool> OnInteractable;  // whether its controls may be used now
  engine::Event<bool> onDebug;
  engine::Event<> OnStageTaken;  // the player isn't seen, as somebody else is

  void ToggleVideoStreaming();
  void StreamToScenePersonal();
  void StreamToRoomInstance();
  void StreamToSceneGlobal();
  /// Shows nothing any more. He is heard as before.
  void JoinAsListener();
  /// The same if he streams, or is about to; else nothing.
  void StopStreaming();
  /// Stops for a moment and goes on in the chosen channel.
  void RestartStreaming();

  /// Shows or hides what developers see of the channels.
  void ToggleDebug();

  void SetStreamingChannel(StreamingChannel channel);
  void SetStreamingToPersonal() { SetStreamingChannel(StreamingChannel::Personal); }
  void SetStreamingToThisRoom() { SetStreamingChannel(StreamingChannel::ThisRoom); }
  void SetStreamingToThisScene() { SetStreamingChannel(StreamingChannel::ThisScene); }

  void SetStreamingMode(StreamingVideoSource mode);
  void SetCameraMode() { SetStreamingMode(StreamingVideoSource::Camera); }
  void SetScreenMode() { SetStreamingMode(StreamingVideoSource::Screen); }
  void SwitchCameraMode(bool isCamera) { isCamera ? SetCameraMode() : SetScreenMode(); }
  void ToggleScreenMode() { SwitchCameraMode(source_ == StreamingVideoSource::Screen); }

  /// Whether those in the room or the scene hear what his machine plays while they see its screen.
  void SetScreenAudio(bool capture);

  void EnableInteractions() { OnInteractable.Raise(true); }

 protected:
  void WhenCreated() override;
  void WhenEnabled() override { EnableInteractions(); }
  void EachFrame() override;

 private:
  using Channel = engine::Ref<ZevAgoraChannelManager>;

  std::array<Channel, 3> Channels() const;
  void StreamTo(StreamingChannel channel);
  void Start(engine::Routine routine);
  engine::Routine Stream(Channel target, bool showsVideo);
  void SilenceOthers();
  void TellWhetherThereIsNothing();
  bool IsTaken() const;
  void Open();
  engine::Routine StopAndStream();
  void DisableInteractions();

  engine::Ref<AgoraMainBehaviour> owner_;
  StreamingVideoSource source_ = StreamingVideoSource::Camera;
  StreamingChannel target_ = StreamingChannel::Personal;
  bool isStreamingVideo_ = false;
  Channel streaming_;  // the one that he is seen in, or will be soon
  engine::RunningRoutine changing_;
};
BOOST_DESCRIBE_STRUCT(ZevAgoraManager, (),
                      (roomInstanceChannel, globalSceneChannel, OnInteractable, onDebug,
                       OnStageTaken, ToggleDebug, ToggleVideoStreaming, StreamToScenePersonal,
                       StreamToRoomInstance, StreamToSceneGlobal, JoinAsListener, StopStreaming,
                       RestartStreaming, EnableInteractions, SetStreamingChannel,
                       SetStreamingToPersonal, SetStreamingToThisRoom, SetStreamingToThisScene,
                       SetStreamingMode, SetCameraMode, SetScreenMode, SwitchCameraMode,
                       ToggleScreenMode, SetScreenAudio))

}  // namespace zevrin::voice

#pragma once
#include <boost/describe/class.hpp>

#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {

/// Lets the player choose what he shows to others, his camera or his screen, and to whom: those who
/// meet his avatar, all in the room, or all in the scene. Sits beside the owner of the voice
/// engine, notes there what he presses, and has that channel carry him which follows from it.
class ZevAgoraManager : public engine::Component {
 public:
  engine::Ref<ZevAgoraChannelManager> roomInstanceChannel;
  engine::Ref<ZevAgoraChannelManager> globalSceneChannel;
  engine::Event<bool> OnInteractable;  // whether its controls may be used now
  engine::Event<bool> onDebug;
  engine::Event<> OnStageTaken;  // the player is seen above his avatar, as somebody else is there

  /// Who shows nothing begins to, and is heard from then on. Who does ends it.
  void ToggleVideoStreaming();
  void StreamToScenePersonal() { StreamTo(StreamingChannel::Personal); }
  void StreamToRoomInstance() { StreamTo(StreamingChannel::ThisRoom); }
  void StreamToSceneGlobal() { StreamTo(StreamingChannel::ThisScene); }
  /// The same, but he begins with his camera, whatever he has shown last.
  void ToggleCamera();
  /// Begins with the screen, or changes to it. He is heard as before.
  void StreamScreen();
  /// Shows nothing any more. He is heard as before, in his own channel.
  void JoinAsListener();
  /// The same if he shows something; else nothing.
  void StopStreaming();
  /// Brings the channels in line again, whoever has changed them meanwhile.
  void RestartStreaming();

  /// Shows or hides what developers see of the channels.
  void ToggleDebug();

  void SetStreamingChannel(StreamingChannel channel);
  void SetStreamingToPersonal() { SetStreamingChannel(StreamingChannel::Personal); }
  void SetStreamingToThisRoom() { SetStreamingChannel(StreamingChannel::ThisRoom); }
  void SetStreamingToThisScene() { SetStreamingChannel(StreamingChannel::ThisScene); }
  /// Whoever is on them, or would be, is seen above his avatar instead.
  void LeaveAllStages() {
    if (Pressed().place == StreamingChannel::ThisScene) SetStreamingToPersonal();
  }

  void SetStreamingMode(StreamingVideoSource mode);
  void SetCameraMode() { SetStreamingMode(StreamingVideoSource::Camera); }
  void SetScreenMode() { SetStreamingMode(StreamingVideoSource::Screen); }
  void SwitchCameraMode(bool isCamera) { isCamera ? SetCameraMode() : SetScreenMode(); }
  void ToggleScreenMode();

  /// Whether those in the room or the scene hear what his machine plays while they see its screen.
  void SetScreenAudio(bool capture);
  bool HasScreenAudio() const {
    return roomInstanceChannel && roomInstanceChannel->PublishScreenCaptureAudio();
  }

  void EnableInteractions() { OnInteractable.Raise(true); }

  /// What he has pressed.
  const OnAir& Pressed() const { return owner_->onAir; }
  /// Not while he is on his way to the next room, or cut off.
  bool IsScreenOnStage() const {
    return carried_.picture == StreamingVideoSource::Screen &&
           carried_.channel != StreamingChannel::Personal;
  }

 protected:
  void WhenCreated() override;
  void WhenEnabled() override { EnableInteractions(); }
  void EachFrame() override { Follow(); }

 private:
  using Channel = engine::Ref<ZevAgoraChannelManager>;

  void StreamTo(StreamingChannel channel);
  Channel ChannelOf(StreamingChannel channel) const;
  StageState StageNow() const;
  void Follow();
  void Carry(const Carried& now, const Channel& carrier);
  void TellWhetherThereIsNothing();
  void DisableInteractions();

  engine::Ref<AgoraMainBehaviour> owner_;
  Carried carried_;  // as the channels know
  Channel carrier_;  // and which of them it was
};
BOOST_DESCRIBE_STRUCT(ZevAgoraManager, (),
                      (roomInstanceChannel, globalSceneChannel, OnInteractable, onDebug,
                       OnStageTaken, ToggleDebug, ToggleVideoStreaming, StreamToScenePersonal,
                       StreamToRoomInstance, StreamToSceneGlobal, ToggleCamera, StreamScreen,
                       JoinAsListener, StopStreaming, RestartStreaming, EnableInteractions,
                       SetStreamingChannel, SetStreamingToPersonal, SetStreamingToThisRoom,
                       SetStreamingToThisScene, LeaveAllStages, SetStreamingMode, SetCameraMode,
                       SetScreenMode, SwitchCameraMode, ToggleScreenMode, SetScreenAudio))

}  // namespace zevrin::voice

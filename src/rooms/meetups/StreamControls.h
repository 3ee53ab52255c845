#pragma once
#include "engine/scene/SharedVariable.h"
#include "player/building/AvatarObjectsPlacer.h"

// The screen of a meetup on which somebody shows his camera or his desktop.

namespace zevrin::rooms::meetups {

/// On the screen, a networked object. Whoever comes to have the right to stream takes it over, and
/// he alone can move it.
class AgoraVideoStreamPanel : public engine::Component {
 public:
  /// The one created last.
  inline static engine::Ref<AgoraVideoStreamPanel> Instance;

  engine::Ref<player::building::PlaceableObject> _placeableObject;
  engine::Ref<engine::SharedFlag> _hasStreamingRights;
  engine::Event<> onReceivedStreamingRights;

  engine::Ref<player::building::PlaceableObject> PlaceableObject() const {
    return _placeableObject;
  }
  /// To where and how large it was at first.
  void ReturnToInitials();

 protected:
  void WhenCreated() override;
  void WhenStarted() override;

 private:
  void WhenRightsChanged(bool mayStream);
  engine::Routine TakeOver();

  engine::Vector3 initialPosition_, initialScale_;
  engine::Quaternion initialQuaternion_;
  engine::RunningRoutine takingOver_;
  bool mayStream_ = false;  // as far as it has heard
};
BOOST_DESCRIBE_STRUCT(AgoraVideoStreamPanel, (),
                      (_placeableObject, _hasStreamingRights, onReceivedStreamingRights,
                       ReturnToInitials))

/// Lets the user carry that screen, and put it back.
class AgoraVideoStreamHelper : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> _agoraVideoStreamTemplate;  // scenes name it; it is not used
  engine::Ref<player::building::AvatarObjectsPlacer> _avatarObjectPlacer;

  void ReturnToInitials();
  void MoveScreen();
  void OnPlayerSpawned(engine::Ref<engine::SceneObject> player);
};
BOOST_DESCRIBE_STRUCT(AgoraVideoStreamHelper, (),
                      (_agoraVideoStreamTemplate, _avatarObjectPlacer, ReturnToInitials, MoveScreen,
                       OnPlayerSpawned))

/// The buttons that start and end a stream.
class StreamButtons : public engine::Component {
 public:
  /// The one created last.
  inline static engine::Ref<StreamButtons> Instance;

  engine::Ref<engine::SceneObject> _startStreamButton, _stopStreamButton, _cancelButton,
      _screenButton, _cameraButton;

  /// And none of the others.
  void MakeStartStreamButtonActive();

 protected:
  void WhenCreated() override { Instance = this; }
};
BOOST_DESCRIBE_STRUCT(StreamButtons, (),
                      (_startStreamButton, _stopStreamButton, _cancelButton, _screenButton,
                       _cameraButton, MakeStartStreamButtonActive))

}  // namespace zevrin::rooms::meetups

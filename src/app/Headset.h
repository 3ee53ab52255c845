#pragma once
#include <optional>
#include <vector>

#include "app/HandPlaces.h"
#include "engine/ui/Camera.h"
#include "engine/ui/InputField.h"
#include "engine/xr/XRRig.h"
#include "player/GlidelCapsulePawn.h"
#include "session/ZevLogin.h"

// What a person with a headset has: a start, eyes and hands beside his avatar, and the screens.

namespace zevrin::app {

/// Starts the headset that is connected, if there is one, by the components beside it, and has them
/// look again whenever one comes or goes.
class HeadsetWatcher : public engine::Component {
 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  bool wasWorn_ = false;
};

/// The eyes and hands of who wears a headset. He sees through no other camera meanwhile. They go
/// with his avatar, which comes along when he steps aside or teleports; where he has none they are
/// where the scene's camera would be.
class HeadsetRig : public engine::Component {
 public:
  engine::Ref<engine::XROrigin> origin;
  /// Where the wrists of hands that hold controllers are.
  engine::Ref<engine::Transform> leftWrist, rightWrist;

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  using Pawn = player::GlidelCapsulePawn;

  engine::Transform& Eyes() const { return origin->camera->GetTransform(); }
  void TakeOverCameras();
  void StandWhereCameraIs();

  void Become(Pawn* body);
  void PlaceHands();
  void GoWithBody();
  void TakeBodyAlong();
  float SinkIntoSeat();
  void HideHead();
  void ShowHead();

  std::vector<engine::Ref<engine::Camera>> others_;  // that this has switched off
  engine::Ref<engine::Camera> stoodAt_;
  engine::Ref<Pawn> body_;
  engine::Vector3 bodyWas_, originWas_;
  float sunk_ = 0;  // metres
  engine::Ref<engine::Transform> head_;
  engine::Vector3 headScale_;
};
BOOST_DESCRIBE_STRUCT(HeadsetRig, (), (origin, leftWrist, rightWrist))

/// Keeps its object before somebody's eyes without clinging to them: it stays where it is until he
/// looks or goes elsewhere. Where walls are near, it is nearer and smaller.
class BeforeEyes : public engine::Component {
 public:
  engine::Ref<engine::Transform> eyes;  // beside it
  float distance = 1.6f;

 protected:
  void WhenEnabled() override { ahead_.reset(); }
  void EachFrameLate() override;

 private:
  float FreeDistance() const;

  std::optional<engine::Vector3> ahead_;
  engine::Vector3 from_;
};
BOOST_DESCRIBE_STRUCT(BeforeEyes, (), (eyes, distance))

/// Signs somebody in by the code that his account shows him elsewhere.
class CodeSignIn : public engine::Component {
 public:
  engine::Ref<session::ZevLogin> login;
  engine::Ref<engine::InputField> field;

  /// By what stands in the field, if anything does.
  void SignIn();
};
BOOST_DESCRIBE_STRUCT(CodeSignIn, (), (login, field, SignIn))

void RegisterHeadset();

}  // namespace zevrin::app

#pragma once
#include <optional>
#include <vector>

#include "app/EyeHeight.h"
#include "app/HandPlaces.h"
#include "engine/ui/Camera.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScreenBoard.h"
#include "engine/xr/XRRig.h"
#include "player/GlidelCapsulePawn.h"
#include "session/ZevLogin.h"

// What a person with a headset has: a start, eyes and hands beside his avatar, and the screens.

namespace zevrin::app {

class PlayerAvatar;

/// Starts the headset that is connected, if there is one, by the components beside it, and has them
/// look again whenever one comes or goes.
class HeadsetWatcher : public engine::Component {
 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  bool wasWorn_ = false;
};

/// Changes a scene for who wears a headset, and back.
class ForHeadset : public engine::Component {
 public:
  engine::Event<> OnPutOn;  // also at the start, if one is worn
  engine::Event<> OnTakenOff;

  static bool IsWorn() { return engine::XRDevices::At(engine::XRNode::Head); }

 protected:
  void EachFrame() override;

 private:
  bool wasWorn_ = false;
};
BOOST_DESCRIBE_STRUCT(ForHeadset, (), (OnPutOn, OnTakenOff))

/// The eyes and hands of who wears a headset. He sees through no other camera meanwhile. They go
/// with his avatar, which comes along when he steps aside or teleports; where he has none they are
/// where the scene's camera would be. A plan that such a camera sees from above, as that of the
/// city, lies before him like a table.
class HeadsetRig : public engine::Component {
 public:
  engine::Ref<engine::XROrigin> origin;
  /// Where the wrists of hands that hold controllers are.
  engine::Ref<engine::Transform> leftWrist, rightWrist;
  engine::Ref<engine::Transform> collar;  // what he sees there, looking down; may be none
  engine::Ref<engine::ScreenBoard> board;
  engine::Ref<engine::SceneObject> teleport;  // what he aims by; not there while he has to walk

  /// He has teleported, and his avatar comes along. Who sat gets up for that.
  void Land();

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  using Pawn = player::GlidelCapsulePawn;

  engine::Transform& Eyes() const { return origin->camera->GetTransform(); }
  /// He looks that way, in degrees, however he stands in his room.
  void Face(float heading);
  void TakeOverCameras();
  void StandWhereCameraIs();
  void StandBeforeTable(const engine::Camera& above);
  void SetSize(float size);

  void Become(Pawn* body);
  /// None while he stands in the world.
  std::optional<player::SittingMode> Sits() const;
  void PlaceHands();
  engine::Vector3 LeanTo(const engine::Vector3& aside) const;
  void GoWithBody();
  void TakeBodyAlong();
  void TurnWithSeat();
  void HideHead(engine::Ref<engine::Camera> eyes);
  void ShowHead();

  std::vector<engine::Ref<engine::Camera>> others_;  // that this has switched off
  engine::Ref<engine::Camera> stoodAt_;
  engine::Vector3 table_;  // its middle, in the tracked space
  engine::Ref<Pawn> body_;
  engine::Ref<PlayerAvatar> broughtBy_;
  engine::Vector3 bodyWas_;
  std::optional<float> seatWas_;  // its heading, while he sits
  EyeHeight eyeHeight_;
  engine::Ref<engine::Transform> neck_;
  std::optional<engine::Vector3> neckWas_;  // its size, while it is hidden
  bool isScrolling_ = false;                // the stick moves a screen's list
};
BOOST_DESCRIBE_STRUCT(HeadsetRig, (),
                      (origin, leftWrist, rightWrist, collar, board, teleport, Land))

/// Beside a ZevMapCamera: lets the left stick move the map, as the person before it sees it.
class MapStick : public engine::Component {
 public:
  engine::Ref<engine::InputAction> move;

 protected:
  void WhenEnabled() override { move->Enable(); }
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(MapStick, (), (move))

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

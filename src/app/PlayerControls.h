#pragma once
#include <optional>

#include "engine/scene/Listed.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/RayPointer.h"
#include "engine/ui/VirtualCamera.h"

// What lets the player of this program use things, make gestures, build, touch and leave.

namespace zevrin::app {

/// Beside an InteractiveObject: what using it means, in a word or two.
class InteractionHint : public engine::Component {
 public:
  engine::LocalizedString text;

  /// In the place of {0}, such as a price.
  void SetArgument(const std::string& argument) { text.arguments = {argument}; }
};
BOOST_DESCRIBE_STRUCT(InteractionHint, (), (text, SetArgument))

/// Offers the player the interactive object that he looks at; or to stand up, if he sits.
class InteractionPrompt : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> prompt;  // active while there is one
  engine::Ref<engine::LocalizedText> hint;
  engine::LocalizedString usualHint;  // for one without an InteractionHint
  engine::LocalizedString seatedHint;

  void Use();
  /// With a headset not while he builds or points at a button: that has the same trigger.
  void UseByKey();

 protected:
  void EachFrameLate() override;

 private:
  engine::Ref<engine::Component> offered_;
};
BOOST_DESCRIBE_STRUCT(InteractionPrompt, (), (prompt, hint, usualHint, seatedHint, Use, UseByKey))

/// Takes gestures for the player's avatar from scenes that it isn't in.
class PlayerGestures : public engine::Component {
 public:
  void MakeGesture(int gesture);  // a Gesture
};
BOOST_DESCRIBE_STRUCT(PlayerGestures, (), (MakeGesture))

class Quitter : public engine::Component {
 public:
  void Quit();
};
BOOST_DESCRIBE_STRUCT(Quitter, (), (Quit))

/// Changes a scene for fingers: at once on a phone, elsewhere when the first one touches the
/// screen, and from then on in each space.
class ForFingers : public engine::Component {
 public:
  /// Key of a template that is put below its object, anew when a phone is turned; may be empty.
  std::string controls;
  bool isForPhones = false;  // it changes nothing elsewhere
  engine::Event<> OnFingers;

 protected:
  void EachFrame() override;

 private:
  inline static bool wasTouched_ = false, areUsed_ = false;  // nothing moves under the first one
  std::optional<engine::Vector2> screen_;                    // its size, for which they were made
  engine::Ref<engine::SceneObject> made_;
};
BOOST_DESCRIBE_STRUCT(ForFingers, (), (controls, isForPhones, OnFingers))

/// Two fingers on its object bring the camera closer, or take it away.
class PinchToZoom : public engine::Component {
 public:
  float range = 12;  // metres for the shorter side of the screen

 protected:
  void EachFrame() override;

 private:
  std::optional<float> distance_;  // between them
};
BOOST_DESCRIBE_STRUCT(PinchToZoom, (), (range))

/// Lets the player build in its space.
class BuildMode : public engine::Listed<BuildMode> {
 public:
  std::string tools;  // key of the template that is there while he does; it has a BuildersHand

  /// Whether the player is at it.
  static bool IsOn();
  void Begin();
  /// Begins, unless a screen is open; or ends, unless he holds something.
  void Switch();

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  engine::Ref<engine::SceneObject> open_;
};
BOOST_DESCRIBE_STRUCT(BuildMode, (), (tools, Switch))

/// Tells a menu whether the player can build where he is, and lets him begin.
class BuildOffer : public engine::Component {
 public:
  engine::Event<bool> OnOffered;  // whenever it is switched on

  void Begin();

 protected:
  void WhenEnabled() override { OnOffered.Raise(!BuildMode::All().empty()); }
};
BOOST_DESCRIBE_STRUCT(BuildOffer, (), (OnOffered, Begin))

/// Gives the placer on its object to the player. It aims from beside his head at what is in the
/// middle of the picture, or else at the ground before that; the view steps aside meanwhile, so
/// that he doesn't hide it. While he chooses, he also takes what he clicks on. Who wears a headset
/// aims by his right hand, whose trigger takes things up and puts them down. What he has pointed at
/// last stays the target, to which a line leads, while he goes on to the buttons.
class BuildersHand : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> onlyYours;  // says that nobody else sees what he adds

  /// What he holds or aims at: Remove() takes it away, unless all share it. Then it goes back.
  void SetTarget(engine::Ref<engine::SceneObject> target) { target_ = target; }
  void ForgetTarget() { target_ = nullptr; }
  void Remove();
  /// Opens or closes the palette. What he holds goes back first.
  void Choose();

 protected:
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  void LeaveToOthers();
  void Aim(const engine::Vector3& from, const engine::Vector3& forward);
  void BuildByHand(const engine::RayPointer& hand);
  void TakeClicked();

  engine::Ref<engine::SceneObject> target_;
  engine::Ref<engine::ThirdPersonFollow> view_;
  float aside_ = 0;  // that it was before
  bool holdsOwn_ = false;
};
BOOST_DESCRIBE_STRUCT(BuildersHand, (), (onlyYours, SetTarget, ForgetTarget, Remove, Choose))

void RegisterPlayerControls();

}  // namespace zevrin::app

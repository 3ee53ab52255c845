#pragma once
#include <optional>

#include "engine/ui/Label.h"
#include "engine/ui/OnScreenButton.h"
#include "engine/ui/RectTransform.h"

namespace zevrin::player::touch {

/// What stands in for the stick of a gamepad.
class StickControl : public engine::OnScreenControl {
 public:
  engine::Event<bool> onSprintRangeMovement;  // with each value: whether it is beyond that range
  float movementRange = 50;                   // this far is a value of 1
  float sprintRange = 50;                     // beyond it the value is what it is here

 protected:
  bool IsSprint(engine::Vector2 deflection) const { return Length(deflection) > sprintRange; }
  engine::Vector2 Limited(engine::Vector2 deflection) const;
  engine::Vector2 ValueOf(engine::Vector2 deflection) const;
};
BOOST_DESCRIBE_STRUCT(StickControl, (engine::OnScreenControl),
                      (onSprintRangeMovement, movementRange, sprintRange))

/// A stick that comes to where a finger touches its panel. Ranges are in the panel's units. A touch
/// that doesn't move is a click on what lies below the panel; a thing in the world that can be
/// dragged is dragged instead of the stick. A second finger lets go of either.
class OnScreenStickPanel : public StickControl,
                           public engine::PressHandler,
                           public engine::DragHandler {
 public:
  engine::Ref<engine::RectTransform> stickBackgroundGraphics;  // the ring
  engine::Ref<engine::RectTransform> stickGraphics;            // the knob
  engine::Ref<engine::OnScreenButton> sprintButton;            // held beyond the sprint range

  /// A lone finger's click of this frame on the world, or on nothing there, if there is one. It
  /// doesn't count if it has begun on something else, only ends his writing, or follows at once on
  /// one that has closed a panel of the screen there.
  static const engine::PointerEvent* TapOnPicture();
  /// Whether that was a click for what it has met, which may have gone by it.
  static bool IsTapTaken() { return isTapTaken_; }

  void OnPointerDown(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnPointerUp(const engine::PointerEvent& event) override;

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  engine::RectTransform& Panel() const;
  engine::Vector2 PlaceOf(const engine::PointerEvent& event) const;
  void MoveStickTo(engine::Vector2 place);
  void LetGo(const engine::PointerEvent& event);
  engine::PointerEvent Below(engine::PointerEvent event) const;
  engine::PointerEvent BelowAll(const engine::PointerEvent& event) const;
  void PassOnClick(const engine::PointerEvent& event);
  void PassOnDrag(void (DragHandler::*step)(const engine::PointerEvent&),
                  const engine::PointerEvent& event);
  void Sprint(bool sprints, const engine::PointerEvent& event);

  inline static engine::PointerEvent tap_;
  inline static std::int64_t tapFrame_ = -1;
  inline static bool isTapTaken_ = false;

  engine::Vector2 restingPlace_, touchedAt_;
  std::optional<int> holder_;                 // the pointer that has taken the stick
  engine::Ref<engine::SceneObject> touched_;  // what lay below the panels then
  engine::Ref<engine::SceneObject> dragged_;  // instead
  engine::Ref<engine::Camera> pressCamera_;   // through which that is seen
  engine::PointerEvent lastDrag_;
  bool hasMoved_ = false;
  bool meansPicture_ = false;  // by a tap
};
BOOST_DESCRIBE_STRUCT(OnScreenStickPanel, (StickControl),
                      (stickBackgroundGraphics, stickGraphics, sprintButton))

/// A stick in the world, for people in headsets: it leans towards a handle that they drag. It is
/// deflected by 1 when that is level with it, so its ranges should be less than 1.
class SpatialController : public StickControl {
 public:
  engine::Ref<engine::Transform> handleTransform;
  engine::Ref<engine::Transform> arrowTransform;  // points the way; may be none
  engine::Ref<engine::Label> debugText;           // shows the value; may be none
  engine::Event<bool> onMovement;                 // it begins or ends

  /// Moves up to its parent's parent and stays where it is; goes back to where it was created.
  void ChangeParent();
  void ResetParent();

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  void PointArrow(const engine::Vector3& way, bool isMoving);

  engine::Ref<engine::Transform> defaultParent_;
  engine::Vector3 defaultPosition_;
  engine::Quaternion defaultRotation_;
  bool isDragging_ = false;
};
BOOST_DESCRIBE_STRUCT(SpatialController, (StickControl),
                      (handleTransform, arrowTransform, debugText, onMovement, ChangeParent,
                       ResetParent))

/// Marks an object as one of the controls on the screen.
class OnScreenControlExt : public engine::Component {};

}  // namespace zevrin::player::touch

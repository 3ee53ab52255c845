#pragma once
#include "engine/input/KeyCode.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "engine/scene/Types.h"

namespace zevrin::player::input {

/// A key that goes down is told as Pressed and, in the same frame, as Hold.
enum class KeyPhase { Pressed, Hold, Up };

struct KeyInfo {
  KeyPhase keyPhase;
  friend bool operator==(const KeyInfo&, const KeyInfo&) = default;
};

/// Input for those who don't use actions.
class IInputModule {
 public:
  bool IsAllowInput = false;  // otherwise nothing is read, and the last values stay
  engine::Event<KeyInfo> OnJumpKey, OnInteractionKey, OnSprintKey, OnLeftMouse, OnRightMouse;

  virtual engine::Vector3 MoveDirection() const = 0;  // x and z
  virtual engine::Vector3 LookDirection() const = 0;  // x and y
  virtual engine::Vector2 MousePosition() const = 0;
  virtual engine::Vector2 MouseScroll() const = 0;

 protected:
  ~IInputModule() = default;
};

/// Takes it from LegacyInput, once a frame.
class LegacyInputModule : public engine::Component, public IInputModule {
 public:
  engine::KeyCode jumpKeycode = engine::KeyCode::Space;
  engine::KeyCode interactionKeycode = engine::KeyCode::E;
  engine::KeyCode sprintKeycode = engine::KeyCode::LeftShift;

  engine::Vector3 MoveDirection() const override { return move_; }
  engine::Vector3 LookDirection() const override { return look_; }
  engine::Vector2 MousePosition() const override { return mousePosition_; }
  engine::Vector2 MouseScroll() const override { return mouseScroll_; }

 protected:
  void EachFrame() override;

 private:
  engine::Vector3 move_, look_;
  engine::Vector2 mousePosition_, mouseScroll_;
};
BOOST_DESCRIBE_STRUCT(LegacyInputModule, (),
                      (IsAllowInput, jumpKeycode, interactionKeycode, sprintKeycode))

}  // namespace zevrin::player::input

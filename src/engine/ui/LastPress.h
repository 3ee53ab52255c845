#pragma once
#include <limits>
#include <optional>

#include "engine/ui/PointerEvent.h"

namespace engine {

/// Where the person pressed last, and what has come there since. Who presses there again means what
/// he saw, not something Weighty that has just taken its place.
class LastPress {
 public:
  /// To be told of each press and of what would take it, if anything does. A second one lies so
  /// many pixels from the first at most. Answers whether it counts. After one that doesn't he has
  /// to pause: whoever presses on hasn't looked.
  bool IsFollowedBy(const PointerEvent& press, const Ref<SceneObject>& taker, float slip);
  /// Whether the latest press of all met what he can't have seen yet, Weighty or not, or followed
  /// on such a one without a pause.
  static bool IsHasty() { return isHasty_; }
  /// In each frame, before the presses.
  void Watch();
  /// He presses, or will go on with it.
  bool IsRecent() const;
  /// Whoever drags or scrolls has seen what comes.
  void Forget() { place_.reset(); }

  /// What would take a press on an object.
  static SceneObject* TakerOf(const Ref<SceneObject>& target);

 private:
  inline static bool isHasty_ = false;

  std::optional<Vector2> place_;  // on the screen, also where that hangs before a headset
  Vector2 position_;              // where the camera sees it
  double time_ = -std::numeric_limits<double>::infinity();
  float slip_ = 0;
  int pointer_ = 0;
  Ref<SceneObject> meant_;  // what took it
  Ref<SceneObject> there_;  // what would now
  double since_ = 0;        // when that has come
};

}  // namespace engine

/*
 * Compares the upright rectangles of colliders and, for a trigger, compares each frame's list with
 * the one before to tell listeners who came and went.
 */
#include "engine/ui/Collider2D.h"

#include <algorithm>

#include "engine/ui/PointerEvent.h"

namespace engine {

Rect Collider2D::Area() const {
  const auto [a, b, c, d] = dynamic_cast<const RectTransform&>(GetTransform()).WorldCorners();
  // The outermost of all four corners, as a turned or mirrored rectangle may have any of them at
  // the left or the bottom.
  const auto [left, right] = std::ranges::minmax({a.x, b.x, c.x, d.x});
  const auto [bottom, top] = std::ranges::minmax({a.y, b.y, c.y, d.y});
  return {left, bottom, right - left, top - bottom};
}

bool Collider2D::IsTouching(const Collider2D& other) const {
  return &other != this && IsActiveAndEnabled() && other.IsActiveAndEnabled() &&
         Area().Overlaps(other.Area());
}

void Collider2D::EachFrameLate() {
  if (!isTrigger) return;
  std::vector<Ref<Collider2D>> now;
  for (Collider2D* other : All()) {
    if (IsTouching(*other)) now.push_back(other);
  }
  // The new list is stored before anyone is told, and both loops walk local lists, so listeners
  // can't disturb them.
  const auto before = std::exchange(inside_, now);
  for (const auto& other : before) {
    if (other && std::ranges::find(now, other) == now.end()) {
      Tell(Owner(), &Trigger2DListener::WhenTriggerLeft, other);
    }
  }
  for (const auto& other : now) {
    // Checked again, since a listener told earlier may have destroyed this one.
    if (other && std::ranges::find(before, other) == before.end()) {
      Tell(Owner(), &Trigger2DListener::WhenTriggerEntered, other);
    }
  }
}

}  // namespace engine

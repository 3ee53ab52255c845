/*
 * Keeps a person from hitting something that has just come under the pointer. Watch notes when the
 * taker at the last place changes, and IsFollowedBy judges the next press by that time.
 */
#include "engine/ui/LastPress.h"

#include <algorithm>
#include <limits>

#include "engine/loop/Clock.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Picking.h"

namespace engine {
namespace {

constexpr double kTimeToSee = 0.5;  // seconds
constexpr double kTimeToGoOn = 1;

bool MustBeSeen(const SceneObject& object) {
  return std::ranges::any_of(object.Components(), [](const Component* component) {
    const auto* weighty = dynamic_cast<const Weighty*>(component);
    return weighty && component->IsActiveAndEnabled() && weighty->MustBeSeen();
  });
}

/// Whatever a hand points at, a screen may come before that.
Vector2 PlaceOf(const PointerEvent& event) {
  return event.onBoard.value_or(event.position);
}

}  // namespace

SceneObject* LastPress::TakerOf(const Ref<SceneObject>& target) {
  SceneObject* clicked = FindHandler<ClickHandler>(target);
  return clicked ? clicked : FindHandler<PressHandler>(target);
}

bool LastPress::IsFollowedBy(const PointerEvent& press, const Ref<SceneObject>& taker, float slip) {
  const double before = std::exchange(time_, Clock::UnscaledNow());
  const bool isAgain = place_ && Distance(PlaceOf(press), *place_) < slip_;
  // What took the last press counts as seen at once. Something else that came at 10.0 is unseen at
  // 10.3 and seen from 10.5.
  const bool isSeen = taker == meant_ || time_ - since_ >= kTimeToSee;
  // Haste lasts while presses follow each other within half a second, even once the thing itself
  // counts as seen.
  isHasty_ = isAgain && (!isSeen || (isHasty_ && time_ - before < kTimeToSee));
  if (isAgain && !isSeen && taker && MustBeSeen(*taker)) {
    // The wait starts again: refused at 10.3, it takes a press from 10.8.
    since_ = time_;
    return false;
  }
  place_ = PlaceOf(press);
  position_ = press.position;
  slip_ = slip;
  pointer_ = press.pointer;
  meant_ = there_ = taker;
  // Whatever has been there at a press is old by the next one.
  since_ = -std::numeric_limits<double>::infinity();
  return true;
}

bool LastPress::IsRecent() const {
  return Clock::UnscaledNow() - time_ < kTimeToGoOn;
}

void LastPress::Watch() {
  if (!place_) return;
  const PointerEvent* pointer = EventSystem::Find(pointer_);  // a finger has gone
  // Moving away as far as the slip ends the comparison.
  if (pointer && Distance(PlaceOf(*pointer), *place_) >= slip_) return Forget();
  const auto onScreen = PickOverlay(*place_);
  const auto picked = onScreen ? onScreen : Pick(position_);
  const Ref<SceneObject> taker = picked ? TakerOf(picked->object) : nullptr;
  if (std::exchange(there_, taker) != taker) since_ = Clock::UnscaledNow();
}

}  // namespace engine

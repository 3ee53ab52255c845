/*
 * Decides once a frame which paces are due and sums up the time since their last beat, which
 * Live() then passes on.
 */
#include "engine/scene/Pace.h"

#include <algorithm>
#include <random>

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace engine {

Pace* Pace::Of(const Component& component) {
  return component.Owner().GetUpwards<Pace>(Seen::All);
}

void Pace::BeginFrame() {
  for (Pace* pace : All()) pace->Advance();
}

void Pace::Advance() {
  const bool wasDue = isDue_;
  waited_ = std::min((wasDue ? 0 : waited_) + Clock::Delta(), Clock::MaximumDelta());
  waitedUnscaled_ = (wasDue ? 0 : waitedUnscaled_) + Clock::UnscaledDelta();
  ++count_;
  // Back at stride 1, the first beat still counts as slowed, so it gets the time waited.
  isSlowed_ = stride != 1 || !wasDue;
  // Checking the stride first also avoids dividing by 0.
  isDue_ = stride > 0 && (count_ % stride == 0 || waitedUnscaled_ >= kLongestWait);
  if (isDue_) ++beats_;
}

void Pace::WhenEnabled() {
  static std::minstd_rand beginnings;  // not all of a crowd in the same frame
  count_ = beginnings() >> 8;
}

void Pace::WhenDisabled() {
  isSlowed_ = false;
  isDue_ = true;
}

}  // namespace engine

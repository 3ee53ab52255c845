/*
 * Measures the distance to a target each frame and raises an event only when the answer differs
 * from the last one.
 */
#include "ui/utility/OnDistanceEvent.h"

#include "engine/core/Console.h"

namespace zevrin::ui::utility {

void OnDistanceEvent::EachFrame() {
  if (!target) return;
  const bool isNear = Length(GetTransform().Position() - target->Position()) < distance;
  // With isInRadius at its default of false, a target that is near from the start raises
  // onApproach in the first frame.
  if (isNear == isInRadius) return;
  isInRadius = isNear;
  engine::LogInfo((isNear ? "onApproach" : "onLeave") + target->Describe(), this);
  (isNear ? onApproach : onLeave).Raise();
}

}  // namespace zevrin::ui::utility

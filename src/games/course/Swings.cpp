/*
 * Sets an object's local rotation each frame from the sum of its times and offset. Nothing builds
 * up from earlier rotations, so equal times and settings give equal angles.
 */
#include "games/course/Swings.h"

#include <cmath>

#include "engine/loop/Clock.h"
#include "engine/math/Scalar.h"
#include "engine/scene/Transform.h"

namespace zevrin::games::course {

using engine::Quaternion;

void Swing::AddOffset(float more) {
  // Of 7, about 0.72 is added, as 2 pi is taken out.
  offset += std::fmod(more, 2 * engine::kPi);
  localTime = 0;
}

void Swing::EachFrame() {
  localTime += static_cast<float>(engine::Clock::Delta());
  Turn();
}

void SpinPlatform::Turn() {
  GetTransform().SetLocalRotation(Quaternion::Euler(0, Phase(), 0));
}

void Pendulum::Turn() {
  GetTransform().SetLocalRotation(Quaternion::Euler(limit * std::sin(Phase()), 0, 0));
}

void Pendulum1::SetGlobalTime(float time) {
  globalTime = time;
  localTime = 0;
}

void Pendulum1::Turn() {
  const float time = localTime + globalTime + offset;
  // speedMod scales the whole sum here: 0.5 s at speedMod 2 and limit 30 gives 30 * sin(1), about
  // 25 degrees.
  const float angle = limit * std::sin(time * speedMod);
  onTimeUpdate.Raise(time);
  onAngleUpdate.Raise(angle);
  GetTransform().SetLocalRotation(Quaternion::Euler(0, 0, angle));
}

}  // namespace zevrin::games::course

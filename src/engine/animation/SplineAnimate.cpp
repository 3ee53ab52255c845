/*
 * Adds to a share of the path in each frame, dividing by its present length so that the speed
 * stays in metres, and places and turns the object there.
 */
#include "engine/animation/SplineAnimate.h"

#include "engine/loop/Clock.h"
#include "engine/scene/Transform.h"

namespace engine {

void SplineAnimate::WhenEnabled() {
  travelled_ = 0;
  if (playOnEnable) Play();
}

void SplineAnimate::EachFrame() {
  const float length = container && isPlaying_ ? container->Length() : 0;
  if (length <= 0) return;
  travelled_ += speed * static_cast<float>(Clock::Delta()) / length;
  travelled_ = loop ? Repeat(travelled_, 1) : Clamp01(travelled_);
  const float share = startOffset + travelled_;
  // An offset of 0.7 and 0.5 travelled go on at 0.2.
  const SplinePoint point = container->Evaluate(share > 1 ? share - 1 : share);
  GetTransform().SetPositionAndRotation(point.position, point.Rotation());
}

}  // namespace engine

/*
 * Sets transforms and the fog's colour just before a frame is drawn. Wobble and the fog note what
 * they found and put it back afterwards, so their changes don't add up; the other two leave their
 * result in place. What must go on from frame to frame, the drift of Wobble, is kept beside the
 * transform rather than in it.
 */
#include "world/effects/RenderTimeEffects.h"

#include "engine/loop/Clock.h"
#include "engine/math/Random.h"

namespace zevrin::world::effects {

using namespace engine;

// The smoothing time is as short as the frame, so it is maxSpeed that sets the pace.
Vector3 Wobble::Drift::Step(float maxSpeed) {
  const auto seconds = static_cast<float>(Clock::Delta());
  return offset = SmoothDamp(offset, goal, velocity, seconds, maxSpeed, seconds);
}

void Wobble::BeforeDrawing() {
  Transform& transform = GetTransform();
  restPosition_ = transform.LocalPosition();
  restScale_ = transform.LocalScale();
  // Offset and goal both start at zero, so the first frame already picks a goal; later ones do
  // when it is nearly reached.
  if (Distance(position_.offset, position_.goal) < 0.1f) {
    position_.goal = Random::InsideUnitSphere() * scale;
  }
  if (Distance(size_.offset, size_.goal) < 0.03f) {
    size_.goal = restScale_ * Random::Range(-0.25f, 0.25f);
  }
  if (positionJitter) transform.Move(position_.Step(speed));
  if (scaleJitter) transform.SetLocalScale(restScale_ + size_.Step(speed * 10));
}

void Wobble::AfterDrawing() {
  GetTransform().SetLocalPosition(restPosition_);
  GetTransform().SetLocalScale(restScale_);
}

void SimpleUpvector::WhenEnabled() {
  parent_ = GetTransform().Parent();
  // Without a parent or a goal it hears of no frames until it is enabled again.
  if (parent_ && upVectorGoal) RenderTimeBehaviour::WhenEnabled();
}

void SimpleUpvector::BeforeDrawing() {
  if (!parent_ || !upVectorGoal) return;
  const Vector3 up = upVectorGoal->Position() - GetTransform().Position();
  GetTransform().SetRotation(Quaternion::LookRotation(parent_->Forward(), up));
}

void TransformContraint::BeforeDrawing() {
  if (!pivot || !constraintA || !constraintB) return;
  // With blendTotal 0.5 and a share of 0.5, the pivot goes a quarter of the way from its own
  // object to the blend of A and B.
  const auto blend = [this](const auto& own, auto read, float share) {
    const auto target = Lerp((*constraintA.*read)(), (*constraintB.*read)(), blendContraints);
    return Lerp(own, target, blendTotal * share);
  };
  const Transform& own = GetTransform();
  pivot->SetPosition(blend(own.Position(), &Transform::Position, blendPosition));
  pivot->SetRotation(blend(own.Rotation(), &Transform::Rotation, blendRotation));
  pivot->SetLocalScale(blend(own.LocalScale(), &Transform::Scale, blendScale));
}

void HDRFogOverride::BeforeDrawing() {
  // Kept, so that the colour goes back to the same atmosphere even if another is current by then.
  air_ = &Atmosphere::Current();
  previousFogColor_ = std::exchange(air_->fog, FogColor);
}

void HDRFogOverride::AfterDrawing() {
  if (air_) air_->fog = previousFogColor_;
}

}  // namespace zevrin::world::effects

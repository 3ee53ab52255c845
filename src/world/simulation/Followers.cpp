/*
 * Ties the pose of one object to that of another, frame by frame. Two of the components act in the
 * late pass, after the ordinary frame work, so that they see where their model has got to in that
 * same frame.
 */
#include "world/simulation/Followers.h"

#include <limits>

#include "engine/loop/Clock.h"

namespace zevrin::world::simulation {

using namespace engine;

namespace {

void TurnAfter(Transform& transform, const Quaternion& goal, float speed) {
  const auto share = static_cast<float>(speed * Clock::Delta());
  transform.SetRotation(Slerp(transform.Rotation(), goal, share));
}

}  // namespace

void CockpitHUD::EachFrame() {
  fighterShip->SetRotation(Quaternion::identity);
}

void DollyOffset::EachFrameLate() {
  if (cart && targetCart) cart->SetPathPosition(targetCart->pathPosition + offset);
}

void TurnHelper::EachFrameLate() {
  if (objectToTurn) TurnAfter(GetTransform(), objectToTurn->Rotation(), aimSpeed);
}

void MoveWater::EachFrame() {
  if (!target) return;
  const Vector3 boat = target->Position();
  // The water keeps its own height, or the sea would rise with the boat.
  GetTransform().SetPosition({boat.x, GetTransform().Position().y, boat.z});
}

void FollowCamera::WhenEnabled() {
  position_ = Eye().Position();
  damping_ = 0.5f;
}

void FollowCamera::EachFrame() {
  const auto seconds = static_cast<float>(Clock::Delta());
  // The lag shrinks from half a second by the time gone by, then drops to the set value once
  // within a tenth of it: with 0.1 it runs down to 0.2 and jumps.
  damping_ -= seconds;
  if (damping_ < Damping + 0.1f) damping_ = Damping;
  if (!TarargetPos) return;

  const Vector3 angles = player->Angles();
  TurnAfter(Eye(), Quaternion::Euler(angles.x, angles.y, 0), aimSpeed);
  const Vector3 target = TarargetPos->Position();
  const Vector3 point = target - Normalized(player->Position() - target) * zoom;
  position_ = Damping < 0.01f ? point
                              : SmoothDamp(position_, point, velocity_, damping_,
                                           std::numeric_limits<float>::infinity(), seconds);
  Eye().SetPosition(position_);
}

}  // namespace zevrin::world::simulation

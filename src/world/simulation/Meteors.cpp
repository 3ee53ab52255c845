/*
 * Bursts a meteor by placing its pieces anew each frame from what was noted at the start, so that
 * T may run forwards or backwards without drift.
 */
#include "world/simulation/Meteors.h"

#include "engine/math/Random.h"

namespace zevrin::world::simulation {

using namespace engine;

void ExplosingMeteor::WhenStarted() {
  for (Transform* child : GetTransform().Children()) {
    pieces_.push_back({child, child->LocalPosition(), Random::Rotation()});
  }
}

void ExplosingMeteor::EachFrame() {
  const float share = std::sin(T * kPi / 2);
  for (const auto& [transform, start, end] : pieces_) {
    if (!transform) continue;
    transform->SetLocalRotation(Lerp(Quaternion::identity, end, share * RotationScale));
    // A piece in the middle has no direction and stays. Dividing by the length sends inner ones
    // farther: at a share of 0.5 and Distance 8, one from 1 metre flies 4, one from 4 metres flies
    // 1.
    if (Same(start, Vector3::zero)) continue;
    transform->SetLocalPosition(start + Normalized(start) * (share * Distance / Length(start)));
  }
}

void MeteorPiece::WhenStarted() {
  fromOrigin_ = GetTransform().Position() - explosionOrigin->Position();
}

void MeteorPiece::EachFrame() {
  GetTransform().SetPosition(explosionOrigin->Position() + fromOrigin_ + Normalized(fromOrigin_));
}

}  // namespace zevrin::world::simulation

/*
 * Moves things by the clock: one component bobs on a sine wave while turning about a fixed point,
 * the other slides a texture. The bobbing is worked out from the total time, the turning is added
 * up frame by frame.
 */
#include "world/venues/Movers.h"

#include "engine/loop/FrameSeconds.h"
#include "engine/math/Random.h"

namespace zevrin::world::venues {

using namespace engine;

void MoverUpDownRotate::WhenStarted() {
  if (IsRandom) {
    MoveSpeed = Random::Range(RandMinMoveSpeed, RandMaxMoveSpeed);
    MoveHeight = Random::Range(RandMinMoveHeight, RandMaxMoveHeight);
    rotateSpeed = Random::Range(RandMinRotateSpeed, RandMaxRotateSpeed);
  }
  const Transform& place = GetTransform();
  // Taken once, so the centre doesn't follow a parent that moves later.
  pos = isLocal || !place.Parent() ? place.Position() : place.Parent()->Position();
  posUp = place.LocalPosition();
  direction = dir ? 1 : -1;
}

void MoverUpDownRotate::EachFrame() {
  Transform& place = GetTransform();
  Vector3 local = place.LocalPosition();
  // Measured from the first height, not the last one, so the waves can't add up.
  local.y = posUp.y + MoveHeight * static_cast<float>(std::sin(Clock::Now() * MoveSpeed));
  place.SetLocalPosition(local);

  const float degrees = rotateSpeed * direction * FrameSeconds();
  const auto turn = Quaternion::AngleAxis(degrees, isUp ? place.Up() : Vector3::up);
  // Comes after the bob and turns the offset from the centre together with the object's own
  // rotation.
  place.SetPositionAndRotation(pos + turn * (place.Position() - pos), turn * place.Rotation());
}

void TextOffsetGoing::EachFrame() {
  renderer_->OwnMaterial().textureOffset = {static_cast<float>(Clock::Now() * scrollSpeed), 0};
}

}  // namespace zevrin::world::venues

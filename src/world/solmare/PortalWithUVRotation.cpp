/*
 * Moves a player to a target point after a spin that is spread over frames by a routine. The rest
 * time is then written to both portals, so that arriving inside the other doesn't send him
 * straight back.
 */
#include "world/solmare/PortalWithUVRotation.h"

#include "engine/loop/FrameSeconds.h"

namespace zevrin::world::solmare {

using namespace engine;

namespace {

void Spin(const UVRotationSettings& surface, float time) {
  if (!surface.renderer) return;
  // Eases in and out: from 0 to 360, a quarter of the time gives 0.15625 of the way, 56.25.
  surface.renderer->OwnMaterial().numbers["_Rotation"] =
      Lerp(surface.startRotation, surface.endRotation, time * time * (3 - 2 * time));
}

}  // namespace

void PortalWithUVRotation::WhenPlayerEntered(Collider& player) {
  if (targetPortal && Clock::Now() >= restsUntil_) StartRoutine(Teleport(&player.GetTransform()));
}

Routine PortalWithUVRotation::Teleport(Ref<Transform> traveller) {
  if (animator) animator->SetTrigger("Activate");
  if (glowAnimator) glowAnimator->SetTrigger("Activate");
  for (float passed = 0; passed < animationDuration; passed += FrameSeconds()) {
    Spin(mainSettings, passed / animationDuration);
    Spin(glowSettings, passed / animationDuration);
    co_await NextFrame();
  }
  // The traveller may have gone during the spin.
  if (!traveller) co_return;
  if (!targetTeleportationPoint) targetTeleportationPoint = traveller;
  traveller->SetPosition(targetTeleportationPoint->Position());
  restsUntil_ = Clock::Now() + teleportCooldown;
  if (targetPortal) targetPortal->restsUntil_ = restsUntil_;
}

}  // namespace zevrin::world::solmare

/*
 * Turns stick pushes, the end of an aim and button presses into single actions, by comparing each
 * frame with a flag kept from earlier ones.
 */
#include "engine/xr/XRLocomotion.h"

#include <cmath>

#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace engine {

void TurnProvider::EachFrame() {
  constexpr float kPushed = 0.6f, kAtRest = 0.3f;
  const Vector2 stick = turn ? turn->Read<Vector2>() : Vector2::zero;
  // Between 0.3 and 0.6 the flag stays as it is, so a wavering stick turns once: 0.7 turns, 0.5
  // waits, 0.2 makes ready again.
  if (Length(stick) < kAtRest) hasTurned_ = false;
  if (hasTurned_ || Length(stick) < kPushed || !Head()) return;
  const bool isAside = std::abs(stick.x) > std::abs(stick.y);
  // A forward push leaves hasTurned_ unset, so sliding on to a side still turns.
  if (!isAside && stick.y > 0) return;
  hasTurned_ = true;
  xrOrigin_->Turn(isAside ? std::copysign(degrees, stick.x) : 180);
}

void TeleportAim::EachFrameLate() {
  const auto* ray = Owner().Get<XRRayInteractor>();
  const bool isAiming = ray && ray->IsActiveAndEnabled();
  if (std::exchange(wasAiming_, isAiming) == isAiming || isAiming || !ray || !provider) return;
  if (cancel && cancel->WasPerformed()) return;
  const Transform& hand = GetTransform();
  const auto hit = Physics::Raycast(hand.Position(), hand.Forward(), ray->maxDistance,
                                    {ray->layers, Triggers::Ignored});
  if (!hit || Angle(hit->normal, Vector3::up) > steepest) return;
  provider->QueueTeleportRequest({hit->point});
}

void TeleportAim::WhenDisabled() {
  // Without this, the ray switched off below would count as a finished aim once this is enabled
  // again.
  wasAiming_ = false;
  if (auto* ray = Owner().Get<XRRayInteractor>()) ray->SetEnabled(false);
}

void XRButtonListener::EachFrame() {
  const bool isPressed = XRDevices::IsPressed(XRDevices::At(node), button);
  if (!std::exchange(wasPressed_, isPressed) && isPressed) onPressed.Raise();
}

}  // namespace engine

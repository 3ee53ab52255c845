#include "engine/xr/XRTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/xr/XRInteraction.h"
#include "engine/xr/XRLocomotion.h"
#include "engine/xr/XRManager.h"
#include "engine/xr/XRRig.h"

namespace engine {

void RegisterXRTypes() {
  // Head and hands are placed first, then they reach for things, then scripts see all that.
  constexpr int kTracking = -20, kReaching = -10;
  Types::Add<XROrigin>().Order(kTracking);
  Types::Add<XRController>().Order(kTracking);
  Types::Add<XRDirectInteractor>().Order(kReaching);
  Types::Add<XRRayInteractor>().Order(kReaching);
  Types::Add<XRLineVisual>();
  Types::Add<TeleportationProvider>();
  Types::Add<TurnProvider>();
  Types::Add<TeleportAim>();
  Types::Add<XRButtonListener>();
  Types::Add<XRManager>();

  const ForSpaces rest;
  Types::Add<XRInteractable>();
  Types::Add<XRGrabInteractable>();
}

}  // namespace engine

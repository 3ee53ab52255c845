#pragma once
#include "engine/animation/Animator.h"
#include "engine/view/Renderer.h"
#include "world/solmare/Controls.h"

namespace zevrin::world::solmare {

/// From where to where the "_Rotation" of a material goes.
struct UVRotationSettings {
  engine::Ref<engine::Renderer> renderer;
  float startRotation = 0;
  float endRotation = 360;
};
BOOST_DESCRIBE_STRUCT(UVRotationSettings, (), (renderer, startRotation, endRotation))

/// One of a pair of portals: spins when a player comes in, and then takes him to a point.
class PortalWithUVRotation : public VisitorTrigger {
 public:
  engine::Ref<PortalWithUVRotation> targetPortal;           // none: it does nothing
  engine::Ref<engine::Transform> targetTeleportationPoint;  // none: whoever comes first
  float teleportCooldown = 1;  // seconds in which neither takes anybody
  float animationDuration = 2;
  engine::Ref<engine::Animator> animator, glowAnimator;  // are told "Activate"
  UVRotationSettings mainSettings, glowSettings;

 private:
  void WhenPlayerEntered(engine::Collider& player) override;
  engine::Routine Teleport(engine::Ref<engine::Transform> traveller);

  double restsUntil_ = 0;
};
BOOST_DESCRIBE_STRUCT(PortalWithUVRotation, (),
                      (targetPortal, targetTeleportationPoint, teleportCooldown, animationDuration,
                       animator, glowAnimator, mainSettings, glowSettings))

}  // namespace zevrin::world::solmare

/*
 * Registers the module's components with the engine's type table in one call, along with the names
 * and needs that their descriptions do not give.
 */
#include "ui/motion/MotionTypes.h"

#include "engine/scene/ForSpaces.h"
#include "ui/motion/EnableChildren.h"
#include "ui/motion/FlyingCamera.h"
#include "ui/motion/Movers.h"
#include "ui/motion/OffscreenMarker.h"
#include "ui/motion/OnTriggerPlayerTracker.h"
#include "ui/motion/Rotations.h"
#include "ui/motion/Scaling.h"
#include "ui/motion/Spawners.h"

namespace zevrin::ui::motion {

using engine::Types;

void RegisterMotionTypes() {
  const engine::ForSpaces all;
  // The field is registered under a name that differs from the member's, so renaming the member
  // must leave this string alone.
  Types::Add<TargetLookRotation>().Field<&TargetLookRotation::findMainCamera>("_findMainCamera");
  Types::Add<FixedRotation>();
  Types::Add<Rotator>();
  Types::Add<RotationBehaviour>();
  Types::Add<RotateBehaviour>();
  Types::Add<RectRotator>();
  Types::Add<ConstantRotation>();
  Types::Add<TopFoldout>();

  Types::Add<ScaleBehaviour>();
  Types::Add<LeanTweenScaleBehaviour>();
  Types::Add<PositionConstraintOnAxis>();
  Types::Add<ScrollTexture>();
  Types::Add<RigidbodyCenterOfMass>();
  Types::Add<RigidbodyVelocity>();
  Types::Add<ObjectSpawner>();
  Types::Add<TestSpawner>().Field<&TestSpawner::prefab>("template");

  Types::Add<EnableChildren>();
  // WhenStarted reads the camera's field of view without a check, so the object must have one.
  Types::Add<FlyingCamera>().Requires<engine::Camera>();
  // These two go through their setters, so that a changed value raises its event; writing the bare
  // flags would not.
  Types::Add<OffscreenMarker>()
      .Property<&OffscreenMarker::onScreen, &OffscreenMarker::SetOnScreen>("onScreen")
      .Property<&OffscreenMarker::IsOnLeftSide, &OffscreenMarker::SetIsOnLeftSide>("IsOnLeftSide");
  Types::Add<OnTriggerPlayerTracker>();
}

}  // namespace zevrin::ui::motion

/*
 * Makes the physics components known to the type registry and puts the physics into the frame.
 * RegisterPhysicsTypes adds each type with the properties, methods and required components that
 * belong to it. FillFrame hooks PhysicsWorld into FixedUpdate and Update, and is run once however
 * often the registration is called.
 */
#include "engine/physics/PhysicsTypes.h"

#include "engine/loop/Clock.h"
#include "engine/loop/Frame.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/CharacterMover.h"
#include "engine/physics/ConfigurableJoint.h"
#include "engine/physics/GroundDetector.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/NavigationAgent.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody2D.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"

namespace engine {
namespace {

// Adds what the colliders have in common and returns the entry, so that the caller can chain the
// properties of the one type.
template <class T>
TypeEntry<T> AddCollider() {
  return Types::Add<T>()
      .template Property<&T::IsTrigger, &T::SetTrigger>("isTrigger")
      .template Property<&T::Center, &T::SetCenter>("center");
}

// The places matter: ShowLastStep comes before the components' own fixed steps and ShowNow before
// their Update, so components see the bodies as these calls have left them.
void FillFrame() {
  Frame::InsertBefore("FixedUpdate", "ComponentSteps",
                      {"BodiesAtLastStep", [] { PhysicsWorld::Get().ShowLastStep(); }});
  Frame::Fill("FixedUpdate", "Physics", [] {
    auto& world = PhysicsWorld::Get();
    // Asked in each fixed step, so a change through Physics::SetRunning counts from the next one.
    if (world.isRunning) world.Step(static_cast<float>(Clock::FixedDelta()));
  });
  Frame::InsertBefore("Update", "ComponentSteps",
                      {"BodiesBetweenSteps", [] { PhysicsWorld::Get().ShowNow(); }});
}

}  // namespace

void RegisterPhysicsTypes() {
  const ForSpaces all;
  AddCollider<BoxCollider>().Property<&BoxCollider::Size, &BoxCollider::SetSize>("size");
  AddCollider<SphereCollider>().Property<&SphereCollider::Radius, &SphereCollider::SetRadius>(
      "radius");
  AddCollider<CapsuleCollider>()
      .Property<&CapsuleCollider::Radius, &CapsuleCollider::SetRadius>("radius")
      .Property<&CapsuleCollider::Height, &CapsuleCollider::SetHeight>("height")
      .Property<&CapsuleCollider::Direction, &CapsuleCollider::SetDirection>("direction");
  AddCollider<MeshCollider>().Property<&MeshCollider::GetMesh, &MeshCollider::SetMesh>("mesh");
  Types::Add<Rigidbody>();
  // The methods for the plane are registered under the names MovePosition and MoveRotation, so
  // callers by name get these.
  Types::Add<Rigidbody2D>()
      .Method<&Rigidbody2D::MoveInPlane>("MovePosition", {"position"})
      .Method<&Rigidbody2D::TurnInPlane>("MoveRotation", {"degrees"});
  Types::Add<NavigationAgent>();
  Types::Add<ConfigurableJoint>();
  // The requirements form a chain: a CharacterController needs a GroundDetector, that a
  // CharacterMover, and that a capsule and a Rigidbody. GroundDetector::Detect uses capsule and
  // mover without a test and relies on it.
  Types::Add<CharacterMover>().Requires<CapsuleCollider, Rigidbody>();
  Types::Add<GroundDetector>().Requires<CharacterMover>();
  Types::Add<CharacterController>().Requires<GroundDetector>();

  // A static local is initialised just once. A second call would otherwise insert the steps again,
  // and the world would be stepped twice in each FixedUpdate.
  static const bool isInFrame = [] {
    FillFrame();
    return true;
  }();
  static_cast<void>(isInFrame);
}

}  // namespace engine

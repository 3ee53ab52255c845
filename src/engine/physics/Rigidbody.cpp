/*
 * Ties a scene object to a Bullet body. Changes of the transform come in through
 * WhenPlaceChanged() and Follow(), which puts the body there; results of a step go out through
 * EndStep() and Show(). The simulated poses before_ and now_ are kept apart from given_ and read_,
 * by which Follow() tells the body's own writes from those of others. Changes of parts, mass or
 * kind mark the body as stale, and the next Follow() rebuilds it.
 */
#include "engine/physics/Rigidbody.h"

#include <BulletCollision/CollisionShapes/btCompoundShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <BulletDynamics/Dynamics/btDiscreteDynamicsWorld.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/physics/BulletMath.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/ShapeTests.h"
#include "engine/scene/Pace.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

constexpr float kTopSpeed = 500;
constexpr float kTopTurningSpeed = 100;

// Heavier ones would fall through floors: the library takes the inverse for zero.
float AsMass(float mass) {
  // Written so that a mass which is not a number also fails the comparison and becomes 0.001, as
  // does 0, which the library would take for immovable.
  return mass > 1e-3f ? std::min(mass, 1e6f) : 1e-3f;
}

template <class T>
bool Refuse(const T& value, const Rigidbody& body) {
  if (IsNumber(value)) return false;
  LogError("A body refused what is not a number", &body);
  return true;
}

bool CountsMass(ForceMode mode) {
  return mode == ForceMode::Force || mode == ForceMode::Impulse;
}
// What a physics step takes of it.
float Share(ForceMode mode) {
  const bool lasts = mode == ForceMode::Force || mode == ForceMode::Acceleration;
  return lasts ? static_cast<float>(Clock::FixedDelta()) : 1;
}

float LeftAfter(float seconds, float drag) {
  // A drag of 2 over 0.02 seconds leaves 0.96 of the speed. A drag of 60 would leave -0.2, so it
  // is cut to 0 and the body stops instead of turning back; a negative drag adds no speed.
  const float left = 1 - drag * seconds;
  return left > 0 ? std::min(left, 1.f) : 0;  // also if the drag is not a number
}

}  // namespace

Rigidbody::Rigidbody()
    : shape_(std::make_unique<btCompoundShape>()),
      body_(std::make_unique<btRigidBody>(1, nullptr, shape_.get(), btVector3(1, 1, 1))) {
  body_->setUserPointer(this);
  // Keeps the library from giving the body the world's gravity when it is added; BeginStep() sets
  // it for each body.
  body_->setFlags(BT_DISABLE_WORLD_GRAVITY);
  body_->setSleepingThresholds(0.05f, 0.05f);
}

Rigidbody::~Rigidbody() = default;

void Rigidbody::WhenEnabled() {
  pace_ = Pace::Of(*this);
  // Entering comes first, as Follow() passes over a body that BodyAbove() doesn't find. The body
  // joins the library's world later, in the Rebuild() that PartsChanged() asks for.
  PhysicsWorld::Get().Enter(*this);
  GetTransform().Watch(*this);
  read_ = given_ = ReadTransform();
  PutAt(read_);
  PartsChanged();
}

void Rigidbody::WhenDisabled() {
  GetTransform().Unwatch(*this);
  PhysicsWorld::Get().Leave(*this);
  SetVelocity({});
  SetAngularVelocity({});
  moveTo_.reset();
  turnTo_.reset();
}

void Rigidbody::WhenPlaceChanged() {
  // Keeps the body in the queue once, however often it changes. Follow() clears the flag before it
  // does anything else.
  if (isWaiting_) return;
  isWaiting_ = true;
  PhysicsWorld::Get().Changed(*this);
}

void Rigidbody::PartsChanged() {
  isStale_ = true;
  WhenPlaceChanged();
}

void Rigidbody::Drop(btCollisionShape& part) {
  // Taken out at once, because the rebuild comes later and the compound doesn't own its parts: the
  // shape may be gone by then.
  shape_->removeChildShape(&part);
  PartsChanged();
}

// Plain fields tell nobody that they changed.
void Rigidbody::NoticeFields() {
  // Compares with what Rebuild() last used. The mass goes through AsMass(), since a value that is
  // not a number would differ from itself and cause a rebuild in each step.
  if (isKinematic == wasKinematic_ && AsMass(mass) == lastMass_) return;
  for (Collider* collider : colliders_) collider->ShapeChanged();
  PartsChanged();
}

void Rigidbody::Follow() {
  isWaiting_ = false;
  // Passes over a body that has been disabled since it was queued, or that shares its object with
  // one entered earlier.
  if (PhysicsWorld::Get().BodyAbove(Owner()) != this) return;
  const Pose pose = ReadTransform();
  // Say the object is shown at x = 0.5 on its way to now_ at x = 1, and somebody only turns it.
  // Its position still equals read_, so the body stays at 1 and takes just the new rotation.
  if (pose != read_) {
    // Somebody moved the object. What he left alone may be on its way between two steps.
    PutAt({pose.position == read_.position ? now_.position : pose.position,
           pose.rotation == read_.rotation ? now_.rotation : pose.rotation});
    read_ = given_ = pose;
  }
  if (isStale_) Rebuild();
}

void Rigidbody::Rebuild() {
  isStale_ = false;
  wasKinematic_ = isKinematic;
  lastMass_ = AsMass(mass);
  auto& world = PhysicsWorld::Get();
  // Out of the world before anything changes: the filter groups are fixed on adding, and contacts
  // with the old shape must go.
  world.Remove(*body_);

  std::vector<const Collider*> parts;
  Vector3 moment;
  float volume = 0;
  float thinnest = kEdgeOfTheWorld;
  for (const Collider* collider : colliders_) {
    if (!collider->shape_ || collider->IsTrigger()) continue;
    parts.push_back(collider);
    btVector3 min, max;
    collider->shape_->getAabb(btTransform::getIdentity(), min, max);
    const btVector3 size = max - min;
    // Weighs each part by the volume of its box. Volumes of 1 at x = 0 and 3 at x = 4 put the
    // middle at 12 / 4 = 3.
    moment += collider->poseInBody_.position * (size.x() * size.y() * size.z());
    volume += size.x() * size.y() * size.z();
    thinnest = std::min(thinnest, size[size.minAxis()]);
  }
  middle_ = volume > 0 ? moment / volume : Vector3::zero;
  centerOfMass_ = givenCenterOfMass_.value_or(middle_);

  auto shape = std::make_unique<btCompoundShape>(true, static_cast<int>(parts.size()));
  for (const Collider* part : parts) {
    const Pose& pose = part->poseInBody_;
    // The library turns a body about its origin, so the parts are shifted to make that the centre
    // of mass.
    shape->addChildShape(ToBullet(Pose{pose.position - centerOfMass_, pose.rotation}),
                         part->shape_.get());
  }
  // The body gets the new shape before the assignment below frees the old one.
  body_->setCollisionShape(shape.get());
  shape_ = std::move(shape);

  btVector3 inertia(lastMass_, lastMass_, lastMass_);
  // Without parts there is no shape to measure, and the mass itself serves as inertia on each
  // axis.
  if (!parts.empty()) shape_->calculateLocalInertia(lastMass_, inertia);
  body_->setMassProps(isKinematic ? 0 : lastMass_, isKinematic ? btVector3(0, 0, 0) : inertia);
  body_->setGravity({0, 0, 0});  // it goes by the mass: see BeginStep()
  body_->setCollisionFlags(isKinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0);
  // A kinematic body must stay awake, as the library works out no speed for a sleeping one.
  body_->forceActivationState(isKinematic ? DISABLE_DEACTIVATION : ACTIVE_TAG);
  // A thinnest side of 0.4 gives a radius of 0.1, so the ball is half as wide as the thinnest
  // part's box.
  core_ = thinnest / 4;

  // Not in the world yet, so this just sets the transforms, which a new centre of mass has
  // shifted. Add() then wakes the neighbours.
  world.Move(*body_, InLibrary(now_));
  world.Add(*body_, isKinematic ? PhysicsWorld::Role::Still : PhysicsWorld::Role::Moving);
}

void Rigidbody::PutAt(const Pose& pose) {
  // Setting both keeps ShowBetweenSteps() from drawing the body along the way to its new place.
  before_ = now_ = pose;
  PhysicsWorld::Get().Move(*body_, InLibrary(pose));
}

// The library counts from the centre of mass.
btTransform Rigidbody::InLibrary(const Pose& pose) const {
  return ToBullet(Pose{pose.position + pose.rotation * centerOfMass_, pose.rotation});
}

void Rigidbody::Show(const Pose& pose) {
  if (pose == given_) return;
  given_ = pose;
  GetTransform().SetPositionAndRotation(pose.position, pose.rotation);
  // Read back because the transform may return a slightly different pose than it was given.
  // Without this, Follow() would take the body's own write for somebody else's.
  read_ = ReadTransform();
}

Pose Rigidbody::ReadTransform() const {
  const Transform& transform = GetTransform();
  transform.LocalToWorld();  // so that it tells of the next change
  return {transform.Position(), transform.Rotation()};
}

void Rigidbody::BeginStep(float seconds) {
  before_ = now_;
  if (moveTo_ || turnTo_) {
    now_ = {moveTo_.value_or(now_.position), turnTo_.value_or(now_.rotation)};
    moveTo_.reset();
    turnTo_.reset();
    // The library sees a kinematic body go there and gives it that speed.
    body_->setWorldTransform(InLibrary(now_));
    if (!isKinematic) body_->setInterpolationWorldTransform(InLibrary(now_));
  }
  if (isKinematic) return;

  const btVector3 gravity = useGravity ? ToBullet(PhysicsWorld::Get().gravity) : btVector3(0, 0, 0);
  // Set and woken just when gravity differs, so that a sleeper falls once useGravity is switched
  // on; waking it in each step would never let it rest.
  if (!(body_->getGravity() == gravity)) {
    body_->setGravity(gravity);
    body_->activate();
  }
  // A flat body moves in x and y and turns about z. The factors hold back what the library adds,
  // so the speed it already has is multiplied by them as well.
  const float depth = isFlat_ ? 0 : 1;
  const btVector3 moves(1, 1, depth), turns = btVector3(depth, depth, 1) * (freezeRotation ? 0 : 1);
  body_->setLinearFactor(moves);
  body_->setAngularFactor(turns);
  body_->setLinearVelocity(body_->getLinearVelocity() * moves * LeftAfter(seconds, drag));
  body_->setAngularVelocity(body_->getAngularVelocity() * turns * LeftAfter(seconds, angularDrag));
}

void Rigidbody::EndStep() {
  if (!isKinematic && body_->isActive()) {
    // Must come before now_ is renewed: it takes the old now_ as the start of the way and may
    // correct the transform that is read next.
    StopAtWalls();
    now_ = FromBullet(body_->getWorldTransform());
    now_.position -= now_.rotation * centerOfMass_;
    body_->setLinearVelocity(ToBullet(Limited(Velocity(), kTopSpeed)));
    body_->setAngularVelocity(ToBullet(Limited(AngularVelocity(), kTopTurningSpeed)));
  }
  // The library refreshed the box before it moved the body, and searches before the next step need
  // the new one.
  if (now_ != before_) PhysicsWorld::Get().Library().updateSingleAabb(body_.get());
  Show(now_);
}

// The library only sees what a body touches before and after a step, so a fast one could jump
// through a wall. This puts it back to where it touches the wall, and the next step stops it there.
void Rigidbody::StopAtWalls() {
  const btTransform end = body_->getWorldTransform();
  const btVector3 middle = ToBullet(middle_ - centerOfMass_);
  const Vector3 start = FromBullet(InLibrary(now_) * middle);
  const Vector3 way = FromBullet(end * middle) - start;
  const auto wall = FindWall(start, way);
  if (!wall) return;

  const Vector3 stop = start + Normalized(way) * wall->distance;
  // For a cube with sides of 1 that meets a wall head-on, the ball of radius 0.25 stops with its
  // middle 0.25 away. The cube reaches 0.5, so it goes back by 0.25 and just touches.
  Vector3 back = wall->normal * (ReachTowards(-wall->normal) - core_);
  // If something stands behind, it goes back only as far as that.
  if (const auto behind = FindWall(stop, back)) back = wall->normal * behind->distance;
  const btVector3 place = ToBullet(stop + back) - end.getBasis() * middle;
  PhysicsWorld::Get().Move(*body_, btTransform(end.getBasis(), place));
}

// How far its parts stick out from their middle.
float Rigidbody::ReachTowards(const Vector3& direction) const {
  const btVector3 inBody = body_->getWorldTransform().getBasis().transpose() * ToBullet(direction);
  const btVector3 middle = ToBullet(middle_ - centerOfMass_);
  // Starting from the core keeps the reach at least that large, so StopAtWalls() never moves the
  // body further into the wall.
  btScalar reach = core_;
  for (int i = 0; i < shape_->getNumChildShapes(); ++i) {
    const btTransform& at = shape_->getChildTransform(i);
    // Needs convex parts. EndStep() gets here just for bodies that are not kinematic.
    const auto* part = static_cast<const btConvexShape*>(shape_->getChildShape(i));
    const btVector3 inPart = at.getBasis().transpose() * inBody;
    reach = std::max(reach, inBody.dot(at * part->localGetSupportingVertex(inPart) - middle));
  }
  return reach;
}

// What its core meets on a way.
std::optional<ShapeHit> Rigidbody::FindWall(const Vector3& from, const Vector3& way) const {
  std::optional<ShapeHit> nearest;
  // Such short ways can't jump through anything. With a core of 0.25, moves below 0.025 cost no
  // search.
  if (Length(way) < core_ / 10) return nearest;
  const btSphereShape core(core_);
  const btTransform start = ToBullet(Pose{from});
  PhysicsWorld::Get().EachAlong(
      core, start, way,
      [&](const Collider& other, const btCollisionShape& shape, const btTransform& at) {
        if (other.IsTrigger() || other.body_ == this) return;
        const bool canBePushed = other.body_ && !other.body_->isKinematic;
        if (canBePushed && IsInPile()) return;  // it would have all others in its way
        if (!MayCollide(other)) return;
        const auto hit = Sweep(core, start, way, shape, at);
        if (hit && (!nearest || hit->distance < nearest->distance)) nearest = hit;
      });
  return nearest;
}

bool Rigidbody::MayCollide(const Collider& other) const {
  return std::ranges::any_of(colliders_, [&](const Collider* part) {
    return !part->IsTrigger() && PhysicsWorld::Get().MayCollide(*part, other);
  });
}

// Bodies that come so close to each other have been put there: none gets so far into another by
// itself.
void Rigidbody::NoteAtItsPlace(Rigidbody& other) {
  const btVector3 way =
      other.body_->getWorldTransform().getOrigin() - body_->getWorldTransform().getOrigin();
  // Cubes with sides of 1 have a core of 0.25 and count when their centres are within 0.75. Lying
  // side by side they are 1 apart and don't.
  if (way.length() > 3 * std::min(core_, other.core_)) return;
  ++atItsPlace_;
  ++other.atItsPlace_;
}

void Rigidbody::ShowBetweenSteps(float share) {
  if (interpolation == BodyInterpolation::None) return;
  Show(
      {Lerp(before_.position, now_.position, share), Lerp(before_.rotation, now_.rotation, share)});
}

Vector3 Rigidbody::Position() const {
  if (!IsActiveAndEnabled()) return GetTransform().Position();
  // Takes over changes of the transform that still wait, so that the answer is never older than
  // the scene.
  PhysicsWorld::Get().Follow();
  return now_.position;
}

Quaternion Rigidbody::Rotation() const {
  if (!IsActiveAndEnabled()) return GetTransform().Rotation();
  PhysicsWorld::Get().Follow();
  return now_.rotation;
}

void Rigidbody::SetPosition(const Vector3& position) {
  if (Refuse(position, *this)) return;
  PutAt({position, Rotation()});
  // A move still waiting for the next step would take the body away again.
  moveTo_.reset();
  GetTransform().SetPosition(position);
  // Noted as the body's own write, so that the next Follow() doesn't put it there a second time.
  read_ = given_ = ReadTransform();
}

void Rigidbody::SetRotation(const Quaternion& rotation) {
  if (Refuse(rotation, *this)) return;
  PutAt({Position(), Normalized(rotation)});
  turnTo_.reset();
  GetTransform().SetRotation(rotation);
  read_ = given_ = ReadTransform();
}

void Rigidbody::MovePosition(const Vector3& position) {
  // Waits for BeginStep(); a second call before that replaces the first.
  if (!Refuse(position, *this)) moveTo_ = position;
  Wake();
}

void Rigidbody::MoveRotation(const Quaternion& rotation) {
  if (!Refuse(rotation, *this)) turnTo_ = Normalized(rotation);
  Wake();
}

Vector3 Rigidbody::Velocity() const {
  return FromBullet(body_->getLinearVelocity());
}

Vector3 Rigidbody::AngularVelocity() const {
  return FromBullet(body_->getAngularVelocity());
}

void Rigidbody::SetVelocity(const Vector3& velocity) {
  if (Refuse(velocity, *this)) return;
  body_->setLinearVelocity(ToBullet(Limited(velocity, kTopSpeed)));
  Wake();
}

void Rigidbody::SetAngularVelocity(const Vector3& velocity) {
  if (Refuse(velocity, *this)) return;
  body_->setAngularVelocity(ToBullet(Limited(velocity, kTopTurningSpeed)));
  Wake();
}

void Rigidbody::AddForce(const Vector3& force, ForceMode mode) {
  AddForceAt(force, WorldCenterOfMass(), mode);
}

void Rigidbody::AddForceAt(const Vector3& force, const Vector3& point, ForceMode mode) {
  if (isKinematic || Refuse(force, *this) || Refuse(point, *this)) return;
  const float weight = AsMass(mass);
  // With a step of 0.02 and a mass of 2, a force of 10 gives a momentum of 0.2 and a speed of 0.1.
  // An acceleration of 10 is multiplied by the mass, then divided by it again, and gives 0.2.
  const Vector3 momentum = Limited(force * (Share(mode) * (CountsMass(mode) ? 1 : weight)));
  SetVelocity(Velocity() + Limited(momentum / weight));
  // AddForce() passes the centre of mass itself, so the lever is zero and nothing turns.
  Twist(Cross(point - WorldCenterOfMass(), momentum));
}

void Rigidbody::AddTorque(const Vector3& torque, ForceMode mode) {
  if (isKinematic || Refuse(torque, *this)) return;
  const Vector3 turn = Limited(torque * Share(mode));
  if (CountsMass(mode)) {
    Twist(turn);
  } else {
    SetAngularVelocity(AngularVelocity() + turn);
  }
}

// Changes what its mass and shape make of its turning.
void Rigidbody::Twist(const Vector3& momentum) {
  // The inertia must fit the present mass and parts, so waiting changes are taken over first.
  // Turning that freezeRotation forbids is struck out later, in BeginStep().
  NoticeFields();
  PhysicsWorld::Get().Follow();
  const btVector3 turn = body_->getInvInertiaTensorWorld() * ToBullet(momentum);
  SetAngularVelocity(AngularVelocity() + Limited(FromBullet(turn)));
}

Vector3 Rigidbody::CenterOfMass() const {
  PhysicsWorld::Get().Follow();
  return centerOfMass_;
}

void Rigidbody::SetCenterOfMass(const Vector3& center) {
  if (Refuse(center, *this)) return;
  constexpr float kFarthest = 1000;
  givenCenterOfMass_ = Limited(center, kFarthest);
  // The parts are placed relative to this centre, so a new one takes a rebuild. CenterOfMass()
  // follows first and thus already returns it.
  PartsChanged();
}

Vector3 Rigidbody::WorldCenterOfMass() const {
  return Position() + Rotation() * centerOfMass_;
}

void Rigidbody::Wake() {
  body_->activate();
}

}  // namespace engine

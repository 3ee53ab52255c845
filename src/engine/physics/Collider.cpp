/*
 * Keeps the physics world in step with a collider's object, but lazily. Changes of shape or place
 * only queue the collider at PhysicsWorld; Follow() later rebuilds the shape if needed, then
 * either places it as a collision object of its own or tells its Rigidbody that the parts changed.
 * Bullet holds plain pointers to the shape, so it is withdrawn before it is replaced. GetBounds()
 * and ClosestPoint() build a shape of their own and don't wait for that queue.
 */
#include "engine/physics/Collider.h"

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>

#include "engine/core/Console.h"
#include "engine/physics/BulletMath.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/ShapeTests.h"
#include "engine/scene/Pace.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

std::int64_t made = 0;

// Scales that are read back from a turned matrix are never quite the same.
bool IsNear(const Vector3& a, const Vector3& b) {
  // Relative to b: at a scale of length 2, a difference up to 0.0002 passes. If b is zero, only
  // zero is near.
  return Length(a - b) <= 1e-4f * Length(b);
}

}  // namespace

Collider::Collider() : number_(++made) {}
Collider::~Collider() = default;

void Collider::SetTrigger(bool isTrigger) {
  if (isTrigger_ == isTrigger) return;
  isTrigger_ = isTrigger;
  // The role in the world is given when the collision object is added, so that object must be made
  // anew.
  ShapeChanged();
}

void Collider::SetCenter(const Vector3& center) {
  if (!IsNumber(center)) {
    LogError("A center that is not a number was refused", this);
    return;
  }
  center_ = center;
  ShapeChanged();
}

void Collider::ShapeChanged() {
  isShapeStale_ = true;
  WhenPlaceChanged();
}

void Collider::WhenPlaceChanged() {
  // Queued once, however often it changes before Follow() clears the mark.
  if (!isPresent_ || isWaiting_) return;
  isWaiting_ = true;
  PhysicsWorld::Get().Changed(*this);
}

void Collider::WhenEnabled() {
  isPresent_ = true;
  pace_ = Pace::Of(*this);
  GetTransform().Watch(*this);
  WhenPlaceChanged();
}

void Collider::WhenDisabled() {
  GetTransform().Unwatch(*this);
  isPresent_ = false;
  // Before leaving the body, since Withdraw() needs body_ to take the shape out of it.
  Withdraw();
  JoinBody(nullptr);
}

// Takes its shape out of the world, from where it may be reached no more.
void Collider::Withdraw() {
  isShapeStale_ = true;
  if (standing_) {
    PhysicsWorld::Get().Remove(*standing_);
    standing_.reset();
  } else if (body_ && shape_) {
    body_->Drop(*shape_);
  }
}

void Collider::JoinBody(Rigidbody* body) {
  if (body_) std::erase(body_->colliders_, this);
  body_ = body;
  if (body_) body_->colliders_.push_back(this);
}

void Collider::Follow() {
  isWaiting_ = false;
  if (!isPresent_) return;
  const Transform& transform = GetTransform();
  transform.LocalToWorld();  // so that it tells of the next change
  const Vector3 scale = transform.Scale();

  Rigidbody* body = PhysicsWorld::Get().BodyAbove(Owner());
  const bool isNew = isShapeStale_ || body != body_ || !IsNear(scale, scale_);
  if (isNew) {
    Withdraw();
    JoinBody(body);
    scale_ = scale;
    shape_ = scale == Vector3::zero ? nullptr : MakeShape(scale, body && !body->isKinematic);
    if (shape_) shape_->setUserPointer(this);
    isShapeStale_ = false;
  }
  if (!shape_) return;

  // A trigger stands alone even below a body, though it stays in that body's list of colliders.
  if (!body || isTrigger_) {
    StandAlone();
  } else if (const Pose pose = PoseInBody(); isNew || pose != poseInBody_) {
    poseInBody_ = pose;
    // A body that moves as a whole leaves this pose as it was, and then isn't told.
    body->PartsChanged();
  }
}

void Collider::StandAlone() {
  auto& world = PhysicsWorld::Get();
  const btTransform at = ToBullet(PoseInWorld());
  if (!standing_) {
    standing_ = std::make_unique<btCollisionObject>();
    standing_->setCollisionShape(shape_.get());
    standing_->setWorldTransform(at);
    world.Add(*standing_, isTrigger_ ? PhysicsWorld::Role::Trigger : PhysicsWorld::Role::Still);
  } else if (!(at == standing_->getWorldTransform())) {
    world.Move(*standing_, at);
  }
}

Pose Collider::PoseInWorld() const {
  const Transform& transform = GetTransform();
  return {transform.ToWorldPoint(center_), transform.Rotation()};
}

// Step by step up to the body, so that where in the world they are adds no error.
Pose Collider::PoseInBody() const {
  const Transform& top = body_->GetTransform();
  Pose pose{center_};
  for (const Transform* at = &GetTransform(); at != &top; at = at->Parent()) {
    // A center of (0, 1, 0) under a local scale of 2 and a local position of (3, 0, 0), unturned,
    // becomes (3, 2, 0) in the parent.
    pose.position =
        at->LocalPosition() + at->LocalRotation() * Scale(at->LocalScale(), pose.position);
    pose.rotation = at->LocalRotation() * pose.rotation;
  }
  // The body's own scale counts, but not its place or rotation, as the pose is relative to those.
  pose.position = Scale(top.Scale(), pose.position);
  return pose;
}

Rigidbody* Collider::Body() const {
  auto& world = PhysicsWorld::Get();
  world.Follow();
  return isPresent_ ? body_ : world.BodyAbove(Owner());
}

Bounds Collider::GetBounds() const {
  const Pose pose = PoseInWorld();
  const auto shape = MakeShape(GetTransform().Scale(), false);
  if (!shape) return {pose.position, {}};
  btVector3 min, max;
  shape->getAabb(ToBullet(pose), min, max);
  return Bounds::Between(FromBullet(min), FromBullet(max));
}

Vector3 Collider::ClosestPoint(const Vector3& point) const {
  const auto shape = MakeShape(GetTransform().Scale(), false);
  if (!shape) return point;
  // The point is a ball of radius 0 here. Inside the shape the distance isn't above 0, and the
  // point itself is the answer.
  const auto gap = Gap(btSphereShape(0), ToBullet(Pose{point}), *shape, ToBullet(PoseInWorld()),
                       std::numeric_limits<float>::max());
  return gap && gap->distance > 0 ? gap->point : point;
}

}  // namespace engine

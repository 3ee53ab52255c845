/*
 * Runs the simulation on a single Bullet world and keeps that in tune with the scene. Changed()
 * queues colliders and bodies, and Follow() takes the queues over before a step or a search looks
 * at the library's world. Step() depends on its order: plain fields are read before Follow(),
 * piles are counted on the followed world, and poses are read back before contacts are reported.
 * Add(), Remove() and Move() wake sleepers nearby, and EachOf() leads from a library object back
 * to its colliders.
 */
#include "engine/physics/PhysicsWorld.h"

#include <btBulletDynamicsCommon.h>

#include "engine/loop/Clock.h"
#include "engine/physics/BulletMath.h"
#include "engine/physics/IgnoredCollisions.h"
#include "engine/physics/LocalPhysics.h"
#include "engine/physics/Piles.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Pace.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

// One permitted pair of colliders is enough: a body with two parts, one of them ignored by the
// other side, still counts as able to collide.
bool MayCollide(const btCollisionObject& a, const btCollisionObject& b) {
  bool may = false;
  PhysicsWorld::EachOf(a, [&](const Collider& x, auto&&...) {
    PhysicsWorld::EachOf(b, [&](const Collider& y, auto&&...) {
      may = may || PhysicsWorld::Get().MayCollide(x, y);
    });
  });
  return may;
}

// Asked again for each pair in each step, so that objects may change their layers.
class Dispatcher : public btCollisionDispatcher {
 public:
  using btCollisionDispatcher::btCollisionDispatcher;
  bool needsCollision(const btCollisionObject* a, const btCollisionObject* b) override {
    return btCollisionDispatcher::needsCollision(a, b) && MayCollide(*a, *b);
  }
  bool needsResponse(const btCollisionObject* a, const btCollisionObject* b) override {
    return btCollisionDispatcher::needsResponse(a, b) && MayCollide(*a, *b);
  }
};

// Fits both the box and the ray callback of the library. It keeps a reference to the visit, so it
// must not outlive the search that made it.
template <class Callback>
struct Found : Callback {
  explicit Found(const PhysicsWorld::Visit& visit) : visit(visit) {}
  bool process(const btBroadphaseProxy* proxy) override {
    PhysicsWorld::EachOf(*static_cast<btCollisionObject*>(proxy->m_clientObject), visit);
    return true;
  }
  const PhysicsWorld::Visit& visit;
};

}  // namespace

PhysicsWorld& PhysicsWorld::Get() {
  // Made at first use and never deleted, so that objects which go at program exit can still reach
  // it.
  static auto* world = [] {
    auto* configuration = new btDefaultCollisionConfiguration;
    auto* things = new btDbvtBroadphase;
    auto* library =
        new btDiscreteDynamicsWorld(new Dispatcher(configuration), things,
                                    new btSequentialImpulseConstraintSolver, configuration);
    // A step now refreshes the boxes of active objects alone. Whoever moves something outside a
    // step must refresh its box himself, as Move() does.
    library->setForceUpdateAllAabbs(false);
    return new PhysicsWorld(*library, *new Piles(*things));
  }();
  return *world;
}

PhysicsWorld::PhysicsWorld(btDiscreteDynamicsWorld& library, Piles& piles)
    : library_(library), piles_(piles) {
  library.getPairCache()->setOverlapFilterCallback(&piles);
  collisions_.fill(LayerMask::all);
}

void PhysicsWorld::SetLayersCollide(int a, int b, bool collide) {
  // Both directions are written, as MayCollide() reads the row of its first collider alone.
  // Parting 3 and 5 clears bit 5 in row 3 and bit 3 in row 5.
  for (const auto& [layer, other] : {std::pair(a, b), std::pair(b, a)}) {
    LayerMask& mask = collisions_[layer & 31];
    mask = collide ? mask | LayerMask::Of(other) : mask & ~LayerMask::Of(other);
  }
}

bool PhysicsWorld::MayCollide(const Collider& a, const Collider& b) const {
  return LayersCollidingWith(a.Owner().layer).Has(b.Owner().layer) && !IsCollisionIgnored(a, b) &&
         SharesPhysics(a.Owner(), b.Owner());
}

void PhysicsWorld::Enter(Rigidbody& body) {
  // An object counts for one body. A second one on it is not entered, so it takes no steps.
  if (!bodyOf_.emplace(&body.Owner(), &body).second) return;
  bodies_.push_back(&body);
  for (Collider* collider : body.Owner().GetAllDownwards<Collider>()) collider->WhenPlaceChanged();
}

void PhysicsWorld::Leave(Rigidbody& body) {
  if (BodyAbove(body.Owner()) != &body) return;
  // The entry goes before the colliders are told, or BodyAbove() would still lead them here. The
  // loop walks a copy, in case JoinBody() changes the list.
  bodyOf_.erase(&body.Owner());
  std::erase(bodies_, &body);
  for (Collider* collider : std::vector(body.colliders_)) {
    collider->Withdraw();
    collider->JoinBody(nullptr);
    collider->WhenPlaceChanged();
  }
  Remove(*body.body_);
}

Rigidbody* PhysicsWorld::BodyAbove(const SceneObject& object) const {
  for (const Transform* at = &object.GetTransform(); at; at = at->Parent()) {
    const auto found = bodyOf_.find(&at->Owner());
    if (found != bodyOf_.end()) return found->second;
  }
  return nullptr;
}

// What lags waits for CatchUp(), which ShowNow() calls; a Step() before that runs without the
// change.
template <class T>
void PhysicsWorld::Changes<T>::Add(T& changed, bool mayLag) {
  if (mayLag && changed.pace_ && changed.pace_->IsSlowed()) {
    lagging.emplace_back(&changed, changed.pace_);
  } else {
    due.push_back(&changed);
  }
}

template <class T>
void PhysicsWorld::Changes<T>::CatchUp() {
  // The test does the moving too: an entry whose Pace is due or gone enters the due list and is
  // erased here.
  std::erase_if(lagging, [this](const auto& entry) {
    const auto& [changed, pace] = entry;
    if (pace && !pace->IsDue()) return false;
    due.push_back(changed);
    return true;
  });
}

void PhysicsWorld::Changed(Collider& collider) {
  changedColliders_.Add(collider, !collider.isShapeStale_);
}

// A body that moves its object must know where that is.
void PhysicsWorld::Changed(Rigidbody& body) {
  // Other bodies must not lag: Show() would write their old pose over the object's new place.
  const bool isLed = body.isKinematic && body.interpolation == BodyInterpolation::None;
  changedBodies_.Add(body, isLed && !body.isStale_);
}

void PhysicsWorld::Follow() {
  if (changedColliders_.due.empty() && changedBodies_.due.empty()) return;
  // Colliders come first, since Rebuild() reads their shapes and poses; a body they queue on the
  // way is still followed in this call. Taking the list out lets new changes queue up while it is
  // walked.
  for (const auto& collider : std::exchange(changedColliders_.due, {})) {
    if (collider) collider->Follow();
  }
  for (const auto& body : std::exchange(changedBodies_.due, {})) {
    if (body) body->Follow();
  }
}

void PhysicsWorld::Step(float seconds) {
  lastStep_ = Clock::Now();
  for (Rigidbody* body : bodies_) body->NoticeFields();
  Follow();
  piles_.Count(bodies_);
  for (Rigidbody* body : bodies_) body->BeginStep(seconds);
  // With no substeps allowed, the library makes exactly one step of this length and saves up no
  // time.
  library_.stepSimulation(seconds, 0);
  for (Rigidbody* body : bodies_) body->EndStep();
  ReportContacts();
}

void PhysicsWorld::ShowNow() {
  changedColliders_.CatchUp();
  changedBodies_.CatchUp();
  Follow();
  // If a step takes 0.02 and 0.005 have passed since the last one, bodies are shown a quarter of
  // the way from before_ to now_.
  const double share = (Clock::Now() - lastStep_) / Clock::FixedDelta();
  for (Rigidbody* body : bodies_) body->ShowBetweenSteps(static_cast<float>(share));
}

void PhysicsWorld::ShowLastStep() {
  Follow();
  for (Rigidbody* body : bodies_) body->ShowBetweenSteps(1);
}

void PhysicsWorld::Add(btCollisionObject& object, Role role) {
  // Group and mask must agree in both directions. Moving things have group 2 and mask 3, so they
  // meet both kinds; two still ones don't pair, as 1 & 2 is 0. Triggers get 0 and 0, which leaves
  // them to box and ray searches.
  constexpr int kStill = 1, kMoving = 2;
  if (auto* body = btRigidBody::upcast(&object)) {
    if (role == Role::Moving) {
      library_.addRigidBody(body, kMoving, kStill | kMoving);
    } else {
      library_.addRigidBody(body, kStill, kMoving);
    }
  } else {
    // The library skips pairs in which neither side is active, so a body asleep on a still
    // collider costs no contact tests.
    object.forceActivationState(ISLAND_SLEEPING);
    library_.addCollisionObject(&object, role == Role::Still ? kStill : 0,
                                role == Role::Still ? kMoving : 0);
  }
  WakeAround(object);
}

void PhysicsWorld::Remove(btCollisionObject& object) {
  // The handle tells whether the object is in the world, so removing it twice does no harm.
  // WakeAround() needs the handle and must run before it goes.
  if (!object.getBroadphaseHandle()) return;
  WakeAround(object);
  library_.removeCollisionObject(&object);
}

void PhysicsWorld::Move(btCollisionObject& object, const btTransform& to) {
  const bool isPresent = object.getBroadphaseHandle();
  // Wakes what rested on it at the old place; the second call, after the box is refreshed, wakes
  // what it meets at the new one.
  if (isPresent) WakeAround(object);
  if (auto* body = btRigidBody::upcast(&object)) body->setCenterOfMassTransform(to);
  object.setWorldTransform(to);
  // The library takes a kinematic body's speed from the difference of these two transforms.
  // Setting both alike keeps a body that is put elsewhere from flinging what it meets.
  object.setInterpolationWorldTransform(to);
  if (!isPresent) return;
  library_.updateSingleAabb(&object);
  WakeAround(object);
}

// Sleeping bodies would not notice that something came or went.
void PhysicsWorld::WakeAround(const btCollisionObject& object) {
  struct Waking : btBroadphaseAabbCallback {
    bool process(const btBroadphaseProxy* proxy) override {
      static_cast<btCollisionObject*>(proxy->m_clientObject)->activate();
      return true;
    }
  } waking;
  const btBroadphaseProxy& box = *object.getBroadphaseHandle();
  if (box.m_collisionFilterMask == 0) return;  // nobody rests on a trigger
  library_.getBroadphase()->aabbTest(box.m_aabbMin, box.m_aabbMax, waking);
}

// Relies on the user pointer of each part's shape being its Collider.
void PhysicsWorld::EachOf(const btCollisionObject& object, const Visit& visit) {
  const btCollisionShape& shape = *object.getCollisionShape();
  const btTransform& at = object.getWorldTransform();
  if (!shape.isCompound()) {
    return visit(*static_cast<Collider*>(shape.getUserPointer()), shape, at);
  }
  const auto& parts = static_cast<const btCompoundShape&>(shape);
  for (int i = 0; i < parts.getNumChildShapes(); ++i) {
    const btCollisionShape& part = *parts.getChildShape(i);
    visit(*static_cast<Collider*>(part.getUserPointer()), part, at * parts.getChildTransform(i));
  }
}

const std::vector<Collider*>& PhysicsWorld::PartsOf(const Rigidbody& body) {
  return body.colliders_;
}

const btCollisionShape* PhysicsWorld::ShapeOf(const Collider& collider) {
  return collider.isPresent_ ? collider.shape_.get() : nullptr;
}

// The collider must stand by itself or have a body. With a body at x = 1, given half a turn about
// y, a part at x = 2 in it lies at 1 - 2 = -1.
Pose PhysicsWorld::PlaceOf(const Collider& collider) {
  if (collider.standing_) return FromBullet(collider.standing_->getWorldTransform());
  const Pose& body = collider.body_->now_;
  const Pose& part = collider.poseInBody_;
  return {body.position + body.rotation * part.position, body.rotation * part.rotation};
}

void PhysicsWorld::Went(const Way& way) {
  if (!isRunning) return;
  // Keeps one way for each body and joins those that follow on: 0 to 1, then 1 to 2, gives 0 to 2.
  // If the next starts at 50, the old start is dropped.
  const auto before = std::ranges::find(ways_, way.body, &Way::body);
  if (before == ways_.end()) {
    ways_.push_back(way);
  } else {
    *before = {way.body, before->LeadsTo(way.from) ? before->from : way.from, way.to};
  }
}

// Compares boxes of whole objects, so a body near the bounds has all its parts visited, even
// distant ones. Exact tests are left to the visitor.
void PhysicsWorld::EachNear(const Bounds& bounds, const Visit& visit) {
  Follow();
  Found<btBroadphaseAabbCallback> found(visit);
  library_.getBroadphase()->aabbTest(ToBullet(bounds.Min()), ToBullet(bounds.Max()), found);
}

void PhysicsWorld::EachAlong(const btConvexShape& shape, const btTransform& from,
                             const Vector3& way, const Visit& visit) {
  Follow();
  Found<btBroadphaseRayCallback> found(visit);
  // The way must have a length, or there is no direction to normalize.
  const btVector3 step = ToBullet(way), direction = step.normalized();
  for (int axis = 0; axis < 3; ++axis) {
    // For a way of (0, -4, 0) the inverse is (large, -1, large), the signs are 0, 1, 0 and the
    // greatest lambda is 4.
    found.m_rayDirectionInverse[axis] = direction[axis] == 0 ? BT_LARGE_FLOAT : 1 / direction[axis];
    found.m_signs[axis] = found.m_rayDirectionInverse[axis] < 0;
  }
  found.m_lambda_max = step.length();
  btVector3 min, max;
  // Measured with the rotation alone, so that min and max are offsets from the ray, by which the
  // search widens it.
  shape.getAabb(btTransform(from.getBasis()), min, max);
  library_.getBroadphase()->rayTest(from.getOrigin(), from.getOrigin() + step, found, min, max);
}

}  // namespace engine

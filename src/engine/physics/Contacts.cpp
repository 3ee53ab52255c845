/*
 * Compares what each listener touches now with what it touched at the last report, and tells it
 * what began, lasts or ended. Listeners enter a list when constructed and leave it when destroyed.
 * ReportContacts() gathers what all of them share, the passings for triggers and the pushes for
 * solid contacts; Report() then finds each listener's own touches, keyed by collider numbers so
 * that the order of telling is steady. Callbacks may change the scene, so who is alive and where
 * things are is checked again in between.
 */
#include "engine/physics/Contacts.h"

#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <BulletDynamics/Dynamics/btDiscreteDynamicsWorld.h>

#include <algorithm>
#include <list>
#include <map>

#include "engine/core/Guard.h"
#include "engine/physics/BulletMath.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/ShapeTests.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

// Solid things touch up to this gap. The character mover keeps less.
constexpr float kTouching = 0.02f;

// What touches, in the colliders' order of coming into being: the listener's own, then the other.
using Touches = std::map<std::pair<std::int64_t, std::int64_t>, Contact>;

// Makes the contact at the first call for a pair. Later calls return the same one, so the points
// and impulses of several touches gather in it.
Contact& Between(const Collider& own, Collider& other, Touches& touches) {
  Contact& contact = touches[{own.Number(), other.Number()}];
  contact.collider = &other;
  contact.body = other.Body();
  return contact;
}

std::vector<Collider*> CollidersOf(const Component& listener) {
  auto& world = PhysicsWorld::Get();
  world.Follow();  // whoever was told before may have changed something
  const SceneObject& object = listener.Owner();
  const Rigidbody* body = world.BodyAbove(object);
  // The object that has the body hears for all parts of it, those on child objects included; any
  // other object hears only for its own colliders.
  if (body && &body->Owner() == &object) return PhysicsWorld::PartsOf(*body);
  return object.GetAll<Collider>();
}

// Visits what is so near to a collider that they may touch.
template <class Visit>
void EachNear(const Collider& own, float reach, Visit visit) {
  auto& world = PhysicsWorld::Get();
  const btCollisionShape* shape = PhysicsWorld::ShapeOf(own);
  if (!shape) return;
  const btTransform at = ToBullet(PhysicsWorld::PlaceOf(own));
  btVector3 min, max;
  shape->getAabb(at, min, max);
  // The box grows by the reach, so that shapes with a gap up to it are still visited.
  const Vector3 margin = Vector3::one * reach;
  const Rigidbody* body = own.Body();
  world.EachNear(
      Bounds::Between(FromBullet(min) - margin, FromBullet(max) + margin),
      [&](Collider& other, const btCollisionShape& otherShape, const btTransform& otherAt) {
        // Parts of one body don't touch each other. Two colliders without a body both give null
        // here, so they are skipped as well, and so is the collider itself.
        if (body == other.Body() || !world.MayCollide(own, other)) return;
        visit(other, *shape, at, otherShape, otherAt);
      });
}

bool IsForTriggers(const Collider& a, const Collider& b) {
  return a.IsTrigger() || b.IsTrigger();
}

// A trigger that a body has gone through since the last step, or that went through something. Both
// touch in this step, though they may be apart by now: between two pictures people go far.
struct Passing {
  Collider* part;  // of the body
  Collider* other;
  PhysicsWorld::Way way;
};

void FindPassings(Collider& part, const PhysicsWorld::Way& way, std::vector<Passing>& passings) {
  auto& world = PhysicsWorld::Get();
  const btCollisionShape* shape = PhysicsWorld::ShapeOf(part);
  if (!shape || !shape->isConvex()) return;
  const auto& moving = static_cast<const btConvexShape&>(*shape);
  btTransform start = ToBullet(PhysicsWorld::PlaceOf(part));
  // Puts the part back to where the way began, with its present rotation. If the body is now at x
  // = 5 with the part at 5.5, and the way began at x = 1, the sweep starts at 1.5.
  start.setOrigin(start.getOrigin() + ToBullet(way.from - way.body->Position()));
  const Vector3 step = way.to - way.from;
  world.EachAlong(moving, start, step,
                  [&](Collider& other, const btCollisionShape& target, const btTransform& at) {
                    if (!IsForTriggers(part, other) || other.Body() == way.body) return;
                    // What was overlapped at the start already wasn't entered on this way, so it
                    // is no passing.
                    if (!world.MayCollide(part, other) || Overlap(moving, start, target, at))
                      return;
                    if (!Sweep(moving, start, step, target, at)) return;
                    passings.push_back({&part, &other, way});
                  });
}

std::vector<Passing> FindPassings() {
  constexpr float kLeast = 0.1f;  // nobody is so thin that he comes through anything by less
  std::vector<Passing> passings;
  for (const auto& way : PhysicsWorld::Get().TakeWays()) {
    if (!way.body || !way.LeadsTo(way.body->Position())) continue;
    if (Distance(way.from, way.to) < kLeast) continue;
    for (Collider* part : PhysicsWorld::PartsOf(*way.body)) FindPassings(*part, way, passings);
  }
  return passings;
}

void AddPassing(const Collider& own, const Passing& passing, Touches& touches) {
  // Either side may be the listener's, so both the trigger and the one who went through it can
  // hear of it.
  if (&own != passing.part && &own != passing.other) return;
  Collider& other = &own == passing.part ? *passing.other : *passing.part;
  // The first who was told may have sent him elsewhere, or have switched off the next.
  const auto& body = passing.way.body;
  if (!body || !passing.way.LeadsTo(body->Position()) || !PhysicsWorld::ShapeOf(other)) return;
  Between(own, other, touches);
}

Touches FindTriggers(const Component& listener, const std::vector<Passing>& passings) {
  Touches touches;
  for (const Collider* own : CollidersOf(listener)) {
    EachNear(*own, 0, [&](Collider& other, const auto&... places) {
      if (IsForTriggers(*own, other) && Overlap(places...)) Between(*own, other, touches);
    });
    for (const Passing& passing : passings) AddPassing(*own, passing, touches);
  }
  return touches;
}

bool IsPushedAround(const Collider& collider) {
  const Rigidbody* body = collider.Body();
  return body && !body->isKinematic;
}

// Where nothing can be pushed the library doesn't look.
void AddStillContacts(const Collider& own, Touches& touches) {
  // Pairs with a pushed body come from FindPushes(); taking them here too would give their points
  // twice.
  if (own.IsTrigger() || IsPushedAround(own)) return;
  EachNear(own, kTouching,
           [&](Collider& other, const btCollisionShape& shape, const btTransform& at,
               const btCollisionShape& otherShape, const btTransform& otherAt) {
             if (other.IsTrigger() || IsPushedAround(other)) return;
             const bool isMesh = !shape.isConvex();
             // Gap() takes a convex shape first, so two meshes yield no contact, and a mesh of the
             // listener's changes places with the other shape. The normal is then turned round, to
             // point to the listener's side again.
             if (isMesh && !otherShape.isConvex()) return;
             const auto gap = isMesh ? Gap(static_cast<const btConvexShape&>(otherShape), otherAt,
                                           shape, at, kTouching)
                                     : Gap(static_cast<const btConvexShape&>(shape), at, otherShape,
                                           otherAt, kTouching);
             if (!gap) return;
             Between(own, other, touches)
                 .points.push_back({gap->point, isMesh ? -gap->normal : gap->normal});
           });
}

// A point where the library pushed two colliders apart.
struct Push {
  Collider* a;
  Collider* b;
  Vector3 position;
  Vector3 normal;  // from b to a
  float impulse;
};

// Of the parts of a thing in the library's world, the one at a point.
Collider* PartAt(const btVector3& point, const btCollisionObject& object) {
  std::vector<Collider*> parts;
  PhysicsWorld::EachOf(object, [&](Collider& part, auto&&...) { parts.push_back(&part); });
  if (parts.size() == 1) return parts.front();
  // A part that holds the point is 0 away from it, as ClosestPoint() returns the point itself; of
  // equals the first wins.
  return *std::ranges::min_element(parts, {}, [&](const Collider* part) {
    return Distance(part->ClosestPoint(FromBullet(point)), FromBullet(point));
  });
}

std::vector<Push> FindPushes() {
  std::vector<Push> pushes;
  btDispatcher& dispatcher = *PhysicsWorld::Get().Library().getDispatcher();
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& touch = *dispatcher.getManifoldByIndexInternal(i);
    for (int j = 0; j < touch.getNumContacts(); ++j) {
      const btManifoldPoint& point = touch.getContactPoint(j);
      // The library also keeps points that are only near. A gap of 0.03 without impulse is
      // dropped, but with an impulse it stays, as there was a push.
      if (point.getDistance() > kTouching && point.getAppliedImpulse() == 0) continue;
      pushes.push_back({PartAt(point.getPositionWorldOnA(), *touch.getBody0()),
                        PartAt(point.getPositionWorldOnB(), *touch.getBody1()),
                        FromBullet(point.getPositionWorldOnB()), FromBullet(point.m_normalWorldOnB),
                        point.getAppliedImpulse()});
    }
  }
  return pushes;
}

void AddPush(const Collider& own, const Push& push, Touches& touches) {
  if (&own != push.a && &own != push.b) return;
  Collider& other = &own == push.a ? *push.b : *push.a;
  // The pushes were gathered before anyone was told, and a callback since then may have destroyed
  // the other.
  if (!other.IsAlive() || !PhysicsWorld::Get().MayCollide(own, other)) return;
  const Vector3 normal = &own == push.a ? push.normal : -push.normal;
  Contact& contact = Between(own, other, touches);
  contact.points.push_back({push.position, normal});
  // Impulses add up as vectors: 3 and 4 upwards make 7, while equal ones from opposite sides
  // cancel out.
  contact.impulse += normal * push.impulse;
}

Touches FindContacts(const Component& listener, const std::vector<Push>& pushes) {
  Touches touches;
  for (const Collider* own : CollidersOf(listener)) {
    for (const Push& push : pushes) AddPush(*own, push, touches);
    AddStillContacts(*own, touches);
  }
  return touches;
}

template <class Listener>
struct Ear {
  Listener* listener;
  Component* component = nullptr;  // the same, known once it is fully made
  Touches touches;                 // at the last step
};

// In order of their making. A list, because callbacks may make more.
template <class Listener>
std::list<Ear<Listener>>& Ears() {
  // Made once and never deleted, so that listeners that die at the program's end still find it.
  static auto* ears = new std::list<Ear<Listener>>;
  return *ears;
}

template <class Listener>
void Forget(const Listener* listener) {
  Ears<Listener>().remove_if([&](const auto& ear) { return ear.listener == listener; });
}

enum class News { Began, Lasts, Ended };

void Tell(TriggerListener& listener, News news, const Contact& contact) {
  switch (news) {
    case News::Began:
      return listener.WhenTriggerEntered(*contact.collider);
    case News::Lasts:
      return listener.EachStepInTrigger(*contact.collider);
    case News::Ended:
      return listener.WhenTriggerLeft(*contact.collider);
  }
}

void Tell(ContactListener& listener, News news, const Contact& contact) {
  switch (news) {
    case News::Began:
      return listener.WhenContactBegan(contact);
    case News::Lasts:
      return listener.EachStepInContact(contact);
    case News::Ended:
      return listener.WhenContactEnded(contact);
  }
}

template <class Listener, class Find>
void Report(Find find) {
  for (Ear<Listener>& ear : Ears<Listener>()) {
    // While the listener's constructor runs, the object is no more than a listener, and
    // dynamic_cast would not find the Component.
    if (!ear.component) ear.component = dynamic_cast<Component*>(ear.listener);
    const auto isActive = [&] {
      return ear.component && ear.component->IsAlive() &&
             ear.component->Owner().IsActiveInHierarchy();
    };
    // Emptied even if the listener is switched off: it is told of no endings, and once it is
    // active again, what it still touches begins anew.
    const Touches before = std::exchange(ear.touches, {});
    if (!isActive()) continue;
    const Touches now = ear.touches = find(*ear.component);

    const auto tell = [&](News news, const Contact& contact) {
      // Asked again before each message, since the one before may have switched off the listener
      // or removed the collider.
      if (!isActive() || !contact.collider) return;
      Guarded("A touch", ear.component, [&] { Tell(*ear.listener, news, contact); });
    };
    // If it touched A and B before and touches B and C now, A ends first; then B lasts and C
    // begins, in the order of their numbers. What ended comes without points or impulse.
    for (const auto& [colliders, contact] : before) {
      if (!now.contains(colliders)) tell(News::Ended, {contact.collider, contact.body, {}, {}});
    }
    for (const auto& [colliders, contact] : now) {
      tell(before.contains(colliders) ? News::Lasts : News::Began, contact);
    }
  }
}

}  // namespace

TriggerListener::TriggerListener() {
  Ears<TriggerListener>().push_back({this});
}
TriggerListener::~TriggerListener() {
  Forget(this);
}

ContactListener::ContactListener() {
  Ears<ContactListener>().push_back({this});
}
ContactListener::~ContactListener() {
  Forget(this);
}

// Speaks for the whole body where there is one, not for the child object that has the collider.
SceneObject& Contact::Object() const {
  return body ? body->Owner() : collider->Owner();
}

void ReportContacts() {
  const HoldAll memory;  // nobody who is told, or told of, goes meanwhile
  const auto passings = FindPassings();
  Report<TriggerListener>([&](const Component& each) { return FindTriggers(each, passings); });
  if (Ears<ContactListener>().empty()) return;
  // Trigger callbacks may have changed colliders, so the world is brought up to date before pushes
  // are assigned to parts.
  PhysicsWorld::Get().Follow();
  const auto pushes = FindPushes();
  Report<ContactListener>([&](const Component& each) { return FindContacts(each, pushes); });
}

}  // namespace engine

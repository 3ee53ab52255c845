/*
 * Limits the pairs that the library makes where moving bodies are heaped up. Count() finds each
 * body's close neighbours anew before a step; needBroadphaseCollision(), asked about possible
 * pairs, adds to the same counts and refuses a new pair once both bodies lie in a pile. With few
 * pairs in the world, filter groups alone decide.
 */
#include "engine/physics/Piles.h"

#include <BulletCollision/BroadphaseCollision/btDbvtBroadphase.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include "engine/physics/Rigidbody.h"

namespace engine {
namespace {

/// None for what nobody can push, such as walls and people.
Rigidbody* MovingBody(const btBroadphaseProxy* thing) {
  const auto* object = static_cast<const btCollisionObject*>(thing->m_clientObject);
  const bool isMoving = !object->isStaticOrKinematicObject();
  return isMoving ? static_cast<Rigidbody*>(object->getUserPointer()) : nullptr;
}

}  // namespace

bool Piles::AreMany() const {
  constexpr int kMany = 10'000;  // fewer take no time
  return things_.m_paircache->getNumOverlappingPairs() >= kMany;
}

void Piles::Count(const std::vector<Rigidbody*>& bodies) {
  for (Rigidbody* body : bodies) body->atItsPlace_ = 0;
  if (AreMany()) {
    const btBroadphasePairArray& pairs = things_.m_paircache->getOverlappingPairArray();
    for (int i = 0; i < pairs.size(); ++i) {
      Rigidbody* a = MovingBody(pairs[i].m_pProxy0);
      Rigidbody* b = MovingBody(pairs[i].m_pProxy1);
      if (a && b) a->NoteAtItsPlace(*b);
    }
  }
  for (Rigidbody* body : bodies) {
    if (!body->hasLeftOut_ || body->IsInPile()) continue;
    body->hasLeftOut_ = false;
    btBroadphaseProxy& thing = *body->body_->getBroadphaseHandle();
    // The box stays the same, but setting it by force makes the library look again for pairs that
    // were refused.
    things_.setAabbForceUpdate(&thing, thing.m_aabbMin, thing.m_aabbMax, nullptr);
    body->Wake();
  }
}

bool Piles::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
  const bool mayTouch = (a->m_collisionFilterGroup & b->m_collisionFilterMask) != 0 &&
                        (b->m_collisionFilterGroup & a->m_collisionFilterMask) != 0;
  if (!mayTouch || !AreMany()) return mayTouch;
  Rigidbody *one = MovingBody(a), *other = MovingBody(b);
  // Pairs that exist already are kept, and not counted twice.
  if (!one || !other || things_.m_paircache->findPair(a, b)) return true;
  // Both must be in a pile: a body with four close neighbours still pairs with one that has three.
  if (one->IsInPile() && other->IsInPile()) {
    one->hasLeftOut_ = other->hasLeftOut_ = true;
    return false;
  }
  one->NoteAtItsPlace(*other);
  return true;
}

}  // namespace engine

#pragma once
#include <vector>

#include "engine/core/Ref.h"
#include "engine/math/Vector.h"

namespace engine {

class Collider;
class Rigidbody;
class SceneObject;

/// Implemented by components that want to know who comes into the triggers of their object, or into
/// which triggers it comes itself. "Their object" is a whole body if they are where its Rigidbody
/// is. One of the two needs a Rigidbody, or nobody is told. All is told after a physics step, also
/// to a switched-off component. A collider that is switched off leaves; one that was destroyed has
/// just gone.
class TriggerListener {
 public:
  TriggerListener(const TriggerListener&) = delete;
  TriggerListener& operator=(const TriggerListener&) = delete;

  virtual void WhenTriggerEntered(Collider& /*other*/) {}
  virtual void EachStepInTrigger(Collider& /*other*/) {}  // from the second step on
  virtual void WhenTriggerLeft(Collider& /*other*/) {}

 protected:
  TriggerListener();
  virtual ~TriggerListener();
};

struct ContactPoint {
  Vector3 position;
  Vector3 normal;  // away from the other
};

/// A touch of two solid colliders, as one of them sees it.
struct Contact {
  Ref<Collider> collider;            // the other's
  Ref<Rigidbody> body;               // the other's, or none
  std::vector<ContactPoint> points;  // at least one; none once it has ended
  Vector3 impulse;                   // what the other gave in this step, in newton seconds

  /// The other: the object of its body if it has one.
  SceneObject& Object() const;
};

/// The same for solid colliders that touch. Kinematic bodies touch what they stand at as well, but
/// get and give no impulse there.
class ContactListener {
 public:
  ContactListener(const ContactListener&) = delete;
  ContactListener& operator=(const ContactListener&) = delete;

  virtual void WhenContactBegan(const Contact& /*contact*/) {}
  virtual void EachStepInContact(const Contact& /*contact*/) {}  // from the second step on
  virtual void WhenContactEnded(const Contact& /*contact*/) {}

 protected:
  ContactListener();
  virtual ~ContactListener();
};

}  // namespace engine

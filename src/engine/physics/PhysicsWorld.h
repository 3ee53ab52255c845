#pragma once
#include <array>
#include <functional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/physics/Collider.h"
#include "engine/physics/LayerMask.h"

class btConvexShape;
class btDiscreteDynamicsWorld;
class btTransform;

namespace engine {

class Piles;

/// The world as the collision library knows it. Inside this module only.
class PhysicsWorld {
 public:
  static PhysicsWorld& Get();

  Vector3 gravity{0, -9.81f, 0};
  bool isRunning = true;

  void SetLayersCollide(int a, int b, bool collide);
  LayerMask LayersCollidingWith(int layer) const { return collisions_[layer & 31]; }
  bool MayCollide(const Collider& a, const Collider& b) const;

  void Enter(Rigidbody& body);
  void Leave(Rigidbody& body);
  /// The nearest body at or above an object, or none.
  Rigidbody* BodyAbove(const SceneObject& object) const;

  /// They moved or changed. Follow() takes that over; every look into the world starts with it.
  void Changed(Collider& collider);
  void Changed(Rigidbody& body);
  void Follow();

  void Step(float seconds);
  /// Shows interpolated bodies where they are by now, or where they were at the last step.
  void ShowNow();
  void ShowLastStep();

  /// What stands still, or moves by itself, can be bumped into; triggers can only be found.
  enum class Role { Still, Moving, Trigger };
  void Add(btCollisionObject& object, Role role);
  void Remove(btCollisionObject& object);
  void Move(btCollisionObject& object, const btTransform& to);

  /// Visits all colliders whose upright box meets another one, or the way of a shape.
  using Visit = std::function<void(Collider&, const btCollisionShape&, const btTransform&)>;
  void EachNear(const Bounds& bounds, const Visit& visit);
  void EachAlong(const btConvexShape& shape, const btTransform& from, const Vector3& way,
                 const Visit& visit);

  /// Visits the colliders of one thing in the library's world: several if it is a body.
  static void EachOf(const btCollisionObject& object, const Visit& visit);

  /// The colliders of a body; the shape of a collider, or none while it is not in the world; and
  /// its place there.
  static const std::vector<Collider*>& PartsOf(const Rigidbody& body);
  static const btCollisionShape* ShapeOf(const Collider& collider);
  static Pose PlaceOf(const Collider& collider);

  /// The way that a body has gone since the last step. Being put somewhere is none.
  struct Way {
    Ref<Rigidbody> body;
    Vector3 from, to;

    /// Or whether somebody has put the body elsewhere since. What carries it may have moved on.
    bool LeadsTo(const Vector3& place) const { return Distance(to, place) < 1; }
  };
  void Went(const Way& way);
  std::vector<Way> TakeWays() { return std::exchange(ways_, {}); }

  btDiscreteDynamicsWorld& Library() { return library_; }

 private:
  /// Who is to be followed: now, or at the next beat of his slowed Pace.
  template <class T>
  struct Changes {
    std::vector<Ref<T>> due;
    std::vector<std::pair<Ref<T>, Ref<Pace>>> lagging;

    void Add(T& changed, bool mayLag);
    void CatchUp();
  };

  PhysicsWorld(btDiscreteDynamicsWorld& library, Piles& piles);
  void WakeAround(const btCollisionObject& object);

  btDiscreteDynamicsWorld& library_;
  Piles& piles_;
  std::array<LayerMask, 32> collisions_;
  Changes<Collider> changedColliders_;
  Changes<Rigidbody> changedBodies_;
  std::vector<Rigidbody*> bodies_;
  std::unordered_map<const SceneObject*, Rigidbody*> bodyOf_;
  std::vector<Way> ways_;
  double lastStep_ = 0;
};

/// Tells the listeners what touches, what still does, and what no longer. A step ends with it.
void ReportContacts();

}  // namespace engine

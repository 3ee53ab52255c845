#pragma once
#include <boost/describe/class.hpp>
#include <memory>
#include <optional>
#include <vector>

#include "engine/physics/Collider.h"
#include "engine/text/Enumeration.h"

class btCompoundShape;
class btRigidBody;
class btTransform;

namespace engine {

struct ShapeHit;

/// How AddForce() counts. A force or acceleration lasts for one physics step, an impulse or
/// velocity change is a single blow. Accelerations and velocity changes ask for no mass.
enum class ForceMode { Force, Acceleration, Impulse, VelocityChange };

/// Whether an object is shown on its way between the last two physics steps, so that it moves
/// smoothly at any frame rate, a step behind.
enum class BodyInterpolation { None, Interpolate };
BOOST_DESCRIBE_ENUM(BodyInterpolation, None, Interpolate)

/// Lets an object fall, be pushed and bump into others, with all colliders at and below it. Setting
/// its transform puts the body there. In metres, kilograms and seconds; turning speeds are radians
/// a second about an axis.
class Rigidbody : public Component, private PlaceWatcher {
 public:
  Rigidbody();
  ~Rigidbody() override;

  float mass = 1;
  float drag = 0;  // the share of its speed that it loses in a second, also above 1
  float angularDrag = 0.05f;
  bool useGravity = true;
  bool isKinematic = false;     // moves only when it is moved, and nothing stops it
  bool freezeRotation = false;  // no bump or force turns it
  BodyInterpolation interpolation = BodyInterpolation::None;

  /// For messages, such as that which a course's walls come loose by.
  void SetIsKinematic(bool kinematic) { isKinematic = kinematic; }

  /// Where it really is, whatever is shown. Setting puts it there at once.
  Vector3 Position() const;
  Quaternion Rotation() const;
  void SetPosition(const Vector3& position);
  void SetRotation(const Quaternion& rotation);
  /// Take it there in the next physics step. A kinematic body carries and pushes what it meets.
  void MovePosition(const Vector3& position);
  void MoveRotation(const Quaternion& rotation);

  Vector3 Velocity() const;
  Vector3 AngularVelocity() const;
  void SetVelocity(const Vector3& velocity);
  void SetAngularVelocity(const Vector3& velocity);

  /// At the centre of mass, or at a point in the world, where it turns the body too. Kinematic
  /// bodies don't mind.
  void AddForce(const Vector3& force, ForceMode mode = ForceMode::Force);
  void AddForceAt(const Vector3& force, const Vector3& point, ForceMode mode = ForceMode::Force);
  void AddTorque(const Vector3& torque, ForceMode mode = ForceMode::Force);

  /// In metres along the object's own axes. Follows from the colliders until somebody sets it.
  Vector3 CenterOfMass() const;
  void SetCenterOfMass(const Vector3& center);
  Vector3 WorldCenterOfMass() const;

  /// Bodies at rest sleep until something touches them.
  void Wake();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

  bool isFlat_ = false;  // see Rigidbody2D

 private:
  friend class Collider;
  friend class PhysicsWorld;
  friend class Piles;

  void WhenPlaceChanged() override;
  void Follow();
  void NoticeFields();
  void PartsChanged();
  void Drop(btCollisionShape& part);
  void Rebuild();
  void PutAt(const Pose& pose);
  btTransform InLibrary(const Pose& pose) const;
  void Show(const Pose& pose);
  Pose ReadTransform() const;
  void BeginStep(float seconds);
  void EndStep();
  void StopAtWalls();
  std::optional<ShapeHit> FindWall(const Vector3& from, const Vector3& way) const;
  float ReachTowards(const Vector3& direction) const;
  bool MayCollide(const Collider& other) const;
  void ShowBetweenSteps(float share);
  void Twist(const Vector3& momentum);
  void NoteAtItsPlace(Rigidbody& other);
  bool IsInPile() const { return atItsPlace_ >= 4; }

  std::unique_ptr<btCompoundShape> shape_;
  std::unique_ptr<btRigidBody> body_;
  std::vector<Collider*> colliders_;
  std::optional<Vector3> givenCenterOfMass_;
  Vector3 centerOfMass_;
  Vector3 middle_;  // of its parts
  float core_ = 0;  // radius of a ball around that which surely lies inside

  Ref<Pace> pace_;
  bool isWaiting_ = false;  // to be followed
  bool isStale_ = true;     // to be rebuilt
  bool wasKinematic_ = false;
  float lastMass_ = 0;

  // See Piles.
  int atItsPlace_ = 0;       // other bodies, as far as it touches them
  bool hasLeftOut_ = false;  // some of them

  Pose before_, now_;  // at the last two steps
  Pose given_, read_;  // what its transform was given, and what that made of it
  std::optional<Vector3> moveTo_;
  std::optional<Quaternion> turnTo_;
};

BOOST_DESCRIBE_STRUCT(Rigidbody, (),
                      (mass, drag, angularDrag, useGravity, isKinematic, freezeRotation,
                       interpolation, SetIsKinematic, MovePosition, MoveRotation))

}  // namespace engine

#pragma once
#include <boost/describe/class.hpp>

#include "engine/physics/Contacts.h"
#include "engine/scene/Component.h"

// Pieces of a course that throw and push. Each sits beside its collider, and may have an
// AudioSource there. For a pawn, a force is a change of its velocity in m/s.

namespace zevrin::games::course {

/// Throws upwards. As a solid it does so for the player of this client, with event and sound; as a
/// trigger for every body, without them.
class JumpPad : public engine::Component,
                public engine::ContactListener,
                public engine::TriggerListener {
 public:
  engine::Event<> onPlayerCollision;
  int force = 0;

 private:
  void WhenContactBegan(const engine::Contact& contact) override;
  void WhenTriggerEntered(engine::Collider& other) override;
  void Throw(engine::Rigidbody& body) const;
};
BOOST_DESCRIBE_STRUCT(JumpPad, (), (onPlayerCollision, force))

/// Throws pawns off. As a solid it does so for the copies of other players, with sound; as a
/// trigger for all players.
class Bouncer : public engine::Component,
                public engine::ContactListener,
                public engine::TriggerListener {
 public:
  float force = 100;

 protected:
  // The directions, of length 1 or zero.
  virtual engine::Vector3 OffSolid(const engine::Contact& contact) const = 0;
  virtual engine::Vector3 OutOfTrigger(const engine::Collider& other) const = 0;
  virtual void LogContact(const engine::Contact& contact, const engine::Vector3& push) const = 0;

 private:
  void WhenContactBegan(const engine::Contact& contact) final;
  void WhenTriggerEntered(engine::Collider& other) final;
};
BOOST_DESCRIBE_STRUCT(Bouncer, (), (force))

/// Away from its surface; as a trigger only sideways.
class Bounce : public Bouncer {
 protected:
  engine::Vector3 OffSolid(const engine::Contact& contact) const override;
  engine::Vector3 OutOfTrigger(const engine::Collider& other) const override;
  void LogContact(const engine::Contact& contact, const engine::Vector3& push) const override;
};
BOOST_DESCRIBE_STRUCT(Bounce, (Bouncer), ())

/// Along its own up axis.
class BounceDir : public Bouncer {
 protected:
  engine::Vector3 OffSolid(const engine::Contact& contact) const override;
  engine::Vector3 OutOfTrigger(const engine::Collider& other) const override;
  void LogContact(const engine::Contact& contact, const engine::Vector3& push) const override;
};
BOOST_DESCRIBE_STRUCT(BounceDir, (Bouncer), ())

/// A solid strip that drives the bodies of players on while they touch it. Pawns don't mind.
class Boost : public engine::Component, public engine::ContactListener {
 public:
  engine::Vector3 boostDirection;  // newtons
  bool isSoundPlayed = false;      // for this contact

 private:
  void WhenContactBegan(const engine::Contact& contact) override { EachStepInContact(contact); }
  void EachStepInContact(const engine::Contact& contact) override;
  void WhenContactEnded(const engine::Contact& contact) override;
};
BOOST_DESCRIBE_STRUCT(Boost, (), (boostDirection, isSoundPlayed))

/// Blows on every body and pawn in its trigger.
class Fan : public engine::Component, public engine::TriggerListener {
 public:
  engine::Vector3 windDirection;  // m/s²

 private:
  void WhenTriggerEntered(engine::Collider& other) override { EachStepInTrigger(other); }
  void EachStepInTrigger(engine::Collider& other) override;
};
BOOST_DESCRIBE_STRUCT(Fan, (), (windDirection))

}  // namespace zevrin::games::course

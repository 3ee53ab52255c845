#pragma once
#include <boost/describe/class.hpp>

#include "engine/physics/Contacts.h"
#include "engine/scene/Component.h"

namespace zevrin::games::course {

/// A plate beside a trigger that goes off under any player, once until it is reset. Switched off,
/// it is a plate like any other.
class Trap : public engine::Component, public engine::TriggerListener {
 public:
  engine::Event<bool> onStateChanged;  // whether it has gone off
  engine::Event<bool> onEnabled;       // not raised when only its object is deactivated
  engine::Event<> onTriggered;

  bool WasTriggered() const { return wasTriggered_; }
  void SetTriggered(bool triggered);
  void TriggerTrap();
  /// Also switches it on.
  virtual void ResetTrap();

 protected:
  void WhenEnabled() override { onEnabled.Raise(true); }
  void WhenDisabled() override;

 private:
  void WhenTriggerEntered(engine::Collider& other) final;

  bool wasTriggered_ = false;
};
BOOST_DESCRIBE_STRUCT(Trap, (), (onStateChanged, onEnabled, onTriggered, TriggerTrap, ResetTrap))

/// What happens when it goes off is up to those who listen.
class TrapPlatform : public Trap {
 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
};
BOOST_DESCRIBE_STRUCT(TrapPlatform, (Trap), ())

/// Sinks along its own up axis, then jumps back and is set again.
class SinkingPlatform : public Trap {
 public:
  float sinkingSpeed = 1;  // m/s
  float sinkingTime = 3;   // seconds

  /// It stays where it is until it goes off again.
  void ResetTrap() override;

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Vector3 startPos_;
  float sinkDistance_ = 0;
};
BOOST_DESCRIBE_STRUCT(SinkingPlatform, (Trap), (sinkingSpeed, sinkingTime))

/// One to two seconds after anything has come into its trigger, it sets the flag "HidePlatform" of
/// its object's animator for five seconds.
class FadePlatform : public engine::Component, public engine::TriggerListener {
 public:
  void HidePlatform();
  void ShowPlatform() { SetHidden(false); }

 private:
  void WhenTriggerEntered(engine::Collider& other) override;
  engine::Routine After(float seconds, void (FadePlatform::*step)());
  void SetHidden(bool hidden);
};
BOOST_DESCRIBE_STRUCT(FadePlatform, (), (HidePlatform, ShowPlatform))

}  // namespace zevrin::games::course

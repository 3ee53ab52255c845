/*
 * Connects components through member references instead of fixed types. The setters and the loader
 * write a value when called, the forwarder subscribes to an event and raises its own in turn, and
 * the tellers poll a member at a chosen point of the frame. Two class templates do the forwarding
 * and polling, and the small classes derived from them fix the types.
 */
#pragma once
#include <string>

#include "engine/core/Console.h"
#include "engine/scene/MemberReference.h"

// Components that read, write or listen to a member of another, which the scene names.

namespace zevrin::ui::utility {

/// Sets a member, or calls a method, with whatever it is given.
class ExposedMemberSetter : public engine::Component {
 public:
  engine::MemberReference member;

  void Set(const engine::Value& value);
};
BOOST_DESCRIBE_STRUCT(ExposedMemberSetter, (), (member, Set))

class StringFieldSetter : public engine::Component {
 public:
  engine::MemberReference memberToSet;

  void SetStringField(const std::string& value);
};
BOOST_DESCRIBE_STRUCT(StringFieldSetter, (), (memberToSet, SetStringField))

/// Copies one member into another as a text, when it is created and when it is asked.
class StringFieldLoader : public engine::Component {
 public:
  engine::MemberReference memberToSet;
  engine::MemberReference memberToGet;

  void LoadStringField();

 protected:
  // Copies once; later changes of the source reach the target only through another call of
  // LoadStringField.
  void WhenCreated() override { LoadStringField(); }
};
BOOST_DESCRIBE_STRUCT(StringFieldLoader, (), (memberToSet, memberToGet, LoadStringField))

/// Hands on another component's event while it is enabled.
template <class... Args>
class EventForwarder : public engine::Component {
 public:
  engine::MemberReference sourceEvent;
  engine::Event<Args...> actionEvent;

  // Public and described, so it can also be called directly, and then raises actionEvent even
  // without a source.
  void EventHandler(Args... args) { actionEvent.Raise(args...); }

 protected:
  void WhenEnabled() override {
    if (!sourceEvent.IsAssigned()) {
      return engine::LogWarning(engine::NameOf(typeid(*this)) + ": sourceEvent is not assigned",
                                this);
    }
    sourceEvent.GetEvent<Args...>().Add(this, &EventForwarder::EventHandler);
    // Noted only after subscribing, so if that throws, disabling has nothing to undo.
    heard_ = sourceEvent;
  }
  void WhenDisabled() override {
    // Taking the reference out leaves heard_ empty, so one subscription is never removed twice. It
    // is also empty if enabling stopped at the warning.
    const engine::MemberReference heard = std::exchange(heard_, {});
    if (heard.IsAssigned()) heard.GetEvent<Args...>().Remove(this, &EventForwarder::EventHandler);
  }

 private:
  // The event actually subscribed to, since sourceEvent may be reassigned meanwhile. If it changes
  // from one event to another while this is enabled, disabling still unsubscribes from the first,
  // and the second is heard from the next enabling on.
  engine::MemberReference heard_;

  // Stands inside the class because this is a template. The private list is empty, which keeps
  // heard_ out of the description.
  BOOST_DESCRIBE_CLASS(EventForwarder, (), (sourceEvent, actionEvent, EventHandler), (), ())
};

// Classes of their own rather than aliases, so each has its own name, which the warning about a
// missing source then shows.
class EngineEventListenerBehaviour : public EventForwarder<> {};
class EngineEventIntListenerBehaviour : public EventForwarder<int> {};
BOOST_DESCRIBE_STRUCT(EngineEventListenerBehaviour, (EventForwarder<>), ())
BOOST_DESCRIBE_STRUCT(EngineEventIntListenerBehaviour, (EventForwarder<int>), ())

enum class UpdateMode { EachFrame, EachPhysicsStep, EachFrameLate, Never };
BOOST_DESCRIBE_ENUM(UpdateMode, EachFrame, EachPhysicsStep, EachFrameLate, Never)

/// Tells the value of a member again and again, whether or not it has changed.
template <class T>
class MemberTeller : public engine::Component {
 public:
  engine::MemberReference member;
  UpdateMode updateMode = UpdateMode::EachFrame;
  engine::Event<T> onUpdate;

  // Passes over an unassigned member in silence, as a warning could come up in every frame.
  // Calling it directly works in any mode.
  void PerformUpdate() {
    if (member.IsAssigned()) onUpdate.Raise(member.Get().template As<T>());
  }

 protected:
  void EachFrame() override { UpdateIn(UpdateMode::EachFrame); }
  void EachPhysicsStep() override { UpdateIn(UpdateMode::EachPhysicsStep); }
  void EachFrameLate() override { UpdateIn(UpdateMode::EachFrameLate); }

 private:
  // All three callbacks arrive here, and only the one that matches the current updateMode goes on.
  // Never matches none of them, which leaves direct calls of PerformUpdate.
  void UpdateIn(UpdateMode mode) {
    if (mode == updateMode) PerformUpdate();
  }

  BOOST_DESCRIBE_CLASS(MemberTeller, (), (member, updateMode, onUpdate, PerformUpdate), (), ())
};

// The type given here is both what the member's value is read as and what onUpdate carries.
class UpdateBoolBehaviour : public MemberTeller<bool> {};
class UpdateFloatBehaviour : public MemberTeller<float> {};
class UpdateIntBehaviour : public MemberTeller<int> {};
class UpdateRotationBehaviour : public MemberTeller<engine::Quaternion> {};
class UpdateVectorBehaviour : public MemberTeller<engine::Vector3> {};
BOOST_DESCRIBE_STRUCT(UpdateBoolBehaviour, (MemberTeller<bool>), ())
BOOST_DESCRIBE_STRUCT(UpdateFloatBehaviour, (MemberTeller<float>), ())
BOOST_DESCRIBE_STRUCT(UpdateIntBehaviour, (MemberTeller<int>), ())
BOOST_DESCRIBE_STRUCT(UpdateRotationBehaviour, (MemberTeller<engine::Quaternion>), ())
BOOST_DESCRIBE_STRUCT(UpdateVectorBehaviour, (MemberTeller<engine::Vector3>), ())

}  // namespace zevrin::ui::utility

#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/scene/Event.h"
#include "engine/scene/Routine.h"

namespace engine {

class SceneObject;
class Transform;
class Type;

/// A piece of behaviour on a scene object. Override the callbacks that you need; the engine runs
/// each under a guard, so an exception ends that one call.
///
/// Order: WhenCreated once, when the object is first active, also for a switched-off component;
/// then WhenEnabled each time it comes to run (switched on, on an active object); WhenStarted once,
/// before its first step; then the steps; WhenDisabled; WhenDestroyed if it was ever created.
class Component : public Object {
 public:
  enum Step : unsigned { kPhysics, kFrame, kLate, kSteps };

  SceneObject& Owner() const { return *owner_; }
  Transform& GetTransform() const;

  /// Switched on. Setting it runs the callbacks before it returns.
  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool enabled);
  /// Its scene or copy has been put together, so that callbacks can run.
  bool HasBegun() const { return !building_; }
  /// Switched on, and its object active.
  bool IsActiveAndEnabled() const;

  /// Runs a routine, one of its own or somebody else's, as work of this component. On an inactive
  /// object nothing starts, and an error says so.
  RunningRoutine StartRoutine(Routine routine);
  void StopRoutines();

  /// Calls one of the component's methods after some seconds of game time. Switching off or
  /// deactivating doesn't stop it; destruction does.
  template <class T>
  void CallLater(void (T::*method)(), double seconds) {
    CallLater(method, seconds, [this, method] { (static_cast<T*>(this)->*method)(); });
  }
  /// Takes back the pending calls of one method, or all.
  void CancelCalls(Method method);
  void CancelCalls();

  /// "Lamp (Timer)".
  std::string Describe() const override;

 protected:
  Component() = default;
  ~Component() override;

  virtual void WhenCreated() {}
  virtual void WhenEnabled() {}
  virtual void WhenStarted() {}
  virtual void EachPhysicsStep();
  virtual void EachFrame();
  virtual void EachFrameLate();  // after all others had their EachFrame
  virtual void WhenDisabled() {}
  virtual void WhenDestroyed() {}
  virtual void WhenQuitting() {}
  virtual void WhenFocusChanged(bool /*focused*/) {}
  virtual void WhenChildrenChanged() {}

 private:
  friend class SceneObject;
  friend class Building;
  friend class ComponentSteps;
  friend class Scenes;
  friend void DestroyNow(Object* object);

  /// For Listed: comes before WhenEnabled and WhenDisabled, and nobody can hide it from the engine.
  virtual void List(bool /*runs*/) {}

  void CallLater(Method method, double seconds, std::function<void()> call);
  void Refresh();
  void Detach();
  void End();
  void Run(const char* name, void (Component::*callback)());

  SceneObject* owner_ = nullptr;
  Hold ownerMemory_;
  const Type* type_ = nullptr;
  bool enabled_ = true;
  bool building_ = false;  // its scene or copy is still being put together
  bool created_ = false;
  bool running_ = false;
  bool started_ = false;
  bool ending_ = false;
  static constexpr std::uint32_t kNowhere = ~0u;
  std::array<std::uint32_t, kSteps> places_{kNowhere, kNowhere, kNowhere};  // see ComponentSteps
  unsigned idleSteps_ = 0;  // a bit for each step that it doesn't override
  std::vector<RunningRoutine> routines_;
};

}  // namespace engine

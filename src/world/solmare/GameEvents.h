/*
 * Lets scene objects signal each other through shared assets: whoever holds one calls Invoke, and
 * the call goes to the listeners registered on the engine event inside. Events with values own
 * that event, while the plain one uses what it inherits. Unregistering takes the same object and
 * method as registering.
 */
#pragma once
#include "engine/scene/Asset.h"
#include "engine/scene/Event.h"
#include "engine/scene/SharedVariable.h"

namespace zevrin::world::solmare {

/// An event that objects share as an asset.
template <class... Args>
class GameEventOf : public engine::Asset {
 public:
  void Invoke(Args... values) { event_.Raise(values...); }
  bool IsForAll() const override { return true; }

  template <class T, class M>
  void RegisterListener(T* listener, M method) {
    event_.Add(listener, method);
  }
  template <class T, class M>
  void UnregisterListener(T* listener, M method) {
    event_.Remove(listener, method);
  }

 private:
  engine::Event<Args...> event_;
};

/// A SharedEventListener hears it, too.
class GameEvent : public engine::SharedEvent {
 public:
  // Gives the inherited Raise the name that the events with values use.
  void Invoke() { Raise(); }

  template <class T, class M>
  void RegisterListener(T* listener, M method) {
    OnRaised.Add(listener, method);
  }
  template <class T, class M>
  void UnregisterListener(T* listener, M method) {
    OnRaised.Remove(listener, method);
  }
};
class GameEventBool : public GameEventOf<bool> {};
class GameEventFloat : public GameEventOf<float> {};

}  // namespace zevrin::world::solmare

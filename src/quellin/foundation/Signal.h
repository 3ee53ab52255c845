#pragma once
#include <algorithm>
#include <atomic>
#include <concepts>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/Object.h"
#include "engine/core/Ref.h"
#include "engine/loop/MainThread.h"

namespace quellin {

/// Tells listeners that something happened. A listener is an object with one of its methods, which
/// may leave out the arguments, or a function; it is removed by naming the same again. Listeners
/// are called in the order of adding, one added twice twice; one removal takes one of them away.
/// Raising walks the list as it was at the start, but passes over those that have been removed
/// meanwhile: they may be gone. Scene objects that are gone drop out by themselves, all others must
/// remove themselves before they go.
///
/// Can be used from every thread. A listener may add, remove, raise again and destroy the signal.
/// What it throws leaves Raise().
template <class... Args>
class Signal {
 public:
  Signal() = default;
  Signal(const Signal&) = delete;
  Signal& operator=(const Signal&) = delete;
  ~Signal() { RemoveAll(); }

  template <class T, class Class, class F>
  void Add(T* object, F Class::*method) {
    Insert(std::make_shared<Method<Class, F>>(object, method));
  }
  template <class T, class Class, class F>
  void Remove(T* object, F Class::*method) {
    Erase(Method<Class, F>(object, method));
  }

  template <std::invocable<Args...> F>
  void Add(F function) {
    Insert(std::make_shared<Function<F>>(std::move(function)));
  }
  template <std::equality_comparable F>
  void Remove(F function) {
    Erase(Function<F>(std::move(function)));
  }

  void RemoveAll() {
    Change([](List& list) {
      for (const auto& listener : list) listener->removed = true;
      list.clear();
    });
  }

  bool HasListeners() const {
    const auto listeners = Snapshot();
    return listeners && std::ranges::any_of(*listeners, [](auto& one) { return one->IsPresent(); });
  }

  void Raise(Args... args) const {
    const auto listeners = Snapshot();  // nothing of this signal is touched below
    if (!listeners) return;
    for (const auto& listener : *listeners) {
      if (listener->IsPresent()) listener->Call(args...);
    }
  }

 private:
  struct Listener {
    virtual ~Listener() = default;
    virtual bool Is(const Listener& other) const = 0;
    virtual bool IsPresent() const { return !removed; }
    virtual void Call(Args... args) = 0;
    std::atomic<bool> removed = false;
  };
  using List = std::vector<std::shared_ptr<Listener>>;

  template <class Class, class F>
  struct Method : Listener {
    template <class T>
    Method(T* object, F Class::*method) : object(object), method(method) {
      if constexpr (std::derived_from<T, engine::Object>) sceneObject = object;
    }
    bool Is(const Listener& other) const override {
      const auto* same = dynamic_cast<const Method*>(&other);
      return same && same->object == object && same->method == method;
    }
    bool IsPresent() const override {
      return Listener::IsPresent() && (!sceneObject.Id() || sceneObject);
    }
    void Call(Args... args) override {
      const engine::Hold hold(sceneObject.Get());
      std::optional<engine::Acting> as;  // for whom it works
      if (sceneObject && engine::MainThread::IsCurrent()) as.emplace(sceneObject->ActsFor());
      if constexpr (std::is_invocable_v<F Class::*, Class*, Args...>) {
        std::invoke(method, object, args...);
      } else {
        std::invoke(method, object);
      }
    }
    Class* object;
    F Class::*method;
    engine::Ref<engine::Object> sceneObject;  // the same, if it is one
  };

  template <class F>
  struct Function : Listener {
    explicit Function(F function) : function(std::move(function)) {}
    bool Is(const Listener& other) const override {
      if constexpr (std::equality_comparable<F>) {
        const auto* same = dynamic_cast<const Function*>(&other);
        return same && same->function == function;
      }
      return false;
    }
    void Call(Args... args) override { std::invoke(function, args...); }
    F function;
  };

  std::shared_ptr<const List> Snapshot() const {
    const std::lock_guard lock(mutex_);
    return listeners_;
  }

  void Insert(std::shared_ptr<Listener> listener) {
    Change([&](List& list) {
      std::erase_if(list, [](auto& one) { return !one->IsPresent(); });
      list.push_back(std::move(listener));
    });
  }

  void Erase(const Listener& listener) {
    Change([&](List& list) {
      const auto found = std::ranges::find_if(
          list, [&](auto& one) { return one->IsPresent() && one->Is(listener); });
      if (found == list.end()) return;
      (*found)->removed = true;
      list.erase(found);
    });
  }

  /// Makes a new list of the present one: raises go on walking that.
  template <class Edit>
  void Change(Edit edit) {
    std::shared_ptr<const List>
        before;  // goes after the lock: so may listeners, which may call back
    const std::lock_guard lock(mutex_);
    before = listeners_;
    auto list = before ? std::make_shared<List>(*before) : std::make_shared<List>();
    edit(*list);
    listeners_ = list->empty() ? nullptr : std::move(list);
  }

  mutable std::mutex mutex_;
  std::shared_ptr<const List> listeners_;
};

}  // namespace quellin

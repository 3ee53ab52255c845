#pragma once
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/scene/Value.h"

namespace engine {

/// A method of a class, comparable.
class Method {
 public:
  Method() = default;
  template <class M>
    requires std::is_member_function_pointer_v<M> Method(M method) {
      static_assert(sizeof method <= sizeof bytes_);
      std::memcpy(bytes_.data(), &method, sizeof method);
    }
  /// M is what it was made from.
  template <class M>
  M As() const {
    M method;
    std::memcpy(&method, bytes_.data(), sizeof method);
    return method;
  }
  friend bool operator==(const Method&, const Method&) = default;

 private:
  std::array<std::byte, 2 * sizeof(void*)> bytes_{};
};

/// A listener that a scene file wires: an operation of an object, called by name with the event's
/// arguments or with a constant. An operation may take fewer arguments than it is given.
struct WiredListener {
  Ref<Object> target;
  std::string call;
  Value constant;                // none: the event's own arguments
  Actor writer = Acting::Now();  // for whom it calls, whoever raises the event

  /// Throws std::runtime_error when wires lead in a ring, std::invalid_argument when a stranger
  /// can't have what the event says.
  void Run(const std::vector<Value>& arguments) const;
};

/// The listeners of an event, whatever its arguments are.
class AnyEvent {
 public:
  /// Takes away all that were added by code.
  void RemoveAll();

  std::vector<WiredListener>& Wired() { return wired_; }
  const std::vector<WiredListener>& Wired() const { return wired_; }
  /// How many will be called, wired ones included.
  std::size_t Count() const;
  bool HasListeners() const { return Count() > 0; }

 protected:
  struct Entry {
    Ref<Object> listener;
    void* target;  // the listener as the class that it was added as
    Method method;
    void (*call)(const Entry&, void* const* arguments);
  };

  AnyEvent();
  /// A copy has the wired listeners only.
  AnyEvent(const AnyEvent& other);
  AnyEvent& operator=(const AnyEvent& other);
  ~AnyEvent();

  void AddEntry(const Entry& entry);
  void RemoveEntry(ObjectId listener, Method method);
  void RaiseWired(std::initializer_list<Value> arguments) const;
  void RaiseAdded(void* const* arguments);

 private:
  std::vector<Entry>& Edit();

  std::vector<WiredListener> wired_;
  std::shared_ptr<std::vector<Entry>> added_;
};

/// Something that components can listen to. A listener is an object and one of its methods; the
/// method may leave out the arguments. Wired listeners come first, then those added by code, in
/// order of adding; raising walks them as they stood at its start. An exception leaves the raise.
template <class... Args>
class Event : public AnyEvent {
 public:
  Event() = default;

  /// Twice added is called twice.
  template <class T, class M>
  void Add(T* listener, M method) {
    AddEntry({listener, listener, method, Caller<T, M>(std::index_sequence_for<Args...>())});
  }

  /// Takes one away. Nothing happens when it isn't there.
  template <class T, class M>
  void Remove(T* listener, M method) {
    RemoveEntry(listener->Id(), method);
  }

  void Raise(Args... args) {
    if (!Wired().empty()) RaiseWired({Value(args)...});
    void* const arguments[] = {const_cast<std::remove_cvref_t<Args>*>(&args)..., nullptr};
    RaiseAdded(arguments);
  }

 private:
  template <class T, class M, std::size_t... I>
  static constexpr auto Caller(std::index_sequence<I...>) {
    return [](const Entry& entry, [[maybe_unused]] void* const* arguments) {
      T* listener = static_cast<T*>(entry.target);
      if constexpr (std::is_invocable_v<M, T*, Args...>) {
        // Each listener gets a copy of its own of what is passed by value.
        (listener->*entry.method.As<M>())(
            static_cast<Args>(*static_cast<std::remove_reference_t<Args>*>(arguments[I]))...);
      } else {
        (listener->*entry.method.As<M>())();
      }
    };
  }
};

}  // namespace engine

#pragma once
#include <stdexcept>
#include <type_traits>

#include "engine/core/Object.h"

namespace engine {

/// Somebody used a reference to none.
class MissingObject : public std::runtime_error {
 public:
  MissingObject() : std::runtime_error("A missing object was used") {}
};

/// Refers to an object without keeping it: once that has gone, the reference reads as none. T may
/// be a class that is only declared so far, or an interface that objects implement.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}

  /// Also takes none. An interface finds the object that implements it.
  template <class U>
    requires(std::is_convertible_v<U*, T*>)
  Ref(U* object) {
    if (!object) return;
    const Object* identity;
    if constexpr (std::is_convertible_v<U*, const Object*>) {
      identity = object;
    } else {
      identity = dynamic_cast<const Object*>(object);
    }
    if (!identity || !identity->IsAlive()) return;
    object_ = object;
    id_ = identity->Id();
  }

  template <class U>
    requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
  Ref(const Ref<U>& other) : object_(other.Get()), id_(other.Id()) {}

  /// The object, or none.
  T* Get() const { return detail::liveGenerations[id_.slot] == id_.generation ? object_ : nullptr; }

  T* operator->() const { return &**this; }
  T& operator*() const {
    if (T* object = Get()) [[likely]]
      return *object;
    throw MissingObject();
  }

  explicit operator bool() const { return Get() != nullptr; }

  /// Who was meant, also after it has gone.
  ObjectId Id() const { return id_; }

  /// Two references are equal when both read as none or both mean the same object.
  template <class U>
  friend bool operator==(const Ref& a, const Ref<U>& b) {
    const bool present = static_cast<bool>(a);
    return present == static_cast<bool>(b) && (!present || a.Id() == b.Id());
  }
  friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }
  friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

 private:
  T* object_ = nullptr;
  ObjectId id_;
};

template <class T>
Ref(T*) -> Ref<T>;

}  // namespace engine

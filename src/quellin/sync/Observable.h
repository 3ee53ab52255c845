#pragma once
#include <utility>

#include "quellin/foundation/Signal.h"

namespace quellin::sync {

/// A value that tells whenever it is set, also to what it was.
template <class T>
class Observable {
 public:
  explicit Observable(T value) : value_(std::move(value)) {}

  Signal<const T&, const T&> OnValueUpdated;  // the old one, the new one

  const T& Value() const { return value_; }
  void UpdateValue(T newValue) {
    const T old = std::exchange(value_, newValue);
    OnValueUpdated.Raise(old, newValue);
  }

 private:
  T value_;
};

}  // namespace quellin::sync

#pragma once
#include <functional>

#include "engine/core/Acting.h"

namespace engine {

/// What a downloaded space does to things of the whole program lasts until the person leaves it.
class Visit {
 public:
  /// To be called before such a thing changes. If it is for a space, it is put back in the end; for
  /// each thing the first call of a visit counts.
  static void Changes(const void* what, std::function<void()> putBack);
  /// The same of a plain value.
  template <class T>
  static void Changes(T& value) {
    if (Acting::Now() == Actor::Program) return;
    Changes(&value, [&value, before = value] { value = before; });
  }

  static void End();
};

}  // namespace engine

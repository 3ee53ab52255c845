#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace engine {

/// Base of a component whose enabled ones are to be found: `class Light : public Listed<Light>`.
template <class T, class Base = Component>
class Listed : public Base {
 public:
  /// The enabled ones, in the order in which they became so.
  static const std::vector<T*>& All() { return Enabled(); }

 private:
  void List(bool runs) final {
    if (runs) {
      Enabled().push_back(static_cast<T*>(this));
    } else {
      std::erase(Enabled(), static_cast<T*>(this));
    }
  }

  static std::vector<T*>& Enabled() {
    static auto* list = new std::vector<T*>;
    return *list;
  }
};

}  // namespace engine

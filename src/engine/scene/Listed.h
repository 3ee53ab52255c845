#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace engine {

/// Base of a component whose enabled ones are to be found: `class Light : public Listed<Light>`.
/// Who overrides the callbacks calls these too.
template <class T, class Base = Component>
class Listed : public Base {
 public:
  /// The enabled ones, in the order in which they became so.
  static const std::vector<T*>& All() { return List(); }

 protected:
  void WhenEnabled() override { List().push_back(static_cast<T*>(this)); }
  void WhenDisabled() override { std::erase(List(), static_cast<T*>(this)); }

 private:
  static std::vector<T*>& List() {
    static auto* list = new std::vector<T*>;
    return *list;
  }
};

}  // namespace engine

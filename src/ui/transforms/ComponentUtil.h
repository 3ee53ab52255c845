#pragma once
#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {
struct MemberOfType;
}

namespace zevrin::ui::transforms {

/// Copies components from one object to another, by what the registry knows of their classes. There
/// a member counts as not public when its name begins with an underscore.
class ComponentUtil {
 public:
  /// Onto the destination's component of exactly that class, which is added if it is missing.
  /// References keep pointing where the original's do.
  template <class T>
  static T& CopyComponent(const T& original, engine::SceneObject& destination,
                          bool withNonPublicFields) {
    return dynamic_cast<T&>(CopyOnto(original, destination, withNonPublicFields));
  }

  /// What a copy takes, in order. Never what is not public in a base class.
  static std::vector<const engine::MemberOfType*> GetAllFields(const engine::Component& original,
                                                               bool withNonPublicFields);

 private:
  static engine::Component& CopyOnto(const engine::Component& original,
                                     engine::SceneObject& destination, bool withNonPublicFields);
};

}  // namespace zevrin::ui::transforms

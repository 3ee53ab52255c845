#pragma once
#include <algorithm>
#include <string_view>

#include "engine/scene/Types.h"

namespace quellin::sync {

/// Finds a method of a class by name, also one of the classes that it derives from. Those that are
/// not public aren't known by name.
struct ReflectionUtils {
  /// The first of that name; none if there is none.
  static const engine::Operation* TryGetMethod(const engine::Type& targetType,
                                               std::string_view methodName) {
    const auto& methods = targetType.Operations();
    const auto found = std::ranges::find(methods, methodName, &engine::Operation::name);
    return found == methods.end() ? nullptr : &*found;
  }
  static bool MethodExists(const engine::Type& targetType, std::string_view methodName) {
    return TryGetMethod(targetType, methodName) != nullptr;
  }
};

}  // namespace quellin::sync

#pragma once
#include <optional>

#include "engine/json/Json.h"
#include "engine/math/Color.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"

namespace quellin {

/// Engine values as one JSON text with commas, which is how the cloud's storage keeps them: a
/// vector is "1.5,-2,0.25". Numbers have at most seven digits.
template <class T>
struct EngineValueConverter {
  static engine::Json WriteJson(const T& value);

  /// None for null. Throws std::runtime_error for anything else that is no such text; numbers that
  /// are too many do not matter.
  static std::optional<T> ReadJson(const engine::Json& json);
};

using EngineVector2Converter = EngineValueConverter<engine::Vector2>;
using EngineVector3Converter = EngineValueConverter<engine::Vector3>;
using EngineQuaternionConverter = EngineValueConverter<engine::Quaternion>;
using EngineColorConverter = EngineValueConverter<engine::Color>;
using EngineColor32Converter = EngineValueConverter<engine::Color32>;

}  // namespace quellin

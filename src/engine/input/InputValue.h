#pragma once
#include <array>
#include <cmath>
#include <type_traits>

#include "engine/math/Quaternion.h"
#include "engine/math/Scalar.h"

namespace engine {

/// What kind of value a control or an action gives.
enum class InputKind { Button, Axis, Integer, Vector2, Vector3, Quaternion };

/// Such a value. Read as fewer numbers it gives the first ones.
class InputValue {
 public:
  /// A button counts as pressed from here on, and as released again below the other.
  static constexpr float kPressed = 0.5f, kReleased = 0.375f;

  InputValue() = default;
  InputValue(float value) : parts_{value} {}
  InputValue(int value) : parts_{static_cast<float>(value)} {}
  InputValue(bool value) : parts_{value ? 1.0f : 0.0f} {}
  InputValue(Vector2 v) : parts_{v.x, v.y} {}
  InputValue(const Vector3& v) : parts_{v.x, v.y, v.z} {}
  InputValue(const Quaternion& q) : parts_{q.x, q.y, q.z, q.w} {}

  template <class T>
  T As() const {
    if constexpr (std::is_same_v<T, bool>) return parts_[0] >= kPressed;
    if constexpr (std::is_integral_v<T>) return ToInteger<T>(Round(parts_[0]));
    if constexpr (std::is_same_v<T, float>) return parts_[0];
    if constexpr (std::is_same_v<T, Vector2>) return {parts_[0], parts_[1]};
    if constexpr (std::is_same_v<T, Vector3>) return {parts_[0], parts_[1], parts_[2]};
    if constexpr (std::is_same_v<T, Quaternion>) {
      return {parts_[0], parts_[1], parts_[2], parts_[3]};
    }
  }

  /// How strongly the control is moved; 0 at rest.
  float Strength() const {
    return std::hypot(std::hypot(parts_[0], parts_[1]), std::hypot(parts_[2], parts_[3]));
  }

  friend bool operator==(const InputValue&, const InputValue&) = default;

 private:
  std::array<float, 4> parts_{};
};

}  // namespace engine

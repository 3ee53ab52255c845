#pragma once
#include <cmath>
#include <stdexcept>

#include "quellin/interpolation/ValueKinds.h"

namespace quellin::interpolation {

/// Goes through the samples in a smooth curve, a Catmull-Rom spline. Serves floating point numbers
/// and vectors; all other kinds step, rotations too.
class SplineInterpolator {
 public:
  static constexpr int NumberOfSamplesToStayBehind = 2;

  /// How the distance of two samples counts. Centripetal curves have no loops and cusps.
  enum class CurveType { Uniform, Centripetal, Chordal };

  CurveType curveType = CurveType::Centripetal;
  float tension = 0;  // at 1 the value halts at every sample

  template <ValueKind T>
  T Interpolate(const T& value0, const T& value1, const T& value2, const T& value3, float t) const {
    if constexpr (OneOf<T, float, double, engine::Vector2, engine::Vector3>) {
      return OnCurve(value0, value1, value2, value3, t);
    } else {
      return value2;
    }
  }

 private:
  template <class T>
  using NumberOf = std::conditional_t<std::same_as<T, double>, double, float>;

  template <class T>
  T OnCurve(T p0, const T& p1, const T& p2, T p3, NumberOf<T> t) const {
    if (AreSame(p1, p2)) return p2;
    if (AreSame(p0, p1)) p0 = p1 + (p1 - p2);
    if (AreSame(p3, p2)) p3 = p2 + (p2 - p1);

    const auto k01 = Spacing(p0, p1), k12 = Spacing(p1, p2), k23 = Spacing(p2, p3);
    const NumberOf<T> looseness = 1 - NumberOf<T>{tension};
    const T m1 = looseness * ((p2 - p1) + k12 * ((p1 - p0) / k01 - (p2 - p0) / (k01 + k12)));
    const T m2 = looseness * ((p2 - p1) + k12 * ((p3 - p2) / k23 - (p3 - p1) / (k12 + k23)));

    const T back = p1 - p2;
    const T a = 2 * back + m1 + m2;
    const T b = -3 * back - 2 * m1 - m2;
    const T result = ((m1 * t) + ((a * t * t * t) + (b * t * t))) + p1;
    return result == result ? result : p2;  // NaN is not equal to itself
  }

  template <class T>
  static bool AreSame(const T& a, const T& b) {
    if constexpr (std::floating_point<T>) {
      return a == b;
    } else {
      return engine::Same(a, b);
    }
  }

  template <class T>
  NumberOf<T> Spacing(const T& a, const T& b) const {
    if constexpr (std::floating_point<T>) {
      return std::pow(std::abs(a - b), T{Alpha()});
    } else {
      return std::pow(engine::Distance(a, b), Alpha());
    }
  }

  float Alpha() const {
    switch (curveType) {
      case CurveType::Uniform:
        return 0;
      case CurveType::Centripetal:
        return 0.5f;
      case CurveType::Chordal:
        return 1;
    }
    throw std::out_of_range("There is no such type of curve");
  }
};

}  // namespace quellin::interpolation

#pragma once
#include "quellin/interpolation/ValueKinds.h"

namespace quellin::interpolation {

/// Shows the value between received samples: value1 and value2 lie around the moment, `t` is the
/// way from one to the other, value0 and value3 are their neighbours. Above 1 the moment lies
/// beyond the newest sample. This one steps to the newer value; see LinearInterpolator and
/// SplineInterpolator.
class Interpolator {
 public:
  /// How many samples playback keeps between itself and the newest one.
  static constexpr int NumberOfSamplesToStayBehind = 0;

  template <ValueKind T>
  T Interpolate(const T& /*value0*/, const T& /*value1*/, const T& value2, const T& /*value3*/,
                float /*t*/) const {
    return value2;
  }
};

}  // namespace quellin::interpolation

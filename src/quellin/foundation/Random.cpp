#include "quellin/foundation/Random.h"

#include <cmath>
#include <numbers>

namespace quellin {

double SystemRandom::NextDouble() {
  return static_cast<double>(random_() >> 11) * 0x1p-53;
}

double SystemRandom::NextNormalDistribution(double mean, double deviation) {
  const double first = 1 - NextDouble();
  const double second = 1 - NextDouble();
  return mean +
         deviation * std::sqrt(-2 * std::log(first)) * std::sin(2 * std::numbers::pi * second);
}

}  // namespace quellin

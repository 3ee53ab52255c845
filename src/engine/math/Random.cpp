/*
 * Draws all values from one generator, so each draw moves the sequence on, and a seeded run
 * repeats only if the calls come in the same order.
 */
#include "engine/math/Random.h"

#include <random>

namespace engine {
namespace {

std::mt19937& Shared() {
  static std::mt19937 numbers{std::random_device{}()};
  return numbers;
}

}  // namespace

void Random::Seed(std::uint32_t seed) {
  Shared().seed(seed);
}

float Random::Value() {
  // Divides by the generator's largest number, so that 1 can come up.
  return static_cast<float>(Shared()() / 4294967295.0);
}

float Random::Range(float min, float max) {
  return std::lerp(min, max, Value());
}

int Random::Range(int min, int max) {
  if (max <= min) return min;
  // Scales a 32-bit draw to the count and keeps the upper half: with 6 values, a draw of 2^31
  // gives 3. The difference is taken in 64 bits because it may not fit an int.
  const auto count = static_cast<std::uint64_t>(std::int64_t{max} - min);
  return static_cast<int>(min + static_cast<std::int64_t>(Shared()() * count >> 32));
}

Vector3 Random::InsideUnitSphere() {
  for (;;) {
    const float x = Range(-1.f, 1.f), y = Range(-1.f, 1.f), z = Range(-1.f, 1.f);
    const Vector3 point{x, y, z};
    // Dropping the cube's corners keeps the points evenly spread.
    if (SquaredLength(point) <= 1) return point;
  }
}

Quaternion Random::Rotation() {
  for (;;) {
    const float x = Range(-1.f, 1.f), y = Range(-1.f, 1.f), z = Range(-1.f, 1.f),
                w = Range(-1.f, 1.f);
    const Quaternion q{x, y, z, w};
    const float squared = Dot(q, q);
    // The ball makes all rotations equally likely; its centre is left out because normalising
    // needs some length.
    if (squared <= 1 && squared > 0.01f) return Normalized(q);
  }
}

}  // namespace engine

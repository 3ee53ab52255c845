/*
 * Checks what the interpolators return for four samples and a position t, which is 0 at the second
 * sample, 1 at the third and larger beyond it. Covers rounding, the ends of number ranges, kinds
 * that can only step, and the shape of the spline.
 */
#include <gmock/gmock.h>

#include <limits>

#include "quellin/foundation/DiffingExtensions.h"
#include "quellin/interpolation/Interpolator.h"
#include "quellin/interpolation/LinearInterpolator.h"
#include "quellin/interpolation/SplineInterpolator.h"

namespace quellin::interpolation {
namespace {

using engine::Color, engine::Quaternion, engine::Vector2, engine::Vector3;

template <class T>
T Linear(T value1, T value2, float t) {
  return LinearInterpolator().Interpolate(value1, value1, value2, value2, t);
}

TEST(LinearInterpolator, RoundsWholeNumbersToEvenAndStaysInTheirRange) {
  // Halves go to the even neighbour: 2.5 becomes 2, and 3.5 in the next line becomes 4.
  EXPECT_EQ(Linear(0, 5, 0.5f), 2);
  EXPECT_EQ(Linear(0, 7, 0.5f), 4);
  // 200 + 1.5 * 50 = 275 stops at 255; below, -100 - 2 * 20 = -140 stops at -128.
  EXPECT_EQ(Linear<std::uint8_t>(200, 250, 1.5f), 255);
  EXPECT_EQ(Linear<std::int8_t>(-100, -120, 2), -128);
  EXPECT_EQ(Linear<std::uint32_t>(4'000'000'000, 0, 0.25f), 3'000'000'000);

  constexpr std::int64_t kBig = 9'007'199'254'740'993;  // no double has this value
  // Holds only if the base stays a whole number; as a double it would already be off by one.
  EXPECT_EQ(Linear(kBig, kBig + 4, 0.5f), kBig + 2);
  EXPECT_EQ(Linear<std::int64_t>(1, 2, 0.5f), 2);
  EXPECT_EQ(Linear<std::int64_t>(-1, -2, 0.5f), -2);
  constexpr auto kMin = std::numeric_limits<std::int64_t>::min();
  constexpr auto kMax = std::numeric_limits<std::int64_t>::max();
  EXPECT_EQ(Linear(kMin, kMax, 0), kMin);
  // The way from kMin to kMax is 2^64 - 1, more than a signed 64-bit number can hold.
  EXPECT_EQ(Linear(kMin, kMax, 1e30f), kMax);
  // 5 - 6 * 5 = -25, which an unsigned type cannot show, so it stops at 0.
  EXPECT_EQ(Linear<std::uint64_t>(5, 0, 6), 0u);
}

TEST(LinearInterpolator, GoesOnBeyondTheNewerSampleAndStaysFinite) {
  EXPECT_EQ(Linear(Vector2{0, 5}, Vector2{2, 5}, 1.5f), (Vector2{3, 5}));
  EXPECT_EQ(Linear(Color::black, Color::red, 0.5f), (Color{0.5f, 0, 0, 1}));
  EXPECT_EQ(Linear(0.1f, 0.1f, 0.3f), 0.1f);
  // 1e38 + 2 * 2e38 = 5e38 is beyond the largest float, about 3.4e38.
  EXPECT_EQ(Linear(1e38f, 3e38f, 2), std::numeric_limits<float>::max());

  const auto turned = Linear(Quaternion::identity, Quaternion::Euler(0, 40, 0), 1.5f);
  EXPECT_TRUE(Same(turned, Quaternion::Euler(0, 60, 0)));
}

TEST(Interpolators, StepWhereThereIsNothingInBetween) {
  // A step shows the newer value from t = 0 on, not from the middle.
  EXPECT_EQ(Linear(false, true, 0), true);
  EXPECT_EQ(Linear(u'a', u'c', 0.5f), u'c');
  EXPECT_EQ(Linear(Entity{1}, Entity{9}, 0.5f), Entity{9});
  const Text text = std::make_shared<std::string>("new");
  EXPECT_EQ(Linear(Text(), text, 0.5f), text);
  EXPECT_EQ(SplineInterpolator().Interpolate(0, 1, 2, 3, 0.5f), 2);
  EXPECT_EQ(Interpolator().Interpolate(0.f, 1.f, 2.f, 3.f, 0), 2);
}

TEST(SplineInterpolator, GoesThroughTheSamplesWithoutACorner) {
  using enum SplineInterpolator::CurveType;
  for (const auto type : {Uniform, Centripetal, Chordal}) {
    const SplineInterpolator spline{type};
    const Vector3 a{0, 0, 0}, b{1, 2, 0}, c{3, 1, 0}, d{4, 4, 1}, e{4, 5, 0};
    EXPECT_FALSE(DiffersFrom(spline.Interpolate(a, b, c, d, 0), b));
    EXPECT_FALSE(DiffersFrom(spline.Interpolate(a, b, c, d, 1), c));
    EXPECT_EQ(spline.Interpolate(a, b, b, d, 0.5f), b);
    // Where a sample is missing the curve ends as if it went straight on.
    EXPECT_FALSE(DiffersFrom(spline.Interpolate(b, b, c, c, 0.5f), (b + c) / 2));
    // Only with uniform spacing does t run equally fast in neighbouring spans, so only there can
    // the speeds on both sides of c be compared.
    if (type != Uniform) continue;
    const Vector3 arriving = c - spline.Interpolate(a, b, c, d, 0.999f);
    const Vector3 leaving = spline.Interpolate(b, c, d, e, 0.001f) - c;
    EXPECT_FALSE(DiffersFrom(arriving * 1000, leaving * 1000, 0.02f));
  }
  EXPECT_DOUBLE_EQ((SplineInterpolator{Uniform}.Interpolate(0., 1., 2., 3., 0.5f)), 1.5);
  // Tension 1 takes away both slopes, which leaves 1 + 3 * 0.25^2 - 2 * 0.25^3 = 1.15625.
  EXPECT_FLOAT_EQ((SplineInterpolator{Uniform, 1}.Interpolate(0.f, 1.f, 2.f, 3.f, 0.25f)),
                  1.15625f);
  // One past the last enumerator, so no case of the switch in Alpha matches and it throws.
  const SplineInterpolator unknown{static_cast<SplineInterpolator::CurveType>(3)};
  EXPECT_THROW(unknown.Interpolate(0.f, 1.f, 2.f, 3.f, 0.5f), std::out_of_range);
}

}  // namespace
}  // namespace quellin::interpolation

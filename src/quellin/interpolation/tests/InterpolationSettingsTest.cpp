/*
 * Checks how settings are shared, named and loaded: the common instance without interpolation, the
 * answer that is fixed by the name, and the values read from an asset. Loading comes after
 * registering the types and adding the asset folder.
 */
#include "quellin/interpolation/InterpolationSettings.h"

#include <gmock/gmock.h>

#include "quellin/interpolation/InterpolationTypes.h"

namespace quellin::interpolation {
namespace {

TEST(InterpolationSettings, NoneIsSharedUntilItIsReleased) {
  InterpolationSettings& none = InterpolationSettings::Empty();
  EXPECT_EQ(&none, &InterpolationSettings::Empty());
  EXPECT_TRUE(none.IsInterpolationNone());
  // Copied before the release, after which none must not be used. The test compares ids because a
  // new object could get the old address.
  const auto id = none.Id();
  engine::Assets::Release(&none);
  EXPECT_NE(InterpolationSettings::Empty().Id(), id);
}

TEST(InterpolationSettings, TheNameDecidesOnceWhetherThereIsInterpolation) {
  InterpolationSettings& settings = InterpolationSettings::CreateDefault();
  settings.name = "None";
  // The answer given here is kept, so the rename below does not change it.
  EXPECT_TRUE(settings.IsInterpolationNone());
  settings.name = "Something";
  EXPECT_TRUE(settings.IsInterpolationNone());
  InterpolationSettings& other = InterpolationSettings::CreateDefault();
  other.name = "none";
  // The name is compared with its case: "none" is not "None".
  EXPECT_FALSE(other.IsInterpolationNone());
}

TEST(InterpolationSettings, AreReadFromAFile) {
  RegisterInterpolationTypes();
  engine::Assets::AddFolder(TEST_ASSETS);
  const auto* settings = engine::Assets::Load<InterpolationSettings>("Gliding");
  ASSERT_TRUE(settings);
  const auto* spline = std::get_if<SplineInterpolator>(&settings->interpolator);
  ASSERT_TRUE(spline);
  EXPECT_EQ(spline->curveType, SplineInterpolator::CurveType::Chordal);
  EXPECT_EQ(spline->tension, 0.5f);
  EXPECT_EQ(settings->name, "Gliding");
  EXPECT_EQ(settings->smoothing.smoothTime, 0.2f);
  EXPECT_EQ(settings->maxDistance, 3);
  EXPECT_EQ(settings->maxOvershootAllowed, 5);
}

}  // namespace
}  // namespace quellin::interpolation

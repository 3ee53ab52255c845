/*
 * Makes settings assets by code and tells by name alone whether one means no interpolation.
 */
#include "quellin/interpolation/InterpolationSettings.h"

namespace quellin::interpolation {

InterpolationSettings& InterpolationSettings::Empty() {
  static engine::Ref<InterpolationSettings> empty;
  // Made while the reference is empty, as at the first call; later calls share that asset.
  if (!empty) empty = &CreateEmpty();
  return *empty;
}

InterpolationSettings& InterpolationSettings::CreateEmpty() {
  auto& settings = engine::Assets::Make<InterpolationSettings>(EmptyInterpolationName);
  settings.interpolator = Interpolator();
  settings.smoothing = SmoothingSettings::Empty;
  settings.latencySettings = LatencySettings::Empty;
  settings.maxOvershootAllowed = 0;
  return settings;
}

InterpolationSettings& InterpolationSettings::CreateDefault() {
  return engine::Assets::Make<InterpolationSettings>(DefaultInterpolationName);
}

bool InterpolationSettings::IsInterpolationNone() const {
  // The answer is kept, so a new name given after the first call changes nothing.
  if (!isInterpolationNone_) isInterpolationNone_ = name == EmptyInterpolationName;
  return *isInterpolationNone_;
}

}  // namespace quellin::interpolation

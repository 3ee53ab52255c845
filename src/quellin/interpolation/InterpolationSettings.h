#pragma once
#include <optional>
#include <variant>

#include "engine/scene/Asset.h"
#include "quellin/interpolation/Interpolator.h"
#include "quellin/interpolation/LinearInterpolator.h"
#include "quellin/interpolation/SplineInterpolator.h"

namespace quellin::interpolation {

using AnyInterpolator = std::variant<LinearInterpolator, SplineInterpolator, Interpolator>;

/// How far playback stays behind for the sake of the network.
struct LatencySettings {
  static const LatencySettings Default, Empty;

  float networkLatencyFactor = 1;  // times the measured latency
  float additionalLatency = 0;     // seconds
};
inline constexpr LatencySettings LatencySettings::Default{};
inline constexpr LatencySettings LatencySettings::Empty{0, 0};

/// How the shown value follows the interpolated one.
struct SmoothingSettings {
  static const SmoothingSettings Default, Empty;

  float smoothTime = 0.05f;  // seconds; 0: it is always the same
  float maxSpeed = 0;        // units, or degrees, a second; 0: no limit
};
inline constexpr SmoothingSettings SmoothingSettings::Default{};
inline constexpr SmoothingSettings SmoothingSettings::Empty{0, 0};

/// How replicated values move between the samples that arrive. An asset that any number of bindings
/// share. The one named "None" means no interpolation: values jump to what arrives.
class InterpolationSettings : public engine::Asset {
 public:
  static constexpr const char* EmptyInterpolationName = "None";
  static constexpr const char* DefaultInterpolationName = "Interpolation";
  static constexpr double SimulationFramesPerSecond = 60;
  static constexpr float DefaultSampleRate = 20;  // a second, for bindings without their own
  static constexpr float DefaultMaxOvershootAllowed = 5;

  AnyInterpolator interpolator;
  SmoothingSettings smoothing;
  LatencySettings latencySettings;
  /// A value that has come this far since the last sample jumps there. In the value's own unit,
  /// degrees for rotations; 0: it never jumps.
  float maxDistance = 0;
  /// How many sample intervals the value goes on beyond the newest sample before it halts.
  float maxOvershootAllowed = DefaultMaxOvershootAllowed;

  /// The shared settings named "None".
  static InterpolationSettings& Empty();
  /// New settings, made by code.
  static InterpolationSettings& CreateEmpty();
  static InterpolationSettings& CreateDefault();

  /// Asks the name at the first call only.
  bool IsInterpolationNone() const;

 private:
  mutable std::optional<bool> isInterpolationNone_;
};

}  // namespace quellin::interpolation

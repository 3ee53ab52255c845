/*
 * Lets interpolation settings be read from files. The enum and the two plain structs are described
 * by their member names, while the choice of interpolator has a JSON form of its own, picked by
 * the "type" text. The registration at the end lists the fields of the asset that hold these.
 */
#include "quellin/interpolation/InterpolationTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "quellin/interpolation/InterpolationSettings.h"

namespace quellin::interpolation {

using CurveType = SplineInterpolator::CurveType;
BOOST_DESCRIBE_ENUM(CurveType, Uniform, Centripetal, Chordal)
BOOST_DESCRIBE_STRUCT(SmoothingSettings, (), (smoothTime, maxSpeed))
BOOST_DESCRIBE_STRUCT(LatencySettings, (), (networkLatencyFactor, additionalLatency))

}  // namespace quellin::interpolation

/// {"type": "SplineInterpolator", "tension": 0.5}
template <>
struct engine::JsonForm<quellin::interpolation::AnyInterpolator> {
  static bool Read(JsonReader& reader, const Json& json,
                   quellin::interpolation::AnyInterpolator& value) {
    using namespace quellin::interpolation;
    const std::string type = json["type"].Text();
    if (type == "Interpolator") {
      value = Interpolator();
    } else if (type == "LinearInterpolator") {
      value = LinearInterpolator();
    } else if (type == "SplineInterpolator") {
      // The spline is put in place first and its fields are read straight into it.
      auto& spline = value.emplace<SplineInterpolator>();
      FromJson(json["curveType"], spline.curveType, reader);
      FromJson(json["tension"], spline.tension, reader);
    } else {
      // An unknown type is reported before the value is touched, which keeps the interpolator it
      // had.
      return reader.Problem("expected an interpolator");
    }
    return true;
  }
};

namespace quellin::interpolation {

void RegisterInterpolationTypes() {
  const engine::ForSpaces all;
  // The name is a field too: IsInterpolationNone goes by it, so settings named "None" in a file
  // turn interpolation off.
  engine::Types::Add<InterpolationSettings>()
      .Field<&InterpolationSettings::name>("name")
      .Field<&InterpolationSettings::interpolator>("interpolator")
      .Field<&InterpolationSettings::smoothing>("smoothing")
      .Field<&InterpolationSettings::latencySettings>("latencySettings")
      .Field<&InterpolationSettings::maxDistance>("maxDistance")
      .Field<&InterpolationSettings::maxOvershootAllowed>("maxOvershootAllowed");
}

}  // namespace quellin::interpolation

#pragma once
#include <boost/describe/class.hpp>

#include "engine/math/Color.h"
#include "engine/media/Material.h"
#include "engine/scene/Listed.h"
#include "engine/text/Enumeration.h"

namespace engine {

/// Where the light from all sides has its colours from: sky and ground, or one for all directions.
enum class AmbientMode { Skybox, Flat };
BOOST_DESCRIBE_ENUM(AmbientMode, Skybox, Flat)

/// What is around everything: sky, mist and the light that comes from all sides.
class Atmosphere : public Listed<Atmosphere> {
 public:
  Color sky{0.30f, 0.52f, 0.80f, 1};
  Color fog{0.80f, 0.87f, 0.92f, 1};     // what far things fade into, and the horizon
  Color ground{0.46f, 0.44f, 0.40f, 1};  // what is thrown back from below
  float ambient = 1;                     // how bright the light from all sides is
  AmbientMode ambientMode = AmbientMode::Skybox;
  Color flatAmbient{0.5f, 0.5f, 0.5f, 1};
  float fogDistance = 250;  // metres, from where on little is seen; 0: no fog
  /// In place of the sky's colour a panorama "_Tex", and "_Tex2" as far as "_Blend" goes, 0 to 1.
  /// "_Exposure" darkens either kind of sky.
  Ref<Material> skyMaterial;

  /// The one that was enabled last. Where there is none, the weather is fair.
  static Atmosphere& Current() { return All().empty() ? Fair() : *All().back(); }
  /// Whatever somebody has made of it.
  static void MakeFair() { Fair() = Atmosphere(); }

 private:
  static Atmosphere& Fair() {
    static auto* fair = new Atmosphere;
    return *fair;
  }
};
BOOST_DESCRIBE_STRUCT(Atmosphere, (),
                      (sky, fog, ground, ambient, ambientMode, flatAmbient, fogDistance,
                       skyMaterial))

}  // namespace engine

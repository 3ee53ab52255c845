#pragma once
#include <boost/describe/class.hpp>
#include <map>
#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/media/Texture.h"

namespace engine {

/// How a surface looks: a way of drawing, and the values it works with, by name. Those that it
/// doesn't know do no harm.
class Material : public Asset {
 public:
  std::string shader = "Lit";
  std::map<std::string, Color> colors;   // "_Color", "_EmissionColor"
  std::map<std::string, float> numbers;  // whole ones too
  std::map<std::string, Vector4> vectors;
  std::map<std::string, Ref<Texture>> textures;  // "_MainTex"
  Vector2 textureOffset;                         // of "_MainTex", in shares of it
  std::vector<std::string> keywords;             // what is switched on: "_EMISSION"
};
BOOST_DESCRIBE_STRUCT(Material, (),
                      (shader, colors, numbers, vectors, textures, textureOffset, keywords))

}  // namespace engine

#pragma once
#include <algorithm>
#include <boost/describe/class.hpp>
#include <map>
#include <string>
#include <string_view>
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

  /// None, or the other value, where there is nothing of that name.
  Texture* FindTexture(const std::string& name) const {
    const auto found = textures.find(name);
    return found == textures.end() ? nullptr : found->second.Get();
  }
  Color ColorOr(const std::string& name, const Color& other) const {
    const auto found = colors.find(name);
    return found == colors.end() ? other : found->second;
  }
  float NumberOr(const std::string& name, float other) const {
    const auto found = numbers.find(name);
    return found == numbers.end() ? other : found->second;
  }
  bool Has(std::string_view keyword) const { return std::ranges::count(keywords, keyword) > 0; }
};
BOOST_DESCRIBE_STRUCT(Material, (),
                      (shader, colors, numbers, vectors, textures, textureOffset, keywords))

}  // namespace engine

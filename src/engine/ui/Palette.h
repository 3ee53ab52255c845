#pragma once
#include <boost/describe/class.hpp>
#include <map>

#include "engine/math/Color.h"
#include "engine/scene/Asset.h"

namespace engine {

/// Colours by name: {"type": "Palette", "colors": {"accent": "#3d6bff"}}. Wherever a file wants a
/// colour, it may say "@KEY#accent".
class Palette : public Asset {
 public:
  std::map<std::string, Color> colors;

  static std::optional<Color> Find(std::string_view reference);
};
BOOST_DESCRIBE_STRUCT(Palette, (), (colors))

}  // namespace engine

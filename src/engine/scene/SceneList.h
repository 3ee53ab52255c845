#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/scene/Asset.h"

namespace engine {

/// The program's own scenes by number: the asset "SceneList". Numbers are told to others, so a new
/// scene comes last.
class SceneList : public Asset {
 public:
  std::vector<std::string> scenes;

  /// Throws std::out_of_range for a number that isn't given.
  static const std::string& NameOf(int number);
  /// -1 for a name that isn't listed.
  static int NumberOf(const std::string& name);
};
BOOST_DESCRIBE_STRUCT(SceneList, (), (scenes))

}  // namespace engine

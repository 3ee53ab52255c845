#pragma once
#include <string>
#include <string_view>

namespace engine {

class Component;

/// The preference under which a component keeps something for the next start, by a name that its
/// scene has chosen. A stranger's lie under the place of his space, and are short and few: each
/// later start reads them.
class SceneKey {
 public:
  SceneKey(const Component& keeper, std::string_view name);

  const std::string& Text() const { return key_; }
  /// False for the names that the program reserves.
  bool IsFree() const { return isFree_; }
  /// Whether so much may be kept there now. If not, a warning says so.
  bool HasRoom(std::size_t octets = 0) const;

 private:
  const Component& keeper_;
  std::string start_;  // of the stranger's keys
  std::string key_;
  bool isFree_;
};

}  // namespace engine

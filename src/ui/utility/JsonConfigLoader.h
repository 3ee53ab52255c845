#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Types.h"

namespace zevrin::ui::utility {

struct ConfigEntryEvent {
  std::string key;
  engine::Event<std::string> onValueRetrieved;
};
BOOST_DESCRIBE_STRUCT(ConfigEntryEvent, (), (key, onValueRetrieved))

/// Tells a scene, each time it is enabled, what "config.json" among the program's assets says: one
/// JSON object, whose members are taken as texts. The first of them reads the file for the run.
class JsonConfigLoader : public engine::Component {
 public:
  std::vector<ConfigEntryEvent> configEntryEvents;

  /// Reads the file anew. One that is missing or unreadable says nothing, and the log tells why.
  static void LoadConfig();
  /// None, with a warning, for a key that the file lacks.
  std::optional<std::string> GetConfigValue(const std::string& key) const;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;

 private:
  inline static std::optional<std::map<std::string, std::string>> configDictionary;
};
BOOST_DESCRIBE_STRUCT(JsonConfigLoader, (), (configEntryEvents))

}  // namespace zevrin::ui::utility

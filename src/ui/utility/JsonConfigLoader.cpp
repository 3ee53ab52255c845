/*
 * Reads settings from a JSON file into one dictionary that all loaders share, and raises an event
 * for each requested key it holds. Creation fills the dictionary if nothing has yet, and enabling
 * then looks up the keys.
 */
#include "ui/utility/JsonConfigLoader.h"

#include "engine/core/Guard.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"

namespace zevrin::ui::utility {

using engine::LogInfo, engine::LogWarning;

void JsonConfigLoader::LoadConfig() {
  // The old values go first, even if reading then fails. The dictionary exists from here on, so
  // loaders created later don't try the file again.
  auto& values = configDictionary.emplace();
  const std::string path = engine::Folders::Assets() + "/config.json";
  if (!std::filesystem::exists(path)) {
    return LogWarning("[JsonConfigLoader] Config file not found at path: " + path);
  }
  engine::Guarded("[JsonConfigLoader] Reading " + path, nullptr, [&] {
    const std::string text = engine::ReadFile(path);
    LogInfo("[JsonConfigLoader] Loaded config: " + text);
    // Parsing finishes before any member is stored, so malformed text leaves the dictionary empty.
    const engine::Json file = engine::ParseJson(text);
    if (!file.IsObject()) throw std::runtime_error("expected an object");
    for (const auto& [key, value] : file.Members()) values[key] = value.Text();
    LogInfo("[JsonConfigLoader] Config loaded with " + engine::ToText(values.size()) + " entries.");
  });
}

std::optional<std::string> JsonConfigLoader::GetConfigValue(const std::string& key) const {
  if (configDictionary && configDictionary->contains(key)) return configDictionary->at(key);
  LogWarning("[JsonConfigLoader] Key '" + key + "' not found in config.", this);
  return std::nullopt;
}

void JsonConfigLoader::WhenCreated() {
  if (!configDictionary) LoadConfig();
}

void JsonConfigLoader::WhenEnabled() {
  for (auto& [key, onValueRetrieved] : configEntryEvents) {
    // This tests whether there is a value, not what it says: an empty text is still raised.
    if (const auto value = GetConfigValue(key)) onValueRetrieved.Raise(*value);
  }
}

}  // namespace zevrin::ui::utility

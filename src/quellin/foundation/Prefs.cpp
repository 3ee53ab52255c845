/*
 * Stores preferences by key, either in a masked JSON file or among the engine's own. FilePrefs
 * reads its file when constructed and answers the getters from a map in memory; setters and
 * deletions alter that map and note the key as changed. Save() reads the file again, lays the
 * noted keys over it and writes the result, so no change reaches the disk earlier. EnginePrefs
 * passes its calls straight on and keeps no state. Prefs() makes the file store on first use
 * unless SetPrefs() has put in another.
 */
#include "quellin/foundation/Prefs.h"

#include <array>
#include <stdexcept>

#include "engine/json/JsonForm.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/ProcessLock.h"
#include "quellin/foundation/Text.h"

namespace quellin {
namespace {

std::unique_ptr<IPrefsImplementation>& ThePrefs() {
  // Never deleted, so the store stays usable while static objects are destroyed at exit.
  static auto* implementation = new std::unique_ptr<IPrefsImplementation>;
  return *implementation;
}

/// Masks octets, and takes the mask off again. Files depend on these values.
std::string Masked(std::string octets) {
  static constexpr auto kTable = [] {
    std::array<char, 256> table{};
    std::uint32_t state = 0x5117;
    for (auto& octet : table) {
      state = state * 1664525 + 1013904223;
      octet = static_cast<char>(state >> 24);
    }
    return table;
  }();
  // XOR with the same octet undoes itself, so this one loop both masks and unmasks. The table
  // repeats: octet 256 meets kTable[0] again.
  for (std::size_t i = 0; i < octets.size(); ++i) octets[i] ^= kTable[i % kTable.size()];
  return octets;
}

template <class Kind>
engine::Json JsonOf(const Kind* value) {
  return value ? engine::Json(*value) : engine::Json();
}

}  // namespace

IPrefsImplementation& Prefs() {
  if (!ThePrefs()) {
    const std::filesystem::path folder = engine::Folders::Persistent();
    ThePrefs() = std::make_unique<FilePrefs>(folder / "prefs.bin");
  }
  return *ThePrefs();
}

// Destroys the store in use, so references that Prefs() gave out earlier dangle, and a FilePrefs
// loses what it has not saved. After null, the next Prefs() builds the file store anew.
void SetPrefs(std::unique_ptr<IPrefsImplementation> implementation) {
  ThePrefs() = std::move(implementation);
}

// Load() needs the path, so prefsFilePath_ must stay declared before prefsByKey_. A damaged file
// starts the store empty.
FilePrefs::FilePrefs(std::filesystem::path prefsFilePath)
    : prefsFilePath_(std::move(prefsFilePath)), prefsByKey_(Load().value_or(Values())) {}

/// None when the file is damaged.
std::optional<FilePrefs::Values> FilePrefs::Load() const {
  Values values;
  // A missing file counts as readable and empty, since Save() removes the file when no values are
  // left.
  if (!std::filesystem::is_regular_file(prefsFilePath_)) return values;
  engine::Json json;
  try {
    json = engine::ParseJson(Masked(engine::ReadFile(prefsFilePath_)));
  } catch (const engine::JsonError&) {
    return {};
  }
  for (const auto& [key, entry] : json.Members()) {
    // Save() writes all three members and leaves two of them null, so the one that holds something
    // tells the kind.
    if (const auto* text = entry["String"].As<std::string>()) {
      values[key] = *text;
    } else if (!entry["Int"].IsNull()) {
      values[key] = engine::FromJson<int>(entry["Int"]);
    } else {
      values[key] = engine::FromJson<float>(entry["Float"]);
    }
  }
  return values;
}

/// Answers whether that can be read. Otherwise the values that were read earlier stay.
bool FilePrefs::TakeWhatOthersSaved() {
  auto values = Load();
  if (!values) return false;
  // Only keys changed here win over the file. With A=1 and B=2 loaded and A set to 5, a file that
  // now holds A=3, B=7 and C=4 gives A=5, B=7 and C=4. A changed key that is no longer in the map
  // was deleted here, so it goes from the result too.
  for (const auto& key : changedKeys_) {
    if (const auto own = prefsByKey_.find(key); own != prefsByKey_.end()) {
      (*values)[key] = own->second;
    } else {
      values->erase(key);
    }
  }
  prefsByKey_ = std::move(*values);
  return true;
}

void FilePrefs::Save() {
  // Held from the reading to the writing, so that no other process saves in between and loses its
  // changes.
  const engine::ProcessLock lock(prefsFilePath_.string(), 5);
  const bool isReadable = TakeWhatOthersSaved();
  if (prefsByKey_.empty()) {
    std::filesystem::remove(prefsFilePath_);
    changedKeys_.clear();
    return;
  }
  engine::Json json;
  for (const auto& [key, value] : prefsByKey_) {
    engine::Json entry;
    entry.Set("Int", JsonOf(std::get_if<int>(&value)));
    entry.Set("Float", JsonOf(std::get_if<float>(&value)));
    entry.Set("String", JsonOf(std::get_if<std::string>(&value)));
    json.Set(key, std::move(entry));
  }
  const auto content = Masked(engine::WriteJson(json));
  std::error_code isMissing;
  const auto size = std::filesystem::file_size(prefsFilePath_, isMissing);
  try {
    // A damaged file is not copied, which keeps an earlier backup from being overwritten with it.
    if (!isMissing && isReadable) {
      engine::WriteFile(prefsFilePath_.string() + ".bak", engine::ReadFile(prefsFilePath_));
    }
    engine::WriteFile(prefsFilePath_, content);
    // Cleared only after the write succeeded; after a failure the keys stay noted for the next
    // Save().
    changedKeys_.clear();
  } catch (...) {
    std::throw_with_nested(
        std::runtime_error(TextOf("Failed to save prefs. Current file size: ", isMissing ? 0 : size,
                                  " bytes, stream size: ", content.size(), " bytes.")));
  }
}

template <class Kind>
const Kind* FilePrefs::Find(std::string_view key) const {
  const auto found = prefsByKey_.find(key);
  // get_if gives null for another kind, so a stored int 3 asked for as float yields the caller's
  // default.
  return found == prefsByKey_.end() ? nullptr : std::get_if<Kind>(&found->second);
}

void FilePrefs::Set(std::string_view key, Value value) {
  changedKeys_.emplace(key);
  prefsByKey_.insert_or_assign(std::string(key), std::move(value));
}

bool FilePrefs::HasKey(std::string_view key) const {
  return prefsByKey_.contains(key);
}
int FilePrefs::GetInt(std::string_view key, int defaultValue) const {
  const auto* value = Find<int>(key);
  return value ? *value : defaultValue;
}
float FilePrefs::GetFloat(std::string_view key, float defaultValue) const {
  const auto* value = Find<float>(key);
  return value ? *value : defaultValue;
}
std::string FilePrefs::GetString(std::string_view key, std::string_view defaultValue) const {
  const auto* value = Find<std::string>(key);
  return value ? *value : std::string(defaultValue);
}
void FilePrefs::SetInt(std::string_view key, int value) {
  Set(key, value);
}
void FilePrefs::SetFloat(std::string_view key, float value) {
  Set(key, value);
}
void FilePrefs::SetString(std::string_view key, std::string_view value) {
  Set(key, std::string(value));
}
void FilePrefs::DeleteKey(std::string_view key) {
  const auto found = prefsByKey_.find(key);
  if (found == prefsByKey_.end()) return;
  changedKeys_.emplace(key);
  prefsByKey_.erase(found);
}
void FilePrefs::DeleteAll() {
  // Must run before the map is cleared. Keys that another process has added since the last load
  // are not noted, so they survive the next Save().
  for (const auto& [key, value] : prefsByKey_) changedKeys_.insert(key);
  prefsByKey_.clear();
}

bool EnginePrefs::HasKey(std::string_view key) const {
  return engine::Preferences::Has(key);
}
int EnginePrefs::GetInt(std::string_view key, int defaultValue) const {
  return engine::Preferences::Int(key, defaultValue);
}
float EnginePrefs::GetFloat(std::string_view key, float defaultValue) const {
  return engine::Preferences::Float(key, defaultValue);
}
std::string EnginePrefs::GetString(std::string_view key, std::string_view defaultValue) const {
  return engine::Preferences::Text(key, defaultValue);
}
void EnginePrefs::SetInt(std::string_view key, int value) {
  engine::Preferences::Set(key, value);
}
void EnginePrefs::SetFloat(std::string_view key, float value) {
  engine::Preferences::Set(key, value);
}
void EnginePrefs::SetString(std::string_view key, std::string_view value) {
  engine::Preferences::Set(key, value);
}
void EnginePrefs::DeleteKey(std::string_view key) {
  engine::Preferences::Delete(key);
}
void EnginePrefs::DeleteAll() {
  engine::Preferences::DeleteAll();
}
void EnginePrefs::Save() {
  engine::Preferences::Save();
}

}  // namespace quellin

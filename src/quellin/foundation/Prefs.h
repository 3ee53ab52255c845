#pragma once
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <variant>

namespace quellin {

/// Keeps numbers, flags and texts by key from one start to the next. A key holds one value; asking
/// for one of another kind gives the default. Main thread only.
class IPrefsImplementation {
 public:
  virtual ~IPrefsImplementation() = default;

  virtual bool HasKey(std::string_view key) const = 0;
  virtual int GetInt(std::string_view key, int defaultValue = 0) const = 0;
  virtual float GetFloat(std::string_view key, float defaultValue = 0) const = 0;
  virtual std::string GetString(std::string_view key, std::string_view defaultValue = "") const = 0;
  bool GetBool(std::string_view key, bool defaultValue) const {
    return GetInt(key, defaultValue) != 0;
  }

  virtual void SetInt(std::string_view key, int value) = 0;
  virtual void SetFloat(std::string_view key, float value) = 0;
  virtual void SetString(std::string_view key, std::string_view value) = 0;
  void SetBool(std::string_view key, bool value) { SetInt(key, value); }

  virtual void DeleteKey(std::string_view key) = 0;
  virtual void DeleteAll() = 0;

  /// Nothing is sure to last before this. Throws when it cannot be written.
  virtual void Save() = 0;
};

/// The preferences of the replication layer: a file of their own in the user's folder.
IPrefsImplementation& Prefs();
/// Puts another store in its place.
void SetPrefs(std::unique_ptr<IPrefsImplementation> implementation);

/// Preferences in a file that only its owner can read. Its content is masked against a passing
/// look; the content before the last save stays beside it, as ".bak". Several processes may share
/// the file: saving lays this one's own changes over what the others have saved.
class FilePrefs : public IPrefsImplementation {
 public:
  explicit FilePrefs(std::filesystem::path prefsFilePath);

  bool HasKey(std::string_view key) const override;
  int GetInt(std::string_view key, int defaultValue = 0) const override;
  float GetFloat(std::string_view key, float defaultValue = 0) const override;
  std::string GetString(std::string_view key, std::string_view defaultValue = "") const override;
  void SetInt(std::string_view key, int value) override;
  void SetFloat(std::string_view key, float value) override;
  void SetString(std::string_view key, std::string_view value) override;
  void DeleteKey(std::string_view key) override;
  void DeleteAll() override;
  void Save() override;

 private:
  using Value = std::variant<int, float, std::string>;
  using Values = std::map<std::string, Value, std::less<>>;

  std::optional<Values> Load() const;
  bool TakeWhatOthersSaved();
  template <class Kind>
  const Kind* Find(std::string_view key) const;
  void Set(std::string_view key, Value value);

  const std::filesystem::path prefsFilePath_;
  Values prefsByKey_;
  std::set<std::string, std::less<>> changedKeys_;  // since the last save
};

/// Preferences among those of the engine, which all processes of the user share.
class EnginePrefs : public IPrefsImplementation {
 public:
  bool HasKey(std::string_view key) const override;
  int GetInt(std::string_view key, int defaultValue = 0) const override;
  float GetFloat(std::string_view key, float defaultValue = 0) const override;
  std::string GetString(std::string_view key, std::string_view defaultValue = "") const override;
  void SetInt(std::string_view key, int value) override;
  void SetFloat(std::string_view key, float value) override;
  void SetString(std::string_view key, std::string_view value) override;
  void DeleteKey(std::string_view key) override;
  void DeleteAll() override;
  void Save() override;
};

/// Keeps nothing, for a program that may not write anywhere.
class DummyPrefs : public IPrefsImplementation {
 public:
  bool HasKey(std::string_view) const override { return false; }
  int GetInt(std::string_view, int defaultValue = 0) const override { return defaultValue; }
  float GetFloat(std::string_view, float defaultValue = 0) const override { return defaultValue; }
  std::string GetString(std::string_view, std::string_view defaultValue = "") const override {
    return std::string(defaultValue);
  }
  void SetInt(std::string_view, int) override {}
  void SetFloat(std::string_view, float) override {}
  void SetString(std::string_view, std::string_view) override {}
  void DeleteKey(std::string_view) override {}
  void DeleteAll() override {}
  void Save() override {}
};

}  // namespace quellin

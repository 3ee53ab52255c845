/*
 * Keeps two KeyFiles in the persistent folder, one for preferences and one for credentials, and
 * decides when each is written. Changed preferences wait for SaveSoon(), which gathers them into
 * one write in the background. Changed credentials are written at once by SaveCredentials(), and
 * the SaveSoon() after it tries again what is still pending. A credential may still lie among the
 * preferences: Credentials looks in its own file first, and Set() removes the other copy.
 */
#include "engine/platform/Preferences.h"

#include <memory>
#include <set>

#include "engine/core/Guard.h"
#include "engine/json/JsonForm.h"
#include "engine/loop/Task.h"
#include "engine/platform/Folders.h"
#include "engine/platform/KeyFile.h"

namespace engine {
namespace {

struct PreferencesState {
  // Must stay first: members are initialised in order, and both files build their paths from it.
  std::string folder;
  KeyFile preferences{folder + "/preferences.json"};
  KeyFile credentials{folder + "/credentials.json"};
};

// Builds the state anew once the persistent folder is another one. That destroys the old KeyFiles,
// so call this each time instead of keeping the reference.
PreferencesState& ThePreferences() {
  static auto* state = new std::unique_ptr<PreferencesState>;
  std::string folder = Folders::Persistent();
  if (!*state || (*state)->folder != folder)
    *state = std::make_unique<PreferencesState>(PreferencesState{folder});
  return **state;
}

std::set<std::string, std::less<>>& Reserved() {
  static auto* keys = new std::set<std::string, std::less<>>;
  return *keys;
}

template <class T>
T Read(std::string_view key, T fallback) {
  const Json value = ThePreferences().preferences.Get(key);
  // A float also accepts a whole number, so 3 reads as 3.0; an int refuses 2.5 and gives the
  // fallback.
  const bool isWhole = value.As<std::int64_t>(), isFraction = value.As<double>();
  const bool isWanted = std::is_same_v<T, std::string> ? value.As<std::string>() != nullptr
                        : std::is_same_v<T, int>       ? isWhole
                                                       : isWhole || isFraction;
  if (isWanted) FromJson(value, fallback);
  return fallback;
}

/// Whoever signs in or out and is cut off the next moment has done so all the same.
void SaveCredentials() {
  Guarded("Saving the credentials", nullptr, [] { ThePreferences().credentials.Save(); });
}

/// No frame waits for that: disks can be slow, and other processes hold the file.
void SaveSoon() {
  static bool isDue = false;
  // While a save is due, further calls add nothing: ten changes within the second make one save.
  if (std::exchange(isDue, true)) return;
  RealDelay(1).WhenDone([] {
    // Reset first, or the SaveSoon() below would return without doing anything.
    isDue = false;
    const bool begins = ThePreferences().preferences.BeginSaving();
    // The credentials stand first in the condition, so their saving begins even when that of the
    // preferences was refused. If either was still busy, both get another try a second later.
    if (!ThePreferences().credentials.BeginSaving() || !begins) SaveSoon();
  });
}

template <class T>
void Write(std::string_view key, T value) {
  ThePreferences().preferences.Set(key, value);
  SaveSoon();
}

}  // namespace

int Preferences::Int(std::string_view key, int fallback) {
  return Read(key, fallback);
}
float Preferences::Float(std::string_view key, float fallback) {
  return Read(key, fallback);
}
std::string Preferences::Text(std::string_view key, std::string_view fallback) {
  return Read(key, std::string(fallback));
}
// True also for a value of another kind, for which Int() or Text() would give the fallback.
bool Preferences::Has(std::string_view key) {
  return !ThePreferences().preferences.Get(key).IsNull();
}

int Preferences::Count(std::string_view start) {
  return ThePreferences().preferences.Count(start);
}

void Preferences::Set(std::string_view key, int value) {
  Write(key, value);
}
void Preferences::Set(std::string_view key, float value) {
  Write(key, value);
}
void Preferences::Set(std::string_view key, std::string_view value) {
  Write(key, value);
}

void Preferences::Delete(std::string_view key) {
  ThePreferences().preferences.Set(key, nullptr);
  ThePreferences().credentials.Set(key, nullptr);
  SaveCredentials();
  SaveSoon();
}

void Preferences::DeleteAll() {
  ThePreferences().preferences.DeleteAll();
  ThePreferences().credentials.DeleteAll();
  SaveCredentials();
  SaveSoon();
}

void Preferences::Reserve(std::string_view key) {
  Reserved().emplace(key);
}
bool Preferences::IsReserved(std::string_view key) {
  // Reserved() is empty at each start, so the file has to answer for credentials of earlier runs
  // that the program hasn't asked for yet.
  return Reserved().contains(key) || !ThePreferences().credentials.Get(key).IsNull();
}

void Preferences::Save() {
  ThePreferences().preferences.Save();
  ThePreferences().credentials.Save();
}

std::string Credentials::Get(std::string_view key) {
  Preferences::Reserve(key);
  const Json value = ThePreferences().credentials.Get(key);
  return value.IsNull() ? Preferences::Text(key) : value.Text();
}

bool Credentials::Has(std::string_view key) {
  Preferences::Reserve(key);
  return !ThePreferences().credentials.Get(key).IsNull() || Preferences::Has(key);
}

void Credentials::Set(std::string_view key, std::string_view value) {
  Preferences::Reserve(key);
  ThePreferences().credentials.Set(key, value);
  SaveCredentials();
  ThePreferences().preferences.Set(key, nullptr);  // no second copy in the open
  SaveSoon();
}

}  // namespace engine

#include "ui/PlayerPrefsStringSaver.h"

#include <set>

#include "engine/core/Console.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/Foreign.h"
#include "ui/Extensions.h"

namespace zevrin::ui {

using engine::Credentials;
using engine::Preferences;

namespace {

// Each later start reads what spaces have kept.
bool HasRoomFor(const std::string& key, const std::string& text) {
  constexpr std::size_t kLongest = 10'000, kMost = 100;
  static auto& keys = *new std::set<std::string>;
  if (text.size() > kLongest || (keys.size() == kMost && !keys.contains(key))) return false;
  keys.insert(key);
  return true;
}

}  // namespace

bool PlayerPrefsStringSaver::IsOfProgram() const {
  return !engine::Foreign::Is(*this);
}

bool PlayerPrefsStringSaver::MayUseName() const {
  return IsOfProgram() || !(isCredential || Preferences::IsReserved(preferenceName));
}

std::string PlayerPrefsStringSaver::Key() const {
  return IsOfProgram() ? preferenceName : engine::Foreign::PlaceOfOwn(preferenceName);
}

std::string PlayerPrefsStringSaver::RestoreSavedString() {
  restoredValue_.clear();
  if (IsKeyExists()) {
    restoredValue_ = isCredential ? Credentials::Get(Key()) : Preferences::Text(Key());
    onLoad.Raise(restoredValue_);
  }
  return restoredValue_;
}

void PlayerPrefsStringSaver::SaveString(const std::string& text) {
  if (preferenceName.empty()) preferenceName = GetPath(GetTransform());
  if (!MayUseName() || !(IsOfProgram() || HasRoomFor(Key(), text))) {
    return engine::LogWarning("A space can't keep " + preferenceName, this);
  }
  if (isCredential) {
    Credentials::Set(Key(), text);
  } else {
    Preferences::Set(Key(), text);
  }
}

bool PlayerPrefsStringSaver::IsKeyExists() const {
  if (!MayUseName()) return false;
  return isCredential ? Credentials::Has(Key()) : Preferences::Has(Key());
}

void PlayerPrefsStringSaver::ClearPref() {
  if (MayUseName()) Preferences::Delete(Key());
  restoredValue_.clear();
}

}  // namespace zevrin::ui

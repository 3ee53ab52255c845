#include "ui/PlayerPrefsStringSaver.h"

#include "engine/core/Console.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/Foreign.h"
#include "ui/Extensions.h"

namespace zevrin::ui {

using engine::Credentials;
using engine::Preferences;

bool PlayerPrefsStringSaver::MayUseName() const {
  return !engine::Foreign::Is(*this) || !(isCredential || Preferences::IsReserved(preferenceName));
}

std::string PlayerPrefsStringSaver::RestoreSavedString() {
  restoredValue_.clear();
  if (IsKeyExists()) {
    restoredValue_ =
        isCredential ? Credentials::Get(preferenceName) : Preferences::Text(preferenceName);
    onLoad.Raise(restoredValue_);
  }
  return restoredValue_;
}

void PlayerPrefsStringSaver::SaveString(const std::string& text) {
  if (preferenceName.empty()) preferenceName = GetPath(GetTransform());
  if (!MayUseName()) return engine::LogWarning("A space can't keep " + preferenceName, this);
  if (isCredential) {
    Credentials::Set(preferenceName, text);
  } else {
    Preferences::Set(preferenceName, text);
  }
}

bool PlayerPrefsStringSaver::IsKeyExists() const {
  if (!MayUseName()) return false;
  return isCredential ? Credentials::Has(preferenceName) : Preferences::Has(preferenceName);
}

void PlayerPrefsStringSaver::ClearPref() {
  if (MayUseName()) Preferences::Delete(preferenceName);
  restoredValue_.clear();
}

}  // namespace zevrin::ui

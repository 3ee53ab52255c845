#include "ui/PlayerPrefsStringSaver.h"

#include "engine/platform/Preferences.h"
#include "ui/Extensions.h"

namespace zevrin::ui {

using engine::Credentials;
using engine::Preferences;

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
  if (isCredential) {
    Credentials::Set(preferenceName, text);
  } else {
    Preferences::Set(preferenceName, text);
  }
}

bool PlayerPrefsStringSaver::IsKeyExists() const {
  return isCredential ? Credentials::Has(preferenceName) : Preferences::Has(preferenceName);
}

void PlayerPrefsStringSaver::ClearPref() {
  Preferences::Delete(preferenceName);
  restoredValue_.clear();
}

}  // namespace zevrin::ui

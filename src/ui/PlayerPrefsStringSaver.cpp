/*
 * Keeps one text in Credentials or Preferences and reads it back into restoredValue_. MayUseName
 * decides whether the name may be used, then Key gives the name itself or, for foreign objects,
 * the text of a SceneKey. ProgramStringSaver changes the checks and shares the rest.
 */
#include "ui/PlayerPrefsStringSaver.h"

#include "engine/core/Console.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SceneKey.h"
#include "ui/Extensions.h"

namespace zevrin::ui {

using engine::Credentials;
using engine::Preferences;

bool PlayerPrefsStringSaver::IsOfProgram() const {
  return !engine::Foreign::Is(*this);
}

bool PlayerPrefsStringSaver::MayUseName() const {
  return IsOfProgram() || (!isCredential && engine::SceneKey(*this, preferenceName).IsFree());
}

std::string PlayerPrefsStringSaver::Key() const {
  return IsOfProgram() ? preferenceName : engine::SceneKey(*this, preferenceName).Text();
}

std::string PlayerPrefsStringSaver::RestoreSavedString() {
  restoredValue_.clear();
  // A stored text that is empty still raises onLoad; a missing one leaves "" and raises nothing.
  if (IsKeyExists()) {
    restoredValue_ = isCredential ? Credentials::Get(Key()) : Preferences::Text(Key());
    onLoad.Raise(restoredValue_);
  }
  return restoredValue_;
}

void PlayerPrefsStringSaver::SaveString(const std::string& text) {
  // The name is filled in first because the checks and Key below read it.
  if (preferenceName.empty()) preferenceName = GetPath(GetTransform());
  if (!MayUseName()) return engine::LogWarning("A space can't keep " + preferenceName, this);
  if (!IsOfProgram() && !engine::SceneKey(*this, preferenceName).HasRoom(text.size())) return;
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

void ProgramStringSaver::WhenCreated() {
  // Noted before the base class restores, as that already asks MayUseName, which compares with
  // givenName_.
  givenName_ = preferenceName;
  PlayerPrefsStringSaver::WhenCreated();
}

}  // namespace zevrin::ui

#pragma once
#include "engine/scene/Types.h"

namespace zevrin::ui {

/// Keeps a text for the next start. It gives it back when its object comes alive, and when it is
/// asked. A downloaded space keeps a little under a name of its own. For it there are no
/// credentials, nor other names that the program reserves.
class PlayerPrefsStringSaver : public engine::Component {
 public:
  std::string preferenceName;  // none: the object's path, from the first time something is saved
  bool isCredential = false;   // a token or password lies where only its owner can read it
  engine::Event<std::string> onLoad;  // something was there

  const std::string& PrefName() const { return preferenceName; }
  void SetPrefName(const std::string& name) { preferenceName = name; }
  /// What was found last; "" for nothing.
  const std::string& RestoredValue() const { return restoredValue_; }

  std::string RestoreSavedString();
  void LoadString() { RestoreSavedString(); }
  void SaveString(const std::string& text);
  bool IsKeyExists() const;
  void ClearPref();

 protected:
  void WhenCreated() override { RestoreSavedString(); }

 private:
  virtual bool IsOfProgram() const;
  virtual bool MayUseName() const;
  std::string Key() const;

  std::string restoredValue_;
};
BOOST_DESCRIBE_STRUCT(PlayerPrefsStringSaver, (),
                      (preferenceName, isCredential, onLoad, PrefName, SetPrefName, RestoredValue,
                       RestoreSavedString, LoadString, SaveString, IsKeyExists, ClearPref))

/// The same in templates that spaces borrow: there, too, it keeps the program's own, and only under
/// the name that the template gives it.
class ProgramStringSaver : public PlayerPrefsStringSaver {
 protected:
  void WhenCreated() override;

 private:
  bool IsOfProgram() const override { return true; }
  bool MayUseName() const override { return preferenceName == givenName_; }

  std::string givenName_;
};
BOOST_DESCRIBE_STRUCT(ProgramStringSaver, (PlayerPrefsStringSaver), ())

}  // namespace zevrin::ui

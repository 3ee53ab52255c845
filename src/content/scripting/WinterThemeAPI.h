#pragma once
#include <boost/describe/class.hpp>
#include <map>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace zevrin::content::scripting {

/// Makes itself known to the scene's WinterThemeAPI.
class IRegistrable {
 public:
  virtual ~IRegistrable() = default;
};

/// Has a usual look and one for the theme.
class IThemeSwitch {
 public:
  virtual ~IThemeSwitch() = default;
  virtual void ToTheme(bool isThemeActive) = 0;
};

class AbstractRegistrable : public engine::Component, public IRegistrable {
 public:
  bool registerSelf = false;
  /// Does nothing without that flag, or while there is no WinterThemeAPI.
  void RegisterMe();

 protected:
  void WhenCreated() override { RegisterMe(); }
};
BOOST_DESCRIBE_STRUCT(AbstractRegistrable, (), (registerSelf, RegisterMe))

/// An object that a host can switch by a name, whatever its case.
class ZevSceneObject : public AbstractRegistrable {
 public:
  std::string apiName;
  engine::Ref<engine::Transform> objTransform;

  std::string APIName() const;
  void EnableInScene(bool enabled) { objTransform->Owner().SetActive(enabled); }
};
BOOST_DESCRIBE_STRUCT(ZevSceneObject, (AbstractRegistrable), (apiName, objTransform, EnableInScene))

/// Lets a host dress the scene for the season, as a whole or piece by piece. There is one at a
/// time: a second ends its object.
class WinterThemeAPI : public engine::Component {
 public:
  static constexpr auto THEME_ON_KEY = "1";
  static constexpr auto THEME_OFF_KEY = "0";
  inline static engine::Ref<WinterThemeAPI> Instance;
  inline static bool isThemeEnabled = false;

  engine::Ref<engine::Transform> winterThemeObjsHolder;  // only there with the theme; may be none

  /// "1" or "0".
  void SetTheme(const std::string& text);
  /// "Snowman,1".
  void EnableElement(const std::string& text);

  /// A ZevSceneObject or a component that is an IThemeSwitch.
  void Register(IRegistrable& registrable);

 protected:
  void WhenCreated() override;
  void WhenStarted() override;

 private:
  std::vector<engine::Ref<IThemeSwitch>> registeredSwitches_;
  std::map<std::string, engine::Ref<ZevSceneObject>> registeredSceneObjects_;
};
BOOST_DESCRIBE_STRUCT(WinterThemeAPI, (), (winterThemeObjsHolder, SetTheme, EnableElement))

}  // namespace zevrin::content::scripting

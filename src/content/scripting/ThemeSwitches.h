#pragma once
#include <optional>
#include <vector>

#include "content/scripting/WinterThemeAPI.h"
#include "engine/view/ParticleSystem.h"

// What changes in a scene with its theme.

namespace zevrin::content::scripting {

/// Shows one of two objects. Either may be none.
class GameObjectThemeSwitch : public AbstractRegistrable, public IThemeSwitch {
 public:
  engine::Ref<engine::SceneObject> baseObject;
  engine::Ref<engine::SceneObject> themeObject;
  void ToTheme(bool isThemeActive) override;
};
BOOST_DESCRIBE_STRUCT(GameObjectThemeSwitch, (AbstractRegistrable),
                      (baseObject, themeObject, ToTheme))

/// Gives the renderer of its object one of two materials.
class MaterialThemeSwitch : public AbstractRegistrable, public IThemeSwitch {
 public:
  engine::Ref<engine::Material> baseMaterial;
  engine::Ref<engine::Material> themeMaterial;
  bool isByIndex = false;  // otherwise it is the first
  int index = 0;
  void ToTheme(bool isThemeActive) override;
};
BOOST_DESCRIBE_STRUCT(MaterialThemeSwitch, (AbstractRegistrable),
                      (baseMaterial, themeMaterial, isByIndex, index, ToTheme))

/// Many switches as one. Its lists count as they are when it is first enabled or switched.
class ObjectsGroupThemeSwitch : public AbstractRegistrable, public IThemeSwitch {
 public:
  std::vector<engine::Ref<MaterialThemeSwitch>> materialSwitchers;
  std::vector<engine::Ref<GameObjectThemeSwitch>> goSwitchers;
  std::vector<engine::Ref<ObjectsGroupThemeSwitch>> groupThemeSwitches;

  void ToTheme(bool isThemeActive) override;
  /// Fills the lists with the active switches below its object.
  void FindAllChilds();

 protected:
  void WhenEnabled() override { Gather(); }

 private:
  void Gather();
  std::optional<std::vector<engine::Ref<IThemeSwitch>>> themeSwitches_;
  bool isSwitching_ = false;
};
BOOST_DESCRIBE_STRUCT(ObjectsGroupThemeSwitch, (AbstractRegistrable),
                      (materialSwitchers, goSwitchers, groupThemeSwitches, ToTheme, FindAllChilds))

/// Starts effects anew every now and then, while it is enabled.
class WinterFireworksBehaviour : public engine::Component {
 public:
  std::vector<engine::Ref<engine::ParticleSystem>> particles;
  engine::Vector2 delayRange;  // the least and the most seconds
  bool isDelayOnStart = false;

  void Play();
  void Stop() { CancelCalls(); }
  float currDelay() const { return currDelay_; }

 protected:
  void WhenEnabled() override { Play(); }
  void WhenDisabled() override { Stop(); }

 private:
  void Restart();
  float currDelay_ = 0;
};
BOOST_DESCRIBE_STRUCT(WinterFireworksBehaviour, (),
                      (particles, delayRange, isDelayOnStart, Play, Stop))

}  // namespace zevrin::content::scripting

/*
 * Carries a change of theme to objects, materials and groups, each through its own ToTheme. A
 * group hands the call on to its members, which it gathers once into a single list: materials
 * first, then objects, then other groups. The fireworks stand apart from this: they restart their
 * effects by a call that books its own successor, until Stop cancels it.
 */
#include "content/scripting/ThemeSwitches.h"

#include "engine/core/Console.h"
#include "engine/core/Raised.h"
#include "engine/math/Random.h"

namespace zevrin::content::scripting {
namespace {

template <class Switch>
std::vector<engine::Ref<Switch>> Below(const engine::SceneObject& object) {
  std::vector<engine::Ref<Switch>> below;
  for (Switch* found : object.GetAllDownwards<Switch>()) {
    // Leaves out what sits on the object itself, so that a group does not find itself among the
    // groups below it.
    if (&found->Owner() != &object) below.push_back(found);
  }
  return below;
}

}  // namespace

void GameObjectThemeSwitch::ToTheme(bool isThemeActive) {
  if (baseObject) baseObject->SetActive(!isThemeActive);
  if (themeObject) themeObject->SetActive(isThemeActive);
}

void MaterialThemeSwitch::ToTheme(bool isThemeActive) {
  auto* renderer = Owner().Get<engine::Renderer>();
  if (!renderer) return engine::LogError(Describe() + " has no renderer", this);
  auto& materials = renderer->sharedMaterials;
  // A renderer without materials gets a first slot to fill. With isByIndex no slot is made, and an
  // index of 2 among two materials ends in the error below.
  if (!isByIndex && materials.empty()) materials.emplace_back();
  const int slot = isByIndex ? index : 0;
  if (slot < 0 || slot >= std::ssize(materials)) {
    return engine::LogError(Describe() + " has no material " + std::to_string(slot), this);
  }
  materials[slot] = isThemeActive ? themeMaterial : baseMaterial;
}

void ObjectsGroupThemeSwitch::Gather() {
  // A list that was gathered empty counts as well, so after this FindAllChilds changes the public
  // lists but not what ToTheme reaches.
  if (themeSwitches_) return;
  auto& all = themeSwitches_.emplace(materialSwitchers.begin(), materialSwitchers.end());
  all.insert(all.end(), goSwitchers.begin(), goSwitchers.end());
  all.insert(all.end(), groupThemeSwitches.begin(), groupThemeSwitches.end());
}

void ObjectsGroupThemeSwitch::ToTheme(bool isThemeActive) {
  // Also ends longer circles: if A lists B and B lists A, the call goes from A to B and stops on
  // its return to A.
  if (isSwitching_) return;  // it is one of its own
  const engine::Raised switching(isSwitching_);
  Gather();
  for (const auto& each : *themeSwitches_) {
    if (each) each->ToTheme(isThemeActive);
  }
}

void ObjectsGroupThemeSwitch::FindAllChilds() {
  materialSwitchers = Below<MaterialThemeSwitch>(Owner());
  goSwitchers = Below<GameObjectThemeSwitch>(Owner());
  groupThemeSwitches = Below<ObjectsGroupThemeSwitch>(Owner());
}

void WinterFireworksBehaviour::Play() {
  if (!isDelayOnStart) {
    for (const auto& effect : particles) effect->Play();
  }
  Restart();
}

void WinterFireworksBehaviour::Restart() {
  // Drawn anew in each round: a delayRange of (2, 5) gives waits between 2 and 5 seconds, and
  // currDelay() tells the latest.
  currDelay_ = engine::Random::Range(delayRange.x, delayRange.y);
  for (const auto& effect : particles) {
    effect->Stop();
    effect->Play();
  }
  CallLater(&WinterFireworksBehaviour::Restart, currDelay_);
}

}  // namespace zevrin::content::scripting

/*
 * Carries the way back from a button press in one scene to a door in the wardrobe. The press
 * stores the scene's name in the config and, for a listed space, leaves a note in DoorBack's
 * static fields, which outlive the scene change. DoorBack reads that note when it starts.
 */
#include "world/props/MoveToWardrobeSetSceneName.h"

#include "content/LoadAllCatalogs.h"
#include "content/PersonsWay.h"
#include "content/SceneNames.h"
#include "engine/scene/MainScene.h"
#include "engine/scene/PersonsAct.h"

namespace zevrin::world::props {

using namespace engine;

void MoveToWardrobeSetSceneName::WhenCreated() {
  if (!_btn) _btn = Owner().Get<Button>();
  if (!_zevConfig) _zevConfig = Owner().Get<session::ZevConfig>();
}

void MoveToWardrobeSetSceneName::WhenEnabled() {
  _btn->OnClick.Add(this, &MoveToWardrobeSetSceneName::Remember);
}

void MoveToWardrobeSetSceneName::WhenDisabled() {
  // The button may already be gone when this is switched off.
  if (_btn) _btn->OnClick.Remove(this, &MoveToWardrobeSetSceneName::Remember);
}

void MoveToWardrobeSetSceneName::Remember() {
  const std::string scene = MainScene().Name();
  (_zevConfig ? _zevConfig : session::ZevConfig::Instance)->SetNextSceneName(scene);
  using Catalogs = content::LoadAllCatalogs;
  const std::string space = Catalogs::ListedName(scene, Catalogs::AddressOfSpace());
  if (!PersonsAct::IsHandled() || space.empty()) return;
  DoorBack::wayBack_ = content::SceneNames::FromElsewhere(scene);
  DoorBack::from_ = &Acting::OpenSpace();
}

/// After the press he may have gone elsewhere first, or signed out.
void DoorBack::WhenStarted() {
  // Taking the note also clears it, so one press opens the door for one start at most.
  const auto* from = std::exchange(from_, nullptr);
  if (!from || from != content::PersonsWay::CameFrom()) return;
  door->SetSceneName(wayBack_);
  door->Owner().SetActive(true);
}

}  // namespace zevrin::world::props

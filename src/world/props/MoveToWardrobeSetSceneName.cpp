#include "world/props/MoveToWardrobeSetSceneName.h"

#include "engine/scene/MainScene.h"
namespace zevrin::world::props {

using namespace engine;

void MoveToWardrobeSetSceneName::WhenCreated() {
  if (!_btn) _btn = Owner().Get<Button>();
  if (!_zevConfig) _zevConfig = Owner().Get<session::ZevConfig>();
  sceneName_ = MainScene().Name();
}

void MoveToWardrobeSetSceneName::WhenEnabled() {
  _btn->OnClick.Add(this, &MoveToWardrobeSetSceneName::Remember);
}

void MoveToWardrobeSetSceneName::WhenDisabled() {
  if (_btn) _btn->OnClick.Remove(this, &MoveToWardrobeSetSceneName::Remember);
}

void MoveToWardrobeSetSceneName::Remember() {
  (_zevConfig ? _zevConfig : session::ZevConfig::Instance)->SetNextSceneName(sceneName_);
}

}  // namespace zevrin::world::props

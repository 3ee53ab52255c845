#include "world/PlayerTrigger.h"

#include "world/FollowCamera.h"

namespace zevrin::world {

using namespace engine;

namespace {

InteractionManager* IfEnabled(InteractionManager* manager) {
  return manager && manager->IsActiveAndEnabled() ? manager : nullptr;
}

SceneObject* Below(const Collider& player, std::string_view path) {
  const Transform* found = player.GetTransform().Find(path);
  return found ? &found->Owner() : nullptr;
}

}  // namespace

bool IsPlayer(const Collider& collider) {
  return collider.Owner().tag == "Player";
}

InteractionManager* ManagerOn(const Collider& collider) {
  return IfEnabled(collider.Owner().Get<InteractionManager>());
}

InteractionManager* ManagerOnOrBelow(const Collider& collider) {
  return IfEnabled(collider.Owner().GetDownwards<InteractionManager>());
}

void PlayerTrigger::WhenTriggerEntered(Collider& other) {
  if (Counts(other)) WhenPlayerEntered(other);
}

void PlayerTrigger::WhenTriggerLeft(Collider& other) {
  if (Counts(other)) WhenPlayerLeft();
}

void CloseUp::WhenPlayerEntered(Collider& player) {
  vCamOnPlayer = Below(player, kFollowCameraPath);
  playerModel = Below(player, modelPath_);
  if (!playerModel) playerModel = Below(player, "Zev Character Model");  // the program's own avatar
}

void CloseUp::SetClose(bool isClose) {
  vCamOnPlayer->SetActive(!isClose);
  vcam->SetActive(isClose);
  if (ui) ui->SetActive(!isClose);
}

}  // namespace zevrin::world

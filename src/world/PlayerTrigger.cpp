/*
 * Passes trigger contacts on to the hooks of subclasses if Counts accepts the collider, and lets a
 * CloseUp switch between its camera and the player's.
 */
#include "world/PlayerTrigger.h"

#include "world/FollowCamera.h"

namespace zevrin::world {

using namespace engine;

namespace {

SceneObject* Below(const Collider& player, std::string_view path) {
  const Transform* found = player.GetTransform().Find(path);
  return found ? &found->Owner() : nullptr;
}

}  // namespace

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

// Needs both cameras, so WhenPlayerEntered must have found the player's before; ui may be missing.
void CloseUp::SetClose(bool isClose) {
  vCamOnPlayer->SetActive(!isClose);
  vcam->SetActive(isClose);
  if (ui) ui->SetActive(!isClose);
}

}  // namespace zevrin::world

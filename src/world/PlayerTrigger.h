#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/Contacts.h"
#include "player/interaction/PlayerSigns.h"

namespace zevrin::world {

using player::interaction::EnabledManagerOn;
using player::interaction::EnabledManagerOnOrBelow;
using player::interaction::HasPlayerTag;
using player::interaction::InteractionManager;

/// Something that people set off by walking into the trigger of its object.
class PlayerTrigger : public engine::Component, public engine::TriggerListener {
 public:
  void WhenTriggerEntered(engine::Collider& other) override;
  void WhenTriggerLeft(engine::Collider& other) override;

 protected:
  virtual bool Counts(const engine::Collider& other) const { return HasPlayerTag(other.Owner()); }
  virtual void WhenPlayerEntered(engine::Collider& player) = 0;
  virtual void WhenPlayerLeft() {}
};

/// The same for the player of this client alone.
class OwnPlayerTrigger : public PlayerTrigger {
 protected:
  bool Counts(const engine::Collider& other) const override {
    return HasPlayerTag(other.Owner()) && EnabledManagerOn(other.Owner());
  }
};

/// A place that is looked at through a camera of its own, in place of that which follows the
/// player. It gets to know him when he first comes into its trigger.
class CloseUp : public PlayerTrigger {
 public:
  engine::Ref<engine::SceneObject> vcam;
  engine::Ref<engine::SceneObject> ui;  // hidden meanwhile
  engine::Ref<engine::SceneObject> vCamOnPlayer;
  engine::Ref<engine::SceneObject> playerModel;

 protected:
  explicit CloseUp(std::string modelPath) : modelPath_(std::move(modelPath)) {}

  void SetClose(bool isClose);

 private:
  bool Counts(const engine::Collider& other) const override {
    return !vCamOnPlayer && EnabledManagerOn(other.Owner());
  }
  void WhenPlayerEntered(engine::Collider& player) override;

  std::string modelPath_;  // below the player
};
BOOST_DESCRIBE_STRUCT(CloseUp, (), (vcam, ui, vCamOnPlayer, playerModel))

}  // namespace zevrin::world

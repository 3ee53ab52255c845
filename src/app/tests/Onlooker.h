/*
 * Joins a second QuellinBridge to the room that Presence's bridge is in, and lists the objects
 * with a pawn that this second client knows of. Presence::Instance must exist and its bridge must
 * have a client by then, since the constructor takes the endpoint from it.
 */
#pragma once
#include <vector>

#include "app/Presence.h"
#include "engine/scene/SceneObject.h"
#include "quellin/bridge/QuellinBridge.h"
#include "rooms/QuellinPawn.h"

namespace zevrin::app {

/// How somebody at a desktop, in the same room, sees the others.
class Onlooker {
 public:
  Onlooker() {
    const engine::Scene own = engine::Scenes::Active();
    engine::Scenes::SetActive(engine::Scenes::Make("Desktop"));
    auto& object = engine::SceneObject::Make("Bridge");
    // Inactive until controlTimeScale is off, so the bridge doesn't become active with another
    // setting.
    object.SetActive(false);
    bridge_ = &object.Add<quellin::bridge::QuellinBridge>();
    bridge_->controlTimeScale = false;
    object.SetActive(true);
    engine::Scenes::SetActive(own);
    const auto& room = *Presence::Instance->Owner().Get<quellin::bridge::QuellinBridge>();
    bridge_->Connect(room.Client()->LastEndpointData());
  }

  std::vector<engine::SceneObject*> SeesAll() const {
    std::vector<engine::SceneObject*> people;
    for (const auto& [entity, state] : bridge_->entitiesManager()->NetworkEntities()) {
      // An entity without a sync, or whose object has no pawn, is not a person.
      if (state->sync && state->sync->Owner().Get<rooms::QuellinPawn>()) {
        people.push_back(&state->sync->Owner());
      }
    }
    return people;
  }
  /// None if he sees nobody.
  engine::SceneObject* Sees() const {
    const auto people = SeesAll();
    return people.empty() ? nullptr : people.front();
  }

 private:
  engine::Ref<quellin::bridge::QuellinBridge> bridge_;
};

}  // namespace zevrin::app

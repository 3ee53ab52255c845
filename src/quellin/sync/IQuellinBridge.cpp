/*
 * Answers with the client's frames and the pairing of entities and scene objects, asking the
 * client and the entities manager anew each time, so nothing here can go stale.
 */
#include "quellin/sync/IQuellinBridge.h"

#include "engine/scene/SceneObject.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

AbsoluteSimulationFrame IQuellinBridge::ClientSimulationFrame() const {
  return NetworkTime() ? NetworkTime()->ClientSimulationFrame() : AbsoluteSimulationFrame();
}
AbsoluteSimulationFrame IQuellinBridge::ClientFixedSimulationFrame() const {
  return NetworkTime() ? NetworkTime()->ClientFixedSimulationFrame() : AbsoluteSimulationFrame();
}

QuellinSync* IQuellinBridge::GetQuellinSyncForEntity(const Entity& entity) const {
  if (!entitiesManager()) return nullptr;
  const auto state = entitiesManager()->GetNetworkEntityStateForEntity(entity);
  // Two lookups can end in null here: no state for the entity, or a state whose object reference
  // is empty.
  return state ? state->sync.Get() : nullptr;
}

engine::SceneObject* IQuellinBridge::EntityIdToSceneObject(const Entity& entity) const {
  QuellinSync* sync = GetQuellinSyncForEntity(entity);
  return sync ? &sync->Owner() : nullptr;
}

Entity IQuellinBridge::EngineObjectToEntityId(const engine::SceneObject* object) const {
  const QuellinSync* sync = object ? object->Get<QuellinSync>() : nullptr;
  // A null object, one without the component and one without a state all give a default Entity.
  return sync && sync->EntityState() ? sync->EntityState()->entityID : Entity();
}

}  // namespace quellin::sync

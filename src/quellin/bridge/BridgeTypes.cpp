/*
 * Enters the bridge module's component types into the engine's registry, once the sync layer has
 * entered its own.
 */
#include "quellin/bridge/BridgeTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "quellin/bridge/ConnectionEventHandler.h"
#include "quellin/bridge/QuellinGlobalQuery.h"
#include "quellin/bridge/QuellinLiveQuery.h"
#include "quellin/bridge/QuellinScene.h"
#include "quellin/bridge/QuellinTagQuery.h"
#include "quellin/sync/SyncTypes.h"

namespace quellin::bridge {

void RegisterBridgeTypes() {
  sync::RegisterSyncTypes();
  engine::Types::Add<QuellinGlobalQuery>();
  engine::Types::Add<QuellinScene>();
  // A getter and a setter, so whoever sets attach by its name goes through SetAttach.
  engine::Types::Add<QuellinSceneLoader>()
      .Property<&QuellinSceneLoader::Attach, &QuellinSceneLoader::SetAttach>("attach");

  // Lives until the function ends, so the four types below are added while it exists.
  const engine::ForSpaces rest;
  engine::Types::Add<QuellinBridge>().Order(-100);  // networked objects look for it
  engine::Types::Add<QuellinLiveQuery>();
  engine::Types::Add<QuellinTagQuery>();
  engine::Types::Add<ConnectionEventHandler>();
}

}  // namespace quellin::bridge

#include "quellin/bridge/BridgeTypes.h"

#include "engine/scene/Types.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/bridge/QuellinGlobalQuery.h"
#include "quellin/sync/SyncTypes.h"

namespace quellin::bridge {

void RegisterBridgeTypes() {
  sync::RegisterSyncTypes();
  engine::Types::Add<QuellinBridge>().Order(-100);  // networked objects look for it
  engine::Types::Add<QuellinGlobalQuery>();
}

}  // namespace quellin::bridge

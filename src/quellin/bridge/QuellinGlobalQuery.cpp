#include "quellin/bridge/QuellinGlobalQuery.h"

#include "engine/scene/SceneObject.h"
#include "quellin/sync/Impl.h"
#include "quellin/sync/QuellinBridgeStore.h"

namespace quellin::bridge {

void QuellinGlobalQuery::WhenEnabled() {
  auto* bridge = sync::QuellinBridgeStore::TryGetBridge(Owner().GetScene());
  if (!bridge || !bridge->IsConnected()) return;
  core::IClient& client = *bridge->Client();
  sync::Impl::AddGlobalQuery(client, client.CreateEntity({}, false, Channel::Default));
}

}  // namespace quellin::bridge

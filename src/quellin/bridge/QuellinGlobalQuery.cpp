/*
 * Registers and removes the query with the client under the same EntityID(). Nothing in it depends
 * on the frame.
 */
#include "quellin/bridge/QuellinGlobalQuery.h"

#include "quellin/sync/Impl.h"

namespace quellin::bridge {

using sync::Impl;

bool QuellinGlobalQuery::Ask(core::IClient& client, AbsoluteSimulationFrame) {
  Impl::AddGlobalQuery(client, EntityID());
  return true;
}
void QuellinGlobalQuery::TakeBack(core::IClient& client) {
  Impl::RemoveGlobalQuery(client, EntityID());
}

}  // namespace quellin::bridge

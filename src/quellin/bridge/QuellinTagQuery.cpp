/*
 * Sends the tag to the server under the query's entity, or takes the question back; an empty tag
 * is warned of instead of sent.
 */
#include "quellin/bridge/QuellinTagQuery.h"

#include "quellin/foundation/Log.h"
#include "quellin/sync/Impl.h"

namespace quellin::bridge {

using sync::Impl;

bool QuellinTagQuery::Ask(core::IClient& client, AbsoluteSimulationFrame frame) {
  // Noted even when empty, so NeedsUpdate is false until the tag changes.
  lastTag_ = quellinTag;
  if (quellinTag.empty()) {
    Log::GetLogger<QuellinTagQuery>(this).Warning(log::Warning::ToolkitTagQueryMissingTag,
                                                  {{"object", Owner().name}});
    return false;
  }
  Impl::UpdateTagQuery(client, EntityID(), quellinTag, frame);
  return true;
}
void QuellinTagQuery::TakeBack(core::IClient& client) {
  Impl::RemoveTagQuery(client, EntityID());
}

}  // namespace quellin::bridge

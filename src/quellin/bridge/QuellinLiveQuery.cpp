/*
 * Tells the client about the sphere, and again when it has changed enough since the last time. Ask
 * remembers what it sent, and NeedsUpdate compares with that.
 */
#include "quellin/bridge/QuellinLiveQuery.h"

#include <cmath>

#include "quellin/sync/Impl.h"

namespace quellin::bridge {

using sync::Impl;

bool QuellinLiveQuery::NeedsUpdate() const {
  // Measured from the position last sent, not from the last frame, so slow drift adds up: steps of
  // 0.004 pass a threshold of 0.01 at the third. Crossing zero extent counts however small the
  // change.
  const float way = Distance(GetTransform().Position(), lastPosition_);
  return (extent > 0) != (lastExtent_ > 0) || way > distanceUpdateThreshold ||
         std::abs(extent - lastExtent_) > extentUpdateThreshold ||
         std::abs(buffer - lastBuffer_) > extentUpdateThreshold;
}
bool QuellinLiveQuery::Ask(core::IClient& client, AbsoluteSimulationFrame frame) {
  lastPosition_ = GetTransform().Position();
  lastExtent_ = extent;
  lastBuffer_ = buffer;
  Impl::UpdateLiveQuery(client, EntityID(), extent, buffer, lastPosition_, frame);
  return true;
}
void QuellinLiveQuery::TakeBack(core::IClient& client) {
  Impl::RemoveLiveQuery(client, EntityID());
}

}  // namespace quellin::bridge

/*
 * Adds the grapher components to the engine's types and registers the call counter's table, which
 * carries nothing but its name.
 */
#include "quellin/periphery/grapher/GrapherTypes.h"

#include "engine/scene/Types.h"
#include "quellin/periphery/grapher/InterpolationDebugGrapher.h"
#include "quellin/periphery/grapher/QuellinSyncBakedCallCounter.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/QuellinSyncBaked.h"

namespace quellin::periphery::grapher {

void RegisterGrapherTypes() {
  engine::Types::Add<DebugGUI>();
  engine::Types::Add<InterpolationDebugGrapher>();
  // The counter uses the QuellinSync beside it without a null check, hence the requirement.
  engine::Types::Add<QuellinSyncBakedCallCounter>().Requires<sync::QuellinSync>();
  sync::QuellinSyncBaked::Register({.name = QuellinSyncBakedCallCounter::kTable});
}

}  // namespace quellin::periphery::grapher

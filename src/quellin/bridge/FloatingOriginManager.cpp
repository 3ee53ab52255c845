#include "quellin/bridge/FloatingOriginManager.h"

namespace quellin::bridge {

FloatingOriginManager::FloatingOriginManager(core::IClient& client,
                                             sync::IEntitiesManager& entities, const Logger& logger)
    : client_(client), entities_(entities), logger_(logger.With<FloatingOriginManager>()) {}

}  // namespace quellin::bridge

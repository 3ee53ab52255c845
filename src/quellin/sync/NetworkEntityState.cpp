/*
 * Tells whether the entity stands for this client's own connection; without any, false.
 */
#include "quellin/sync/NetworkEntityState.h"

#include "quellin/sync/QuellinClientConnection.h"

namespace quellin::sync {

bool NetworkEntityState::IsMyClientConnection() const {
  return clientConnection && clientConnection->isMyConnection;
}

}  // namespace quellin::sync

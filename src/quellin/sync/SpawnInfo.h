#pragma once
#include <optional>
#include <string>

#include "engine/core/Ref.h"
#include "engine/math/Quaternion.h"
#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/ComponentUpdates.h"
#include "quellin/foundation/Connection.h"
#include "quellin/foundation/Entity.h"

namespace quellin::sync {

class IQuellinBridge;
class QuellinSync;

/// What is known of a networked object before it is there: because somebody else's entity asks for
/// one, or because this client wants one.
struct SpawnInfo {
  engine::Ref<QuellinSync> templateSync;  // copied
  engine::Ref<IQuellinBridge> bridge;
  engine::Vector3 position;
  std::optional<engine::Quaternion> rotation;

  // Of an entity that has arrived.
  std::string assetId;       // its template's
  bool isFromGroup = false;  // its object comes with that of a template around it
  Entity connectedEntity;    // its parent, if any
  std::string uniqueId;
  std::optional<ClientID> clientId;              // the client that it stands for,
  std::optional<ConnectionType> connectionType;  // and what that is
  ComponentUpdates componentUpdates;
};

}  // namespace quellin::sync

#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Ref.h"
#include "engine/math/Quaternion.h"
#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/ComponentUpdates.h"
#include "quellin/foundation/Connection.h"
#include "quellin/foundation/Entity.h"
#include "quellin/interpolation/ValueKinds.h"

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

  /// What the entity says about a member of the template's scripts. Throws when it says nothing.
  const interpolation::UntypedValue& GetBindingValue(std::string_view name) const;
};

}  // namespace quellin::sync

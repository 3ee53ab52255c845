#pragma once
#include <memory>
#include <string>

#include "engine/core/Ref.h"
#include "quellin/foundation/AuthorityType.h"
#include "quellin/foundation/Entity.h"
#include "quellin/sync/Observable.h"

namespace quellin::sync {

class QuellinClientConnection;
class QuellinSync;

/// An entity that an object of this scene stands for. The object, its updater and the entities
/// manager share it.
struct NetworkEntityState {
  NetworkEntityState(Entity entityID, AuthorityType authorityType, std::string quellinUUID = "")
      : entityID(entityID), quellinUUID(std::move(quellinUUID)), authorityType(authorityType) {}

  const Entity entityID;
  std::string quellinUUID;                     // of a unique object, else empty
  Observable<AuthorityType> authorityType;     // of this client
  bool isOrphaned = false;                     // nobody has authority
  bool networkInstantiated = false;            // others made the entity
  double lastTimeRequestedOrphanAdoption = 0;  // on the unscaled clock
  engine::Ref<QuellinSync> sync;               // none until an object claims the entity
  std::shared_ptr<QuellinClientConnection> clientConnection;  // that the entity stands for, if any

  bool HasStateAuthority() const { return ControlsState(authorityType.Value()); }
  bool HasInputAuthority() const { return ControlsInput(authorityType.Value()); }
  bool IsMyClientConnection() const;
};

}  // namespace quellin::sync

#pragma once
#include <array>
#include <cstdint>

#include "quellin/foundation/AuthorityType.h"
#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/Entity.h"

namespace quellin::core {

/// The authority that this client now has over an entity.
struct AuthorityChange {
  Entity entityID;
  AuthorityType newAuthorityType = AuthorityType::None;
};

/// Another client wants authority that this one has. Answered with
/// IClient::SendAuthorityTransfer().
struct AuthorityRequest {
  Entity entityID;
  ClientID requesterID;
  AuthorityType authorityType = AuthorityType::None;
};

/// Whoever has the authority keeps it.
struct AuthorityRequestRejection {
  Entity entityID;
  AuthorityType authorityType = AuthorityType::None;
};

/// The client that an entity stands for has gone to another scene.
struct SceneIndexChanged {
  Entity entityID;
  std::int32_t sceneIndex = 0;
};

}  // namespace quellin::core

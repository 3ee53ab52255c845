#pragma once
#include <cstdint>
#include <memory>

#include "quellin/foundation/Connection.h"
#include "quellin/foundation/IDefinition.h"
#include "quellin/foundation/Vector3d.h"

namespace zevrin::local {

// What the server says itself. It knows the bits of these records, which are the same in every
// schema, and has the schema read them.

quellin::ComponentData MakeConnection(const quellin::IDefinition& schema, quellin::ClientID client,
                                      quellin::ConnectionType type);
quellin::ComponentData MakeConnectionScene(const quellin::IDefinition& schema, std::uint32_t scene);

/// Tells a client that its queries have been answered.
std::shared_ptr<quellin::IEntityCommand> MakeQuerySynced(const quellin::IDefinition& schema,
                                                         quellin::Entity connection, bool isLive,
                                                         bool isGlobal);

/// The record of a world position, so much further.
quellin::ComponentData Moved(const quellin::IDefinition& schema,
                             const quellin::IQuellinComponentData& position,
                             const quellin::Vector3d& by);

}  // namespace zevrin::local

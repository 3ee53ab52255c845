#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "quellin/foundation/AuthorityType.h"
#include "quellin/foundation/EntityMessages.h"
#include "quellin/foundation/IQuellinComponentData.h"

namespace quellin {

namespace wire {
class InProtocolBitStream;
class OutProtocolBitStream;
}  // namespace wire

/// Reads components, commands and inputs out of packets. An id that the schema does not know throws
/// std::out_of_range.
class ISchemaSpecificComponentDeserialize {
 public:
  virtual ~ISchemaSpecificComponentDeserialize() = default;

  /// The frames of fields count from the reference frame.
  virtual ComponentData ReadComponentUpdate(std::uint32_t componentType,
                                            AbsoluteSimulationFrame referenceFrame,
                                            wire::InProtocolBitStream& stream,
                                            const Logger& logger) const = 0;
  virtual std::shared_ptr<IEntityCommand> ReadCommand(std::uint32_t commandType, Entity entity,
                                                      MessageTarget routing,
                                                      wire::InProtocolBitStream& stream,
                                                      const Logger& logger) const = 0;
  virtual std::shared_ptr<IEntityInput> ReadInput(std::uint32_t inputType, Entity entity,
                                                  std::int64_t frame,
                                                  wire::InProtocolBitStream& stream,
                                                  const Logger& logger) const = 0;
};

/// Writes them into packets. An id that the schema does not know writes nothing and logs an error.
class ISchemaSpecificComponentSerialize {
 public:
  virtual ~ISchemaSpecificComponentSerialize() = default;

  /// Writes the fields that the record carries, as the component type `serializeAs`. Returns what
  /// its mask says beyond them.
  virtual std::uint32_t WriteComponentUpdate(const IQuellinComponentData& data,
                                             std::uint32_t serializeAs, bool isRefSimFrameValid,
                                             AbsoluteSimulationFrame referenceFrame,
                                             wire::OutProtocolBitStream& stream,
                                             const Logger& logger) const = 0;
  virtual void WriteCommand(const IEntityCommand& command, std::uint32_t commandType,
                            wire::OutProtocolBitStream& stream, const Logger& logger) const = 0;
  virtual void WriteInput(const IEntityInput& input, std::uint32_t inputType,
                          wire::OutProtocolBitStream& stream, const Logger& logger) const = 0;
};

/// The schema's commands that pass authority on.
class IAuthorityManagement {
 public:
  struct AuthorityRequest {
    ClientID requester;
    AuthorityType authorityType;
  };
  struct AuthorityTransfer {
    ClientID newAuthority;
    bool accepted;
    AuthorityType authorityType;
  };

  virtual ~IAuthorityManagement() = default;

  // None for any other command.
  virtual std::optional<AuthorityRequest> TryGetAuthorityRequestCommand(
      const IEntityCommand& command) const = 0;
  virtual std::optional<AuthorityTransfer> TryGetAuthorityTransferCommand(
      const IEntityCommand& command) const = 0;

  virtual std::shared_ptr<IEntityCommand> CreateAuthorityRequest(
      Entity entity, ClientID requester, AuthorityType authorityType) const = 0;
  virtual std::shared_ptr<IEntityCommand> CreateAuthorityTransfer(
      Entity entity, ClientID newAuthority, bool accepted, AuthorityType authorityType) const = 0;
  virtual std::shared_ptr<IEntityCommand> CreateAdoptOrphanCommand(Entity entity) const = 0;
};

/// The schema's components and commands that the replication layer itself needs.
class IBuiltInComponentAccess {
 public:
  virtual ~IBuiltInComponentAccess() = default;

  virtual ComponentData GenerateQuellinUUIDData(std::string_view uuid,
                                                AbsoluteSimulationFrame frame) const = 0;
  virtual ComponentData CreateGlobalComponent() const = 0;
  virtual ComponentData GenerateGlobalQueryComponent() const = 0;

  // For records of the component in question only.
  virtual std::string ExtractQuellinUUID(const IQuellinComponentData& data) const = 0;
  virtual std::string ExtractQuellinTag(const IQuellinComponentData& data) const = 0;
  virtual Entity ExtractConnectedEntityID(const IQuellinComponentData& data) const = 0;

  /// Whether the record is an entity's link to its parent.
  virtual bool IsConnectedEntity(const IQuellinComponentData& data) const = 0;

  virtual std::optional<int> TryGetSceneIndexChangedCommand(
      const IEntityCommand& command) const = 0;
  virtual std::shared_ptr<IEntityCommand> CreateSceneIndexChangedCommand(Entity entity,
                                                                         int sceneIndex) const = 0;
};

/// The application's schema: all that the replication layer knows of its components, commands and
/// inputs.
class IDefinition : public ISchemaSpecificComponentDeserialize,
                    public ISchemaSpecificComponentSerialize,
                    public IAuthorityManagement,
                    public IBuiltInComponentAccess,
                    public IComponentInfo {};

}  // namespace quellin

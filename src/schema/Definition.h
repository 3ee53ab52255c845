/*
 * Declares the one object through which the replication layer names, creates, reads and writes
 * this application's components and commands. It has no data members and its methods are const, so
 * a single instance can serve all callers. Records pass through it as quellin's interface types,
 * and the type id given beside them decides which layout applies. The Create functions build
 * commands, and the TryGet functions answer with nothing for a command of another kind.
 */
#pragma once
#include <string_view>

#include "quellin/bindings/ISchema.h"

namespace zevrin::schema {

/// What of Zevrin's world replicates, and how it stands in packets. It has no inputs.
class Definition final : public quellin::bindings::ISchema {
 public:
  /// Only clients of the same schema can meet.
  static constexpr std::string_view schemaId = "3375e649a45fc0e1717054c779754a7f74ea2164";

  // Callers share the object and must not delete it.
  static const Definition& Instance();

  // The id is passed on as it is; archetype variants are resolved in ReadComponentUpdate, not
  // here.
  std::shared_ptr<quellin::bindings::IComponentFields> NewComponent(
      std::uint32_t componentType) const override;
  std::shared_ptr<quellin::bindings::ICommandArguments> NewCommand(
      std::uint32_t commandType) const override;
  /// Empty when there is no such component.
  std::string_view ComponentNameForTypeId(std::uint32_t componentType) const override;

  // Also takes the id of an archetype variant. The record is then one of the base component, so
  // its type differs from componentType.
  quellin::ComponentData ReadComponentUpdate(std::uint32_t componentType,
                                             quellin::AbsoluteSimulationFrame referenceFrame,
                                             quellin::wire::InProtocolBitStream& stream,
                                             const quellin::Logger& logger) const override;
  // Returns the mask bits beyond the component's fields: 0 if there are none, but also if
  // serializeAs is unknown. Data of a type other than serializeAs throws std::bad_cast.
  // referenceFrame counts only if isRefSimFrameValid is true.
  std::uint32_t WriteComponentUpdate(const quellin::IQuellinComponentData& data,
                                     std::uint32_t serializeAs, bool isRefSimFrameValid,
                                     quellin::AbsoluteSimulationFrame referenceFrame,
                                     quellin::wire::OutProtocolBitStream& stream,
                                     const quellin::Logger& logger) const override;
  std::shared_ptr<quellin::IEntityCommand> ReadCommand(
      std::uint32_t commandType, quellin::Entity entity, quellin::MessageTarget routing,
      quellin::wire::InProtocolBitStream& stream, const quellin::Logger& logger) const override;
  // No return value shows a failure: after an unknown commandType the stream is unchanged and only
  // the log tells.
  void WriteCommand(const quellin::IEntityCommand& command, std::uint32_t commandType,
                    quellin::wire::OutProtocolBitStream& stream,
                    const quellin::Logger& logger) const override;
  // Always throws std::out_of_range.
  std::shared_ptr<quellin::IEntityInput> ReadInput(std::uint32_t inputType, quellin::Entity entity,
                                                   std::int64_t frame,
                                                   quellin::wire::InProtocolBitStream& stream,
                                                   const quellin::Logger& logger) const override;
  void WriteInput(const quellin::IEntityInput& input, std::uint32_t inputType,
                  quellin::wire::OutProtocolBitStream& stream,
                  const quellin::Logger& logger) const override;

  std::optional<AuthorityRequest> TryGetAuthorityRequestCommand(
      const quellin::IEntityCommand& command) const override;
  std::optional<AuthorityTransfer> TryGetAuthorityTransferCommand(
      const quellin::IEntityCommand& command) const override;
  // Goes to the state authority only, whereas the command from CreateAuthorityTransfer goes to
  // MessageTarget::Other.
  std::shared_ptr<quellin::IEntityCommand> CreateAuthorityRequest(
      quellin::Entity entity, quellin::ClientID requester,
      quellin::AuthorityType authorityType) const override;
  std::shared_ptr<quellin::IEntityCommand> CreateAuthorityTransfer(
      quellin::Entity entity, quellin::ClientID newAuthority, bool accepted,
      quellin::AuthorityType authorityType) const override;
  std::shared_ptr<quellin::IEntityCommand> CreateAdoptOrphanCommand(
      quellin::Entity entity) const override;

  quellin::ComponentData GenerateQuellinUUIDData(
      std::string_view uuid, quellin::AbsoluteSimulationFrame frame) const override;
  quellin::ComponentData CreateGlobalComponent() const override;
  quellin::ComponentData GenerateGlobalQueryComponent() const override;
  // The three Extract functions read field 0 and need data of the matching component: UniqueID,
  // Tag or ConnectedEntity. IsConnectedEntity is the test to make before the last.
  std::string ExtractQuellinUUID(const quellin::IQuellinComponentData& data) const override;
  std::string ExtractQuellinTag(const quellin::IQuellinComponentData& data) const override;
  quellin::Entity ExtractConnectedEntityID(
      const quellin::IQuellinComponentData& data) const override;
  bool IsConnectedEntity(const quellin::IQuellinComponentData& data) const override;
  std::optional<int> TryGetSceneIndexChangedCommand(
      const quellin::IEntityCommand& command) const override;
  std::shared_ptr<quellin::IEntityCommand> CreateSceneIndexChangedCommand(
      quellin::Entity entity, int sceneIndex) const override;

  bool IsSendOrderedComponent(std::uint32_t componentID) const override;
};

}  // namespace zevrin::schema

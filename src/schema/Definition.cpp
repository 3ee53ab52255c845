/*
 * Moves components and commands between records and packets by type id, with the layout tables
 * saying which fields there are and how each is coded. A variant's id is traced back to its base
 * component when read; on writing, the id is held against the table and then against the record's
 * own type. The replication layer's own commands are built and taken apart by argument position,
 * so both sides keep to the order in the command table.
 */
#include "schema/Definition.h"

#include <stdexcept>
#include <string>
#include <vector>

#include "quellin/foundation/Bounds.h"
#include "quellin/foundation/BuiltIn.h"
#include "schema/Archetypes.h"
#include "schema/CommandRecord.h"
#include "schema/ComponentRecord.h"

namespace zevrin::schema {

using namespace quellin;
using interpolation::Text;

namespace {

/// To those who see it from afar a rotation comes with fewer bits.
constexpr Layout kDistantOrientation{"WorldOrientation",
                                     {{"value", {Coding::Kind::Quaternion, 12}, true}}};

// The index of a name is its type id. The 49 base components come first, so the search for
// variants begins at id 49 and stops at the first id without one: variant ids must follow on
// without a gap.
std::vector<std::string> MakeNames() {
  std::vector<std::string> names;
  for (const Layout& component : Components()) names.emplace_back(component.schemaName);
  while (const auto variant = Archetypes::FindVariant(static_cast<std::uint32_t>(names.size()))) {
    // The base component's name must already be in the list. Archetype 2 of a component X gives
    // Archetype2_X_LOD0.
    names.push_back(
        TextOf("Archetype", variant->archetype, "_", names[variant->component], "_LOD0"));
  }
  return names;
}

/// Throws std::bad_cast for a record of another component.
const ComponentRecord& As(std::uint32_t component, const IQuellinComponentData& data) {
  // One class serves all components, so the cast alone would let a wrong one through. The cast
  // still throws the same exception for data that is no ComponentRecord.
  if (data.GetComponentType() != component) throw std::bad_cast();
  return dynamic_cast<const ComponentRecord&>(data);
}

template <class T>
const T& FirstValue(BuiltIn::Component component, const IQuellinComponentData& data) {
  const bindings::SchemaField field{component, 0};
  return std::get<T>(field.In(data).value);
}

/// None for any other command.
const CommandRecord* TryAs(BuiltIn::Command type, const IEntityCommand& command) {
  if (command.GetComponentType() != type) return nullptr;
  return dynamic_cast<const CommandRecord*>(&command);
}

// Arguments go in by position, with the exact type that Argument<T> later asks for. The copy does
// not check the length, so the list must not be longer than the command's Arguments().
std::shared_ptr<IEntityCommand> MakeCommand(BuiltIn::Command type, Entity entity,
                                            MessageTarget target,
                                            std::initializer_list<Value> arguments) {
  auto command = CommandRecord::New(type);
  std::ranges::copy(arguments, command->Arguments().begin());
  command->entity = entity;
  command->channelID = ChannelID::Default;
  command->target = target;
  command->routing = MessageTarget::All;
  return command;
}

AuthorityType ToAuthorityType(std::int32_t value) {
  return static_cast<AuthorityType>(value);
}
// The signed 32-bit result picks the alternative of Value that Argument<std::int32_t> reads back.
// The table codes it in 2 bits, so an enumerator beyond 3 would need a wider coding there.
std::int32_t FromAuthorityType(AuthorityType type) {
  return static_cast<std::int32_t>(type);
}

}  // namespace

const Definition& Definition::Instance() {
  // Never deleted, so it can still be used while other static objects are being destroyed.
  static const auto* instance = new Definition;
  return *instance;
}

std::shared_ptr<bindings::IComponentFields> Definition::NewComponent(
    std::uint32_t componentType) const {
  return ComponentRecord::New(componentType);
}
std::shared_ptr<bindings::ICommandArguments> Definition::NewCommand(
    std::uint32_t commandType) const {
  return CommandRecord::New(commandType);
}

std::string_view Definition::ComponentNameForTypeId(std::uint32_t componentType) const {
  // Neither freed nor changed once built, so the views handed out stay valid for the rest of the
  // run.
  static const auto* names = new auto(MakeNames());
  return componentType < names->size() ? (*names)[componentType] : std::string_view();
}

// Packets

ComponentData Definition::ReadComponentUpdate(std::uint32_t componentType,
                                              AbsoluteSimulationFrame referenceFrame,
                                              wire::InProtocolBitStream& stream,
                                              const Logger& logger) const {
  const auto variant = Archetypes::FindVariant(componentType);
  const std::uint32_t component = variant ? variant->component : componentType;
  // Holds for each variant of WorldOrientation, whatever its archetype. Reading one by the
  // ordinary layout would take a different number of bits and put the stream out of step for all
  // that follows.
  const bool isDistant = variant && component == BuiltIn::WorldOrientation;
  auto record = ComponentRecord::New(component);
  record->Read(isDistant ? kDistantOrientation : ComponentLayout(component), referenceFrame,
               stream);
  // Field 0 has to hold the Vector3, or std::get throws.
  if (record->IsWorldPositionComponent()) {
    bounds::CheckPositionForNanAndInfinity(std::get<engine::Vector3>(record->Fields()[0].value),
                                           logger);
  }
  return record;
}

std::uint32_t Definition::WriteComponentUpdate(const IQuellinComponentData& data,
                                               std::uint32_t serializeAs, bool isRefSimFrameValid,
                                               AbsoluteSimulationFrame referenceFrame,
                                               wire::OutProtocolBitStream& stream,
                                               const Logger& logger) const {
  // Variants can be read but not written: their ids begin where this table ends, at 49. Such an id
  // is logged and nothing reaches the stream.
  if (serializeAs >= Components().size()) {
    logger.Error(log::Error::DefinitionMissingComponentImplementation,
                 {{"component", data.GetComponentType()}});
    return 0;
  }
  As(serializeAs, data)
      .Write(isRefSimFrameValid ? std::optional(referenceFrame) : std::nullopt, stream, logger);
  // What is left are the mask bits that no field accounts for. ConnectedEntity has 4 fields, so a
  // mask of 0b110011 gives 0b11, and 0b1111 gives 0.
  return data.fieldsMask >> data.GetFieldCount();
}

std::shared_ptr<IEntityCommand> Definition::ReadCommand(std::uint32_t commandType, Entity entity,
                                                        MessageTarget routing,
                                                        wire::InProtocolBitStream& stream,
                                                        const Logger&) const {
  auto command = CommandRecord::New(commandType);
  // The stream supplies the arguments; the entity and the routing come from the caller, and target
  // takes the same value as routing.
  command->Read(stream);
  command->entity = entity;
  command->target = command->routing = routing;
  return command;
}

void Definition::WriteCommand(const IEntityCommand& command, std::uint32_t commandType,
                              wire::OutProtocolBitStream& stream, const Logger& logger) const {
  // Checked before the types are compared, so an id outside the table ends in the log, while a
  // known id with the wrong command throws.
  if (commandType >= Commands().size()) {
    return logger.Error(log::Error::DefinitionMissingCommandImplementation,
                        {{"command", commandType}});
  }
  if (command.GetComponentType() != commandType) throw std::bad_cast();
  dynamic_cast<const CommandRecord&>(command).Write(stream);
}

std::shared_ptr<IEntityInput> Definition::ReadInput(std::uint32_t inputType, Entity, std::int64_t,
                                                    wire::InProtocolBitStream&,
                                                    const Logger&) const {
  // With no layout for inputs there is no way to step over one and read on. WriteInput can simply
  // leave it out, and only logs.
  throw std::out_of_range(TextOf("Missing serialization implementation for an input: ", inputType));
}
void Definition::WriteInput(const IEntityInput&, std::uint32_t inputType,
                            wire::OutProtocolBitStream&, const Logger& logger) const {
  logger.Error(log::Error::DefinitionMissingInputImplementation, {{"input", inputType}});
}

// Authority

std::optional<Definition::AuthorityRequest> Definition::TryGetAuthorityRequestCommand(
    const IEntityCommand& command) const {
  const auto* const request = TryAs(BuiltIn::AuthorityRequest, command);
  if (!request) return {};
  return AuthorityRequest{ClientID(request->Argument<std::uint32_t>(0)),
                          ToAuthorityType(request->Argument<std::int32_t>(1))};
}

std::optional<Definition::AuthorityTransfer> Definition::TryGetAuthorityTransferCommand(
    const IEntityCommand& command) const {
  const auto* const transfer = TryAs(BuiltIn::AuthorityTransfer, command);
  if (!transfer) return {};
  // Positions as in the table: newAuthority, accepted, authorityType. CreateAuthorityTransfer
  // fills them in this order, and the two must change together.
  return AuthorityTransfer{ClientID(transfer->Argument<std::uint32_t>(0)),
                           transfer->Argument<bool>(1),
                           ToAuthorityType(transfer->Argument<std::int32_t>(2))};
}

std::shared_ptr<IEntityCommand> Definition::CreateAuthorityRequest(
    Entity entity, ClientID requester, AuthorityType authorityType) const {
  return MakeCommand(BuiltIn::AuthorityRequest, entity, MessageTarget::StateAuthorityOnly,
                     {requester.id, FromAuthorityType(authorityType)});
}
std::shared_ptr<IEntityCommand> Definition::CreateAuthorityTransfer(
    Entity entity, ClientID newAuthority, bool accepted, AuthorityType authorityType) const {
  return MakeCommand(BuiltIn::AuthorityTransfer, entity, MessageTarget::Other,
                     {newAuthority.id, accepted, FromAuthorityType(authorityType)});
}
// There are no arguments to place, so MakeCommand is not used; target, routing and channelID stay
// as CommandRecord::New left them.
std::shared_ptr<IEntityCommand> Definition::CreateAdoptOrphanCommand(Entity entity) const {
  auto command = CommandRecord::New(BuiltIn::AdoptOrphan);
  command->entity = entity;
  return command;
}

// What the replication layer itself needs

ComponentData Definition::GenerateQuellinUUIDData(std::string_view uuid,
                                                  AbsoluteSimulationFrame frame) const {
  auto record = ComponentRecord::New(BuiltIn::UniqueID);
  // The string is a copy, so the caller's view need not outlive the call.
  record->Fields()[0] = {std::make_shared<const std::string>(uuid), frame};
  // Bit 0 marks the field as carried. Write goes by this mask, so without it the uuid would stay
  // behind.
  record->fieldsMask = 1;
  return record;
}
ComponentData Definition::CreateGlobalComponent() const {
  return ComponentRecord::New(BuiltIn::Global);
}
ComponentData Definition::GenerateGlobalQueryComponent() const {
  return ComponentRecord::New(BuiltIn::GlobalQuery);
}

std::string Definition::ExtractQuellinUUID(const IQuellinComponentData& data) const {
  return TextOf(FirstValue<Text>(BuiltIn::UniqueID, data));
}
std::string Definition::ExtractQuellinTag(const IQuellinComponentData& data) const {
  return TextOf(FirstValue<Text>(BuiltIn::Tag, data));
}
Entity Definition::ExtractConnectedEntityID(const IQuellinComponentData& data) const {
  return FirstValue<Entity>(BuiltIn::ConnectedEntity, data);
}
bool Definition::IsConnectedEntity(const IQuellinComponentData& data) const {
  return data.GetComponentType() == BuiltIn::ConnectedEntity;
}

// Empty and 0 are different answers: 0 is a scene index like any other.
std::optional<int> Definition::TryGetSceneIndexChangedCommand(const IEntityCommand& command) const {
  const auto* const change = TryAs(BuiltIn::SceneIndexChanged, command);
  if (!change) return {};
  return change->Argument<std::int32_t>(0);
}
std::shared_ptr<IEntityCommand> Definition::CreateSceneIndexChangedCommand(Entity entity,
                                                                           int sceneIndex) const {
  return MakeCommand(BuiltIn::SceneIndexChanged, entity, MessageTarget::StateAuthorityOnly,
                     {std::int32_t{sceneIndex}});
}

// Goes by the id alone, where there is no record to ask. A record that is send-ordered reports
// order -1, against 0 for the others, so its own IsSendOrdered should agree with this.
bool Definition::IsSendOrderedComponent(std::uint32_t componentID) const {
  return componentID == BuiltIn::ConnectedEntity;
}

}  // namespace zevrin::schema

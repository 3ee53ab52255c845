/*
 * Gives tests a complete schema without generated code. Component data, inputs and the Say command
 * are passed on to the avatars' schema, while one command class with a kind stands for all that
 * the replication layer sends on its own behalf. The Create methods fill in its fields,
 * WriteCommand and ReadCommand carry them over the wire, and the TryGet methods take them out
 * again, or give nothing when the command is of another kind.
 */
#pragma once
#include "quellin/foundation/IDefinition.h"
#include "quellin/wire/tests/AvatarSchema.h"

namespace quellin::core {

using namespace wire::avatars;

/// The commands that the replication layer itself needs, in one.
class BuiltInCommand final : public IEntityCommand {
 public:
  // The kind doubles as the command's type on the wire, counting on from 101, so that SceneIndex
  // is 104. None may equal Say::Type, or ReadCommand would hand it to the avatars' schema.
  enum Kind : std::uint32_t { Request = 101, Transfer, Adopt, SceneIndex };

  Kind kind = Request;
  ClientID client;
  bool accepted = false;
  // One octet serves both uses, so a scene index keeps its value only from 0 to 255.
  std::uint8_t number = 0;  // an authority type or a scene

  // Whoever reads the command gets this number back as the type, and ReadCommand turns it into the
  // kind again.
  std::uint32_t GetComponentType() const override { return kind; }
  // Copies the whole command, with the entity, target and routing that it has from its base.
  std::shared_ptr<IEntityCommand> Clone() const override {
    return std::make_shared<BuiltInCommand>(*this);
  }
  // The fields declared here name no entity, so there is nothing to map in either direction.
  IEntityMapper::Error MapToAbsolute(IEntityMapper&, const Logger&) override { return {}; }
  IEntityMapper::Error MapToRelative(IEntityMapper&, const Logger&) override { return {}; }
};

/// The avatars' schema with all that a client asks of one.
class TestSchema final : public IDefinition {
 public:
  ComponentData ReadComponentUpdate(std::uint32_t type, AbsoluteSimulationFrame referenceFrame,
                                    wire::InProtocolBitStream& in,
                                    const Logger& logger) const override {
    return avatars_.ReadComponentUpdate(type, referenceFrame, in, logger);
  }
  std::uint32_t WriteComponentUpdate(const IQuellinComponentData& data, std::uint32_t type,
                                     bool isFrameValid, AbsoluteSimulationFrame referenceFrame,
                                     wire::OutProtocolBitStream& out,
                                     const Logger& logger) const override {
    return avatars_.WriteComponentUpdate(data, type, isFrameValid, referenceFrame, out, logger);
  }

  std::shared_ptr<IEntityCommand> ReadCommand(std::uint32_t type, Entity entity,
                                              MessageTarget target, wire::InProtocolBitStream& in,
                                              const Logger& logger) const override {
    // Every type but Say is taken for a kind, so a new command of the avatars' schema needs a
    // branch here and in WriteCommand.
    if (type == Say::Type) return avatars_.ReadCommand(type, entity, target, in, logger);
    // Kind, entity and target come from the caller and are not read from the stream, which holds
    // just the three fields below.
    auto command = New(static_cast<BuiltInCommand::Kind>(type), entity, target);
    // The order and widths must match WriteCommand: client, flag, octet. All three travel whatever
    // the kind, so an Adopt command carries them with their defaults.
    command->client = in.ReadClientID();
    command->accepted = in.ReadBool();
    command->number = in.ReadByte();
    return command;
  }
  void WriteCommand(const IEntityCommand& command, std::uint32_t type,
                    wire::OutProtocolBitStream& out, const Logger& logger) const override {
    if (type == Say::Type) return avatars_.WriteCommand(command, type, out, logger);
    // A cast to a reference throws std::bad_cast if the command is of another class, rather than
    // writing something that ReadCommand could not read.
    const auto& builtIn = dynamic_cast<const BuiltInCommand&>(command);
    out.WriteClientID(builtIn.client);
    out.WriteBool(builtIn.accepted);
    out.WriteByte(builtIn.number);
  }

  std::shared_ptr<IEntityInput> ReadInput(std::uint32_t type, Entity entity, std::int64_t frame,
                                          wire::InProtocolBitStream& in,
                                          const Logger& logger) const override {
    return avatars_.ReadInput(type, entity, frame, in, logger);
  }
  void WriteInput(const IEntityInput& input, std::uint32_t type, wire::OutProtocolBitStream& out,
                  const Logger& logger) const override {
    avatars_.WriteInput(input, type, out, logger);
  }

  std::optional<AuthorityRequest> TryGetAuthorityRequestCommand(
      const IEntityCommand& command) const override {
    const auto* const request = As(BuiltInCommand::Request, command);
    if (!request) return {};
    // Undoes the cast in CreateAuthorityRequest: AuthorityType::Input is stored as 2 and becomes
    // Input again.
    return AuthorityRequest{request->client, static_cast<AuthorityType>(request->number)};
  }
  std::optional<AuthorityTransfer> TryGetAuthorityTransferCommand(
      const IEntityCommand& command) const override {
    // The answer to a request has a kind of its own, because it holds a flag besides the client
    // and the authority type that both have.
    const auto* const transfer = As(BuiltInCommand::Transfer, command);
    if (!transfer) return {};
    return AuthorityTransfer{transfer->client, transfer->accepted,
                             static_cast<AuthorityType>(transfer->number)};
  }
  std::shared_ptr<IEntityCommand> CreateAuthorityRequest(Entity entity, ClientID requester,
                                                         AuthorityType authority) const override {
    // A request concerns just the one who decides over the entity's state, whereas the transfer
    // below is addressed to Other and the adoption to All.
    auto command = New(BuiltInCommand::Request, entity, MessageTarget::StateAuthorityOnly);
    command->client = requester;
    command->number = static_cast<std::uint8_t>(authority);
    return command;
  }
  std::shared_ptr<IEntityCommand> CreateAuthorityTransfer(Entity entity, ClientID newAuthority,
                                                          bool accepted,
                                                          AuthorityType authority) const override {
    auto command = New(BuiltInCommand::Transfer, entity, MessageTarget::Other);
    command->client = newAuthority;
    // A refusal is a transfer too, with this flag false, so readers must look at it before they
    // take the client for the new authority.
    command->accepted = accepted;
    command->number = static_cast<std::uint8_t>(authority);
    return command;
  }
  std::shared_ptr<IEntityCommand> CreateAdoptOrphanCommand(Entity entity) const override {
    // The kind and the entity say it all; client, flag and number keep their defaults.
    return New(BuiltInCommand::Adopt, entity, MessageTarget::All);
  }

  std::optional<int> TryGetSceneIndexChangedCommand(const IEntityCommand& command) const override {
    const auto* const change = As(BuiltInCommand::SceneIndex, command);
    if (!change) return {};
    // The octet widens to an int, so scene 0 gives an optional that holds 0, which differs from
    // the empty one for other commands.
    return change->number;
  }
  std::shared_ptr<IEntityCommand> CreateSceneIndexChangedCommand(Entity entity,
                                                                 int sceneIndex) const override {
    auto command = New(BuiltInCommand::SceneIndex, entity, MessageTarget::All);
    command->number = static_cast<std::uint8_t>(sceneIndex);
    return command;
  }

  // A fixed choice by number: type 41 is send-ordered, and all others are not.
  bool IsSendOrderedComponent(std::uint32_t type) const override { return type == 41; }

  // Nothing here needs these.
  ComponentData GenerateQuellinUUIDData(std::string_view, AbsoluteSimulationFrame) const override {
    return {};
  }
  ComponentData CreateGlobalComponent() const override { return {}; }
  ComponentData GenerateGlobalQueryComponent() const override { return {}; }
  std::string ExtractQuellinUUID(const IQuellinComponentData&) const override { return {}; }
  std::string ExtractQuellinTag(const IQuellinComponentData&) const override { return {}; }
  Entity ExtractConnectedEntityID(const IQuellinComponentData&) const override { return {}; }
  bool IsConnectedEntity(const IQuellinComponentData&) const override { return false; }

 private:
  static std::shared_ptr<BuiltInCommand> New(BuiltInCommand::Kind kind, Entity entity,
                                             MessageTarget target) {
    auto command = std::make_shared<BuiltInCommand>();
    command->kind = kind;
    command->entity = entity;
    // Both are set alike, so that a command made here is routed to the same target that it names.
    command->target = command->routing = target;
    return command;
  }
  static const BuiltInCommand* As(BuiltInCommand::Kind kind, const IEntityCommand& command) {
    // The cast gives null for a command of another class, such as Say, so the TryGet methods can
    // be asked about any command. The kind is looked at only after that.
    const auto* const builtIn = dynamic_cast<const BuiltInCommand*>(&command);
    return builtIn && builtIn->kind == kind ? builtIn : nullptr;
  }

  wire::avatars::AvatarSchema avatars_;
};

}  // namespace quellin::core

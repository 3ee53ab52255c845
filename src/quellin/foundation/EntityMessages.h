#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "quellin/foundation/Channel.h"
#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/Entity.h"
#include "quellin/foundation/IEntityMapper.h"
#include "quellin/foundation/Logger.h"
#include "quellin/foundation/MessageTypes.h"

namespace quellin {

/// Something said about an entity rather than a change of it.
class IEntityMessage {
 public:
  Entity entity;
  ChannelID channelID;
  MessageTarget routing = MessageTarget::StateAuthorityOnly;
  std::uint32_t senderParticipant = 0;
  ClientID senderClientID;

  virtual ~IEntityMessage() = default;
  virtual std::uint32_t GetComponentType() const = 0;  // which command or input of the schema

  /// Translate the entity and all others that the message names, or return the first error.
  virtual IEntityMapper::Error MapToAbsolute(IEntityMapper& mapper, const Logger& logger) = 0;
  virtual IEntityMapper::Error MapToRelative(IEntityMapper& mapper, const Logger& logger) = 0;

  /// Adds the entities that its values name.
  virtual void GetEntityRefs(std::vector<Entity>&) const {}
  virtual void NullEntityRefs(Entity) {}

  /// What it says, for people who read along.
  virtual std::string InWords() const { return std::to_string(GetComponentType()); }
};

/// A command of the schema. It makes them with RentShared(), like component records.
class IEntityCommand : public IEntityMessage {
 public:
  MessageTarget target = MessageTarget::StateAuthorityOnly;
  bool usesMeta = false;
  std::int64_t frame = 0;

  virtual std::shared_ptr<IEntityCommand> Clone() const = 0;
};

/// An input of the schema: what a client does in one simulation frame.
class IEntityInput : public IEntityMessage {
 public:
  std::int64_t frame = 0;

  virtual std::shared_ptr<IEntityInput> Clone() const = 0;
};

/// An input on its way out, in its envelope.
class InputData : public IEntityInput {
 public:
  std::shared_ptr<IEntityInput> input;

  std::uint32_t GetComponentType() const override { return input->GetComponentType(); }
  std::shared_ptr<IEntityInput> Clone() const override;
  IEntityMapper::Error MapToAbsolute(IEntityMapper& mapper, const Logger& logger) override;
  IEntityMapper::Error MapToRelative(IEntityMapper& mapper, const Logger& logger) override;
};

/// Says that something went wrong with an entity; carries nothing else.
class ErrorMessage : public IEntityMessage {
 public:
  std::uint32_t GetComponentType() const override { return 0; }
  IEntityMapper::Error MapToAbsolute(IEntityMapper&, const Logger&) override {
    return IEntityMapper::Error::None;
  }
  IEntityMapper::Error MapToRelative(IEntityMapper&, const Logger&) override {
    return IEntityMapper::Error::None;
  }
};

}  // namespace quellin

#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/SimulationFrame.h"

#include "engine/text/Enumeration.h"

namespace quellin {

/// Whom a command goes to.
enum class MessageTarget : std::uint8_t {
  StateAuthorityOnly = 0,
  All = 1,
  Other = 2,  // all but the sender
  InputAuthorityOnly = 3,
  AuthorityOnly = StateAuthorityOnly,
};
BOOST_DESCRIBE_ENUM(MessageTarget, StateAuthorityOnly, All, Other, InputAuthorityOnly)

/// What follows inside a channel of a packet.
enum class MessageType { EcsWorldUpdate = 8, Command = 17, Input = 19, EndOfMessages = 255 };
BOOST_DESCRIBE_ENUM(MessageType, EcsWorldUpdate, Command, Input, EndOfMessages)

/// The type's name; throws for any other value.
std::string_view AsString(MessageType messageType);

/// Who sent a command, and in which frame.
struct CommandMeta {
  ClientID sender;
  AbsoluteSimulationFrame frame;

  std::string ToString() const { return TextOf("Sender: ", sender, ", Frame: ", frame); }
};

}  // namespace quellin

/*
 * Turns a message type into its name; the switch has no default, so a number cast to the
 * enumeration without being listed reaches the throw.
 */
#include "quellin/foundation/MessageTypes.h"

#include <stdexcept>

namespace quellin {

std::string_view AsString(MessageType messageType) {
  switch (messageType) {
    case MessageType::EcsWorldUpdate:
      return "EcsWorldUpdate";
    case MessageType::Command:
      return "Command";
    case MessageType::Input:
      return "Input";
    case MessageType::EndOfMessages:
      return "EndOfMessages";
  }
  throw std::out_of_range(TextOf("messageType: ", static_cast<int>(messageType)));
}

}  // namespace quellin

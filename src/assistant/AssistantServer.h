#pragma once
#include <boost/describe/class.hpp>
#include <string>

namespace zevrin::assistant {

/// Where the assistant is, and as whom it is asked.
struct AssistantServer {
  std::string address;  // like "wss://assistant.example"
  std::string botId;    // which of its assistants
  std::string key;      // a secret; some ask for none

  /// For its web socket. Holds the key, so it is never logged.
  std::string RealtimeAddress() const;

  /// The one that the program talks to.
  static AssistantServer& Current();
};
BOOST_DESCRIBE_STRUCT(AssistantServer, (), (address, botId, key))

}  // namespace zevrin::assistant

#pragma once
#include <boost/describe/class.hpp>
#include <string>

namespace zevrin::assistant {

/// Where the assistant is, and as whom it is asked.
struct AssistantServer {
  std::string address;  // like "wss://assistant.example"
  std::string botId;    // which of its assistants
  std::string key;      // a secret; some ask for none

  // The service that OpenAIRealtimeAPI talks to. There may be none.
  std::string realtimeAddress;  // like "wss://realtime.example"
  std::string realtimeKey;      // a secret

  /// The one that the program talks to.
  static AssistantServer& Current();
};
BOOST_DESCRIBE_STRUCT(AssistantServer, (), (address, botId, key, realtimeAddress, realtimeKey))

}  // namespace zevrin::assistant

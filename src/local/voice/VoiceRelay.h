#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "engine/web/DatagramSocket.h"

namespace zevrin::local {

/// Passes on what is said in voice channels to the others who are there, over UDP. It keeps no
/// sound and starts no thread.
class VoiceRelay {
 public:
  /// Port 0 takes a free one. Throws when the port is taken. Loses that share of all datagrams on
  /// purpose, each way.
  explicit VoiceRelay(std::uint16_t port = 0, const std::string& host = "127.0.0.1",
                      double lossRate = 0);
  ~VoiceRelay();

  std::uint16_t Port() const { return socket_.Port(); }

 private:
  void Receive(const engine::DatagramAddress& from, std::string_view octets);

  class Channels;  // belongs to the network thread
  std::unique_ptr<Channels> channels_;
  engine::DatagramSocket socket_;
};

}  // namespace zevrin::local

#pragma once
#include <netinet/in.h>
#include <sys/socket.h>

#include "app/tests/ProgramTest.h"

namespace zevrin::app {

/// Holds the ports of servers that are away. Whoever looks for a free one in the meantime, as each
/// test beside this one does, could get theirs.
class KeptPorts {
 public:
  explicit KeptPorts(const local::WorldPorts& ports) {
    for (const auto port : {ports.backend, ports.content, ports.rooms, ports.replication,
                            ports.cloud, ports.assistant}) {
      Keep(SOCK_STREAM, port);
    }
    for (const auto port : {ports.replication, ports.voice}) Keep(SOCK_DGRAM, port);
  }
  ~KeptPorts() {
    for (const int each : sockets_) close(each);
  }
  KeptPorts(const KeptPorts&) = delete;
  KeptPorts& operator=(const KeptPorts&) = delete;

 private:
  void Keep(int type, std::uint16_t port) {
    const int kept = socket(AF_INET, type | SOCK_CLOEXEC, 0);
    sockets_.push_back(kept);
    const int yes = 1;  // connections that were closed linger at the port
    setsockopt(kept, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    const sockaddr_in place{
        .sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    EXPECT_EQ(bind(kept, reinterpret_cast<const sockaddr*>(&place), sizeof place), 0) << port;
  }

  std::vector<int> sockets_;
};

/// Lives while a test's servers are away. Then they are back where they were.
inline void WithoutServers(ProgramTest& test, const std::function<void()>& live) {
  const auto ports = test.local->Ports();
  test.local.reset();
  {
    const KeptPorts kept(ports);
    live();
  }
  test.local.emplace(local::WorldServers::Settings{
      .ports = ports, .assets = ASSETS, .data = test.world.platform.folder + "/backend.json"});
}

}  // namespace zevrin::app

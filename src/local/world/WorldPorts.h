#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <string>

namespace zevrin::local {

/// Where the parts of a small world listen on their machine. 0: a free port.
struct WorldPorts {
  std::uint16_t backend = 0;  // tells clients where the others are
  std::uint16_t content = 0;
  std::uint16_t rooms = 0;        // the list of them
  std::uint16_t replication = 0;  // the rooms themselves, over UDP and TCP
  std::uint16_t cloud = 0;        // from this machine only
  std::uint16_t voice = 0;        // over UDP
  std::uint16_t assistant = 0;

  /// Those of `local-server`, always the same: its clients find it there again after a restart.
  static constexpr std::uint16_t kUsualBackend = 64010, kUsualContent = 64011, kUsualCloud = 64012,
                                 kUsualVoice = 64013, kUsualAssistant = 64014;
  /// The path of the backend that answers with all of them.
  static constexpr auto kPath = "/local/ports";
};
BOOST_DESCRIBE_STRUCT(WorldPorts, (),
                      (backend, content, rooms, replication, cloud, voice, assistant))

}  // namespace zevrin::local

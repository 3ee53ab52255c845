#pragma once
#include <string>

#include "local/world/WorldPorts.h"

namespace zevrin::app {

/// Where the services of a small world are.
struct WorldAddress {
  std::string host = "127.0.0.1";
  local::WorldPorts ports;
  bool isOwn = true;  // the program has started it

  /// Asks the `local-server` at "192.168.1.5", "tower:4711" or "[::1]:4711" where its parts are.
  /// Throws when nobody answers there.
  static WorldAddress Ask(const std::string& server);
  static bool IsServer(const std::string& text);

  /// As Ask() takes it.
  std::string Server() const;

  /// From now on the program talks to these.
  void Use() const;
  static const WorldAddress& Used();
};

}  // namespace zevrin::app

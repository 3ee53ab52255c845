#pragma once
#include <filesystem>
#include <string>

#include "engine/web/HttpServer.h"
#include "local/assistant/Assistant.h"
#include "local/backend/Backend.h"
#include "local/cloud/Cloud.h"
#include "local/replication/RoomsApi.h"
#include "local/voice/VoiceRelay.h"
#include "local/world/WorldPorts.h"

namespace zevrin::local {

/// All that a client needs of a world: backend, content, rooms, a cloud that hands out rooms, too,
/// voices and an assistant, in this process. They serve until this object goes.
class WorldServers {
 public:
  struct Settings {
    WorldPorts ports;
    std::string address = "127.0.0.1";  // "0.0.0.0" can be reached from other machines
    std::filesystem::path assets;       // with the spaces
    std::filesystem::path data;         // the file of the backend
    NetworkConditions network;
  };
  explicit WorldServers(const Settings& settings);
  ~WorldServers();

  WorldPorts Ports() const;
  Backend& GetBackend() { return backend_; }
  engine::HttpServer& GetContent() { return content_; }
  Cloud& GetCloud() { return cloud_; }

 private:
  Cloud cloud_;
  ReplicationServer replication_;
  RoomsApi rooms_;
  VoiceRelay voice_;
  Assistant assistant_;
  engine::HttpServer content_;
  Backend backend_;
};

}  // namespace zevrin::local

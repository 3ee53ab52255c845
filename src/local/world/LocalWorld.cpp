#include "local/world/LocalWorld.h"

#include <unistd.h>

#include <chrono>
#include <stdexcept>
#include <thread>

#include "engine/json/JsonForm.h"
#include "engine/platform/Folders.h"

namespace zevrin::local {

namespace {

constexpr double kPatience = 10;  // seconds

/// What the server writes once it serves.
std::string FirstLine(engine::ChildProcess& server) {
  using Steady = std::chrono::steady_clock;
  const auto end = Steady::now() + std::chrono::duration<double>(kPatience);
  std::string text;
  while (Steady::now() < end) {
    const auto more = server.ReadOutput();
    if (!more) break;
    text += *more;
    if (text.ends_with('\n')) return text;
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  throw std::runtime_error("The local world does not start");
}

}  // namespace

LocalWorld::LocalWorld() {
  Start();
}

LocalWorld::~LocalWorld() {
  server_->Stop();
  if (!server_->ExitCode(3)) server_->Kill();
  server_->ExitCode(1);
}

void LocalWorld::Start() {
  server_.emplace(engine::ChildProcess::Start{
      .program = engine::Folders::Program() + "/local-server",
      .arguments = {"--for", std::to_string(getpid()), "--backend-port",
                    std::to_string(ports_.backend), "--content-port",
                    std::to_string(ports_.content), "--api-port", std::to_string(ports_.rooms),
                    "--port", std::to_string(ports_.replication), "--voice-port",
                    std::to_string(ports_.voice)},
      .readsOutput = true});
  ports_ = engine::FromJson<WorldPorts>(engine::ParseJson(FirstLine(*server_)));
}

bool LocalWorld::Watch() {
  if (!server_->ExitCode()) return false;
  Start();
  return true;
}

}  // namespace zevrin::local

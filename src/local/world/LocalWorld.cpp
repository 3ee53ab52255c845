/*
 * Runs the local server as a child process and keeps the ports on which it serves. Start hands
 * over the ports known so far and replaces them with those in the JSON line that the server writes
 * once it is up, so a restarted server is asked for the same ports again. A restart happens only
 * when the owner calls Watch.
 */
#include "local/world/LocalWorld.h"

#include <unistd.h>

#include <chrono>
#include <stdexcept>
#include <thread>

#include "engine/json/JsonForm.h"
#include "engine/platform/Folders.h"

namespace zevrin::local {

namespace {

constexpr double kPatience = 60;  // seconds; a busy machine takes its time

/// What the server writes once it serves.
std::string FirstLine(engine::ChildProcess& server) {
  using Steady = std::chrono::steady_clock;
  const auto end = Steady::now() + std::chrono::duration<double>(kPatience);
  std::string text;
  while (Steady::now() < end) {
    // No value at all ends the waiting early; an empty text only means that nothing new has come.
    // The line may arrive in pieces.
    const auto more = server.ReadOutput();
    if (!more) break;
    text += *more;
    if (text.ends_with('\n')) return text;
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  throw std::runtime_error("The local world does not start");
}

}  // namespace

LocalWorld::LocalWorld(bool isQuiet) : isQuiet_(isQuiet) {
  Start();
}

LocalWorld::~LocalWorld() {
  // Asks first and kills only if no exit code comes.
  server_->Stop();
  if (!server_->ExitCode(3)) server_->Kill();
  server_->ExitCode(1);
}

void LocalWorld::Start() {
  startedAt_ = std::chrono::steady_clock::now();
  std::vector<std::string> arguments{"--for", std::to_string(getpid())};
  const auto add = [&](const char* option, std::uint16_t port) {
    arguments.insert(arguments.end(), {option, std::to_string(port)});
  };
  add("--backend-port", ports_.backend);
  add("--content-port", ports_.content);
  add("--api-port", ports_.rooms);
  add("--port", ports_.replication);
  add("--cloud-port", ports_.cloud);
  add("--voice-port", ports_.voice);
  add("--assistant-port", ports_.assistant);
  if (isQuiet_) arguments.emplace_back("--quiet");
  server_.emplace(
      engine::ChildProcess::Start{.program = engine::Folders::Program() + "/local-server",
                                  .arguments = std::move(arguments),
                                  .readsOutput = true});
  ports_ = engine::FromJson<WorldPorts>(engine::ParseJson(FirstLine(*server_)));
}

bool LocalWorld::Watch() {
  constexpr std::chrono::seconds kAgain(1);
  // Waits at least a second between starts, so a server that ends at once is not started over and
  // over. Start blocks until the new one serves and throws if it does not.
  if (!server_->ExitCode() || std::chrono::steady_clock::now() < startedAt_ + kAgain) return false;
  Start();
  return true;
}

}  // namespace zevrin::local

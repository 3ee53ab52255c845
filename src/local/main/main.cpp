#include <csignal>
#include <cstdio>

#include "engine/core/Console.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Folders.h"
#include "engine/text/Numbers.h"
#include "local/replication/RoomsApi.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "schema/Definition.h"

using engine::CommandLine;

namespace {

constexpr char kHelp[] = R"(local-server [OPTION]...
  --address ADDRESS where it listens: 127.0.0.1 (default), or 0.0.0.0 for the whole network
  --port N          of the rooms, over UDP and TCP
  --api-port N      of the list of rooms, over HTTP
  --loss PERCENT    lose so many datagrams, each way
  --delay MS        hold them up
  --jitter MS       up to so much longer, so that they overtake one another
)";

int Number(std::string_view option, int otherwise) {
  const auto text = CommandLine::Value(option);
  return text ? engine::ParseNumber<int>(*text).value_or(otherwise) : otherwise;
}

}  // namespace

int main() {
  if (CommandLine::Has("--help")) {
    std::fputs(kHelp, stdout);
    return 0;
  }
  // Signals are waited for below; the threads that start meanwhile leave them alone.
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGINT);
  sigaddset(&signals, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);

  engine::Folders::SetAssets(ASSETS);
  quellin::RuntimeSettings::Load();
  const auto& settings = quellin::RuntimeSettings::Instance();
  const auto address = CommandLine::Value("--address").value_or("127.0.0.1");
  try {
    zevrin::local::ReplicationServer server(
        zevrin::schema::Definition::Instance(),
        {.address = address,
         .port = static_cast<std::uint16_t>(Number("--port", settings.localRoomsUDPPort)),
         .schemaID = std::string(zevrin::schema::Definition::schemaId),
         .network = {.lossRate = Number("--loss", 0) / 100.0,
                     .delay = std::chrono::milliseconds(Number("--delay", 0)),
                     .jitter = std::chrono::milliseconds(Number("--jitter", 0))}});
    const zevrin::local::RoomsApi api(
        server, static_cast<std::uint16_t>(Number("--api-port", settings.apiPort)), address);
    server.Start();
    engine::LogInfo(quellin::TextOf("Rooms at ", address, ":", server.Port(), ", listed at ",
                                    address, ":", api.Port(), ". Ctrl-C ends."));
    int signal = 0;
    sigwait(&signals, &signal);
  } catch (const std::exception& failure) {
    engine::LogError(quellin::TextOf("The server cannot start: ", failure));
    return 1;
  }
}

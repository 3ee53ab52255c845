/*
 * Runs a small world in one process, or just writes the catalogs of its spaces and ends. The
 * command line is checked as a whole before a port or setting is read from it, so the readers can
 * fall back to defaults without a word. Signals are blocked before the servers are made, since a
 * thread takes over the mask of the one that starts it; the main thread then sleeps until a signal
 * comes. With an owner the ports go to standard output as JSON, otherwise the address is logged
 * for people to read.
 */
#include <arpa/inet.h>

#include <csignal>
#include <cstdio>
#include <limits>

#include "engine/core/Console.h"
#include "engine/json/JsonForm.h"
#include "engine/platform/ChildProcess.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Options.h"
#include "engine/text/Numbers.h"
#include "engine/web/HostAndPort.h"
#include "local/content/ServedSpaces.h"
#include "local/world/WorldServers.h"
#include "quellin/foundation/LogLevels.h"
#include "quellin/foundation/RuntimeSettings.h"

using engine::CommandLine, engine::Option;
using zevrin::local::WorldPorts, zevrin::local::WorldServers;

namespace {

// Names and ranges here are kept in step with CheckCommandLine by hand. Options that begin with
// --quellin- are taken as well, but aren't listed.
constexpr char kHelp[] = R"(local-server [OPTION]...
Offers a small world. `./run --server ADDRESS` enters it from another machine.
  --address ADDRESS   where it listens: 127.0.0.1 (default), or 0.0.0.0 for the whole network
  --backend-port N    where clients ask for it, over HTTP
  --content-port N    of the spaces, over HTTP
  --api-port N        of the list of rooms, over HTTP
  --port N            of the rooms, over UDP and TCP
  --cloud-port N      of the cloud, over HTTP, for this machine only
  --voice-port N      of the voices, over UDP
  --assistant-port N  of the assistant, over HTTP
  --loss PERCENT      lose so many datagrams of rooms and voices, each way
  --delay MS          hold up those of rooms
  --jitter MS         up to so much longer, so that they overtake one another
  --for PROCESS       end with that one, and write the ports as JSON
  --quiet             log nothing but errors
  --write-catalogs FOLDER
                      start nothing, but write the catalogs of the spaces in FOLDER/spaces, so that
                      any web server can offer them
  --version           tell which version this is
)";

// Takes numeric IPv4 and IPv6 only: inet_pton looks up no names, so "localhost" is refused.
// in6_addr is the larger of the two results, so one buffer does for both.
bool IsAddress(const std::string& text) {
  in6_addr address;
  return inet_pton(AF_INET, text.c_str(), &address) || inet_pton(AF_INET6, text.c_str(), &address);
}

void CheckCommandLine() {
  constexpr int kAny = std::numeric_limits<int>::max();
  std::vector<Option> options{
      {"--address", "an address of this machine, as in 0.0.0.0", IsAddress},
      {"--loss", "a number from 0 to 100", Option::WholeNumber(0, 100)},
      {"--delay", "a number of milliseconds", Option::WholeNumber(0, kAny)},
      {"--jitter", "a number of milliseconds", Option::WholeNumber(0, kAny)},
      {"--for", "a process", Option::WholeNumber(1, kAny)},
      {"--write-catalogs", "a folder"},
      {"--quiet"},
      {"--quellin-log-file-path", "a file"},
      {"--quellin-file-log-level", "Trace, Debug, Info, Warning or Error",
       [](const std::string& text) { return quellin::ParseLogLevel(text).has_value(); }},
      {"--quellin-"}};
  for (const char* name : {"--backend-port", "--content-port", "--api-port", "--port",
                           "--cloud-port", "--voice-port", "--assistant-port"}) {
    // 0 is allowed, and 65535 is the most that the cast in Port() can hold.
    options.push_back({name, "a port from 0 to 65535", Option::WholeNumber(0, 65535)});
  }
  // Kept in a variable so that begin and end belong to the same list. It must have at least one
  // entry, as the first is skipped.
  const auto all = CommandLine::All();
  engine::CheckOptions({all.begin() + 1, all.end()}, options);
}

// An option that is missing and a text that is no number both give `otherwise`; wrong input has to
// be reported earlier, by CheckCommandLine.
int Number(std::string_view option, int otherwise = 0) {
  const auto text = CommandLine::Value(option);
  return text ? engine::ParseNumber<int>(*text).value_or(otherwise) : otherwise;
}
// The cast keeps the low 16 bits: 70000 would become 4464 here, had the check not turned it away.
std::uint16_t Port(std::string_view option, int otherwise = 0) {
  return static_cast<std::uint16_t>(Number(option, otherwise));
}

/// Signals are waited for; the threads that start from now on leave them alone. An interruption
/// reaches all programs of a terminal: if there is an owner, he decides what comes of it.
sigset_t HoldSignals(bool hasOwner) {
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGTERM);
  if (hasOwner) {
    // SIGINT stays out of the set here, so with an owner the wait in main ends by SIGTERM alone.
    std::signal(SIGINT, SIG_IGN);
  } else {
    sigaddset(&signals, SIGINT);
  }
  // sigwait needs its signals blocked in all threads. If one left them open, the default action
  // could end the process there, and the servers' destructors would not run.
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  return signals;
}

// Reads RuntimeSettings and Folders, so main sets up both before. The loss comes in percent and is
// kept as a share: 5 becomes 0.05, where a division by a whole 100 would give 0.
WorldServers::Settings ReadSettings() {
  const auto& usual = quellin::RuntimeSettings::Instance();
  return {.ports = {.backend = Port("--backend-port", WorldPorts::kUsualBackend),
                    .content = Port("--content-port", WorldPorts::kUsualContent),
                    .rooms = Port("--api-port", usual.apiPort),
                    .replication = Port("--port", usual.localRoomsUDPPort),
                    .cloud = Port("--cloud-port", WorldPorts::kUsualCloud),
                    .voice = Port("--voice-port", WorldPorts::kUsualVoice),
                    .assistant = Port("--assistant-port", WorldPorts::kUsualAssistant)},
          .address = CommandLine::Value("--address").value_or("127.0.0.1"),
          .assets = ASSETS,
          .data = engine::Folders::Persistent() + "/local/backend.json",
          .network = {.lossRate = Number("--loss") / 100.0,
                      .delay = std::chrono::milliseconds(Number("--delay")),
                      .jitter = std::chrono::milliseconds(Number("--jitter"))}};
}

/// Where others find the world, and what a firewall must let through to it.
void TellAddress(const std::string& address, const WorldPorts& ports) {
  // These two mean all interfaces and are nothing that another machine could connect to, so only
  // the port is told.
  const bool isForAll = address == "0.0.0.0" || address == "::";
  const auto place = isForAll ? quellin::TextOf("port ", ports.backend, " of this machine")
                              : engine::HostAndPort(address, ports.backend);
  engine::LogInfo("A world at " + place + ". Ctrl-C ends.");
  if (address.starts_with("127.") || address == "::1") return;
  // The replication port stands here twice because rooms use it over TCP and UDP. The cloud's port
  // is left out, as it serves this machine only.
  engine::LogInfo(quellin::TextOf("A firewall must let through TCP ", ports.backend, ", ",
                                  ports.content, ", ", ports.rooms, ", ", ports.replication, ", ",
                                  ports.assistant, " and UDP ", ports.replication, ", ",
                                  ports.voice, "."));
}

// Returns the exit status of the program. The files go to standard output, one on each line, and a
// failure to standard error, so the list can be piped on.
int WriteCatalogs(const std::string& folder) {
  try {
    for (const auto& file : zevrin::local::ServedSpaces::WriteCatalogs(folder)) {
      std::puts(file.c_str());
    }
    return 0;
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "The catalogs can't be written: %s\n", failure.what());
    return 1;
  }
}

}  // namespace

int main() {
  // Asked before the check, so that help and version are given even next to an option that would
  // be refused.
  if (CommandLine::Has("--help")) {
    std::fputs(kHelp, stdout);
    return 0;
  }
  if (CommandLine::Has("--version")) {
    std::puts("Zevrin's local-server " VERSION);
    return 0;
  }
  try {
    CheckCommandLine();
  } catch (const engine::UsageError& mistake) {
    std::fprintf(stderr, "%s\n", mistake.what());
    return mistake.kExitStatus;
  }
  if (const auto folder = CommandLine::Value("--write-catalogs")) return WriteCatalogs(*folder);
  // 0 means that there is no owner. The check takes process numbers from 1 up, so none is mistaken
  // for it.
  const int owner = Number("--for");
  const sigset_t signals = HoldSignals(owner != 0);
  if (owner) engine::ChildProcess::EndWithParent(owner);

  if (CommandLine::Has("--quiet")) engine::Console::ShowFrom(engine::LogLevel::Error);
  engine::Folders::SetProgram("zevrin");
  engine::Folders::SetAssets(ASSETS);
  quellin::RuntimeSettings::Load();
  const auto settings = ReadSettings();
  try {
    if (!owner) engine::Folders::CheckWritable();
    const WorldServers servers(settings);
    // Asked of the running servers and not of the settings: for a port given as 0 the system picks
    // one, which is known only once it is bound.
    const auto ports = servers.Ports();
    if (owner) {
      std::puts(WriteJson(engine::ToJson(ports)).c_str());
      // Output to a pipe is held in a buffer, so without this the owner would wait for ports that
      // haven't left the process.
      std::fflush(stdout);
    } else {
      TellAddress(settings.address, ports);
    }
    int signal = 0;
    // The main thread stays here until one of the held signals comes. `servers` is then destroyed
    // at the end of the block, and main returns 0.
    sigwait(&signals, &signal);
  } catch (const std::exception& failure) {
    engine::LogError(quellin::TextOf("The server cannot start: ", failure));
    return 1;
  }
}

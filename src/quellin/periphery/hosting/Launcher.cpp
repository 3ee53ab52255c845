#include "quellin/periphery/hosting/Launcher.h"

#include <filesystem>
#include <stdexcept>

#include "engine/platform/Application.h"
#include "engine/platform/Folders.h"
#include "engine/text/Texts.h"

namespace quellin::periphery::hosting {
namespace {

std::string StreamingAsset(std::string_view name) {
  return std::filesystem::absolute(engine::Folders::Streaming()) / name;
}

/// Between double quotes, so that SplitArguments() gives the same text back.
std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  std::size_t backslashes = 0;  // directly before
  for (const char c : text) {
    if (c == '"') quoted.append(backslashes + 1, '\\');
    backslashes = c == '\\' ? backslashes + 1 : 0;
    quoted += c;
  }
  return quoted.append(backslashes, '\\') + '"';
}

template <class Number>
std::string UnlessZero(std::string_view option, Number value) {
  return value == 0 ? "" : TextOf(" ", option, " ", value);
}

}  // namespace

std::string StandaloneLauncherConfig::ExecutablePath() const {
  return StreamingAsset("replication-server");
}
std::vector<std::string> StandaloneLauncherConfig::GatherSchemaPaths() const {
  return {StreamingAsset("combined.schema")};
}

std::shared_ptr<IReplicationServer> Launcher::Create(const ReplicationServerConfig& config,
                                                     std::string_view additionalArguments) {
  if (platform != engine::Platform::Desktop) {
    throw std::logic_error(
        "Console builds require special integration for client hosting. Please contact the quellin "
        "team for details.");
  }
  NlProcessStartupInfo info(ConfigProvider->ExecutablePath(),
                            GenerateArguments(config, additionalArguments));
  info.raiseOnExit = true;
  info.environmentVariables["QUELLIN_ENGINE_VERSION"] = engine::Application::Version();
  auto process = std::make_unique<NlProcess>(std::move(info));
  if (process->IsProcessAlreadyRunning()) throw std::runtime_error("RS is already running.");
  return std::make_shared<ReplicationServer>(std::move(process));
}

std::shared_ptr<IReplicationServer> Launcher::Start(const ReplicationServerConfig& config,
                                                    bool startInTerminal,
                                                    std::string_view additionalArguments) {
  auto arguments = SplitArguments(GenerateArguments(config, additionalArguments));
  if (startInTerminal) throw std::runtime_error("Running in a terminal is not supported.");
  const auto server =
      std::make_shared<ReplicationServer>(ConfigProvider->ExecutablePath(), std::move(arguments));
  if (!server->Start()) throw std::runtime_error("Failed to start the Replication Server.");
  return server;
}

std::string Launcher::ToCommand(const ReplicationServerConfig& config,
                                std::string_view additionalArguments) {
  return Quoted(ConfigProvider->ExecutablePath()) + " " +
         GenerateArguments(config, additionalArguments);
}

std::string Launcher::GenerateArguments(const ReplicationServerConfig& config,
                                        std::string_view additionalArguments) {
  const bool isWorld = config.mode == Mode::World;
  if (!isWorld && config.mode != Mode::Rooms) throw std::invalid_argument("Unsupported mode");
  std::string text =
      TextOf(isWorld ? "world" : "rooms", " --api-port ", config.apiPort, " --udp-port ",
             config.udpPort, " --signalling-port ", config.signallingPort, " --send-frequency ",
             config.sendFrequency, " --recv-frequency ", config.receiveFrequency);
  text += UnlessZero("--ping-port", config.pingPort);
  text += isWorld ? " --schema " : " --default-schema ";
  text += Quoted(JoinText(ConfigProvider->GatherSchemaPaths(), ","));
  if (isWorld && config.useDebugStreams) text += " --debug-streams";
  if (config.disableThrottling) text += " --disable-throttling";
  if (config.disconnectTimeout) text += TextOf(" --disconnect-timeout ", *config.disconnectTimeout);
  text += TextOf(GenerateLogTargetArguments(config.logTargets), " ", additionalArguments);
  text += UnlessZero("--auto-shutdown-timeout-ms", config.autoShutdownTimeout);
  if (HasFeatures(config.hostAuthority)) {
    text += " --host-authority-features " + GetCommaSeparatedFeatures(config.hostAuthority);
  }
  text += UnlessZero("--max-entities", config.maxEntities);
  return text + UnlessZero("--max-queries-per-client", config.maxQueriesPerClient);
}

std::string Launcher::GenerateLogTargetArguments(const std::vector<LogTargetConfig>& logTargets) {
  std::string text;
  for (const auto& [target, format, logLevel, filePath] : logTargets) {
    text += " --log-target " + engine::ToLower(TextOf(target, ":", format, ":", logLevel));
    if (target != LogTarget::File) continue;
    if (filePath.empty()) throw std::invalid_argument("Missing FilePath for file log target");
    text += ":" + Quoted(filePath);
  }
  return text;
}

}  // namespace quellin::periphery::hosting

#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/platform/Device.h"
#include "quellin/foundation/HostAuthority.h"
#include "quellin/periphery/hosting/ReplicationServer.h"

namespace quellin::periphery::hosting {

enum class Mode { World, Rooms };
enum class LogTarget { Console, File };
enum class LogFormat { Plain, Colored, JSON };
BOOST_DESCRIBE_ENUM(LogTarget, Console, File)
BOOST_DESCRIBE_ENUM(LogFormat, Plain, Colored, JSON)

/// Somewhere that the server logs to.
struct LogTargetConfig {
  LogTarget target = LogTarget::Console;
  LogFormat format = LogFormat::Plain;
  LogLevel logLevel = LogLevel::Trace;
  std::string filePath = {};  // of a file
};

/// What the server is told at its start.
struct ReplicationServerConfig {
  Mode mode = Mode::World;
  std::uint16_t apiPort = 0;
  std::uint16_t udpPort = 0;
  std::uint16_t signallingPort = 0;
  std::uint16_t pingPort = 0;  // 0: none
  int sendFrequency = 0;       // packets a second
  int receiveFrequency = 0;
  bool disableThrottling = false;
  std::optional<std::uint32_t> disconnectTimeout = {};  // none: the server's own
  std::vector<LogTargetConfig> logTargets = {};
  bool useDebugStreams = false;  // in a world only
  int autoShutdownTimeout = 0;   // milliseconds; 0: none
  HostAuthority hostAuthority{};
  std::uint32_t maxEntities = 0;  // 0: the server's own, as below
  std::uint32_t maxQueriesPerClient = 0;
};

/// Where the server's executable and its schema lie.
class IConfigProvider {
 public:
  virtual ~IConfigProvider() = default;
  virtual std::string ExecutablePath() const = 0;
  virtual std::vector<std::string> GatherSchemaPaths() const = 0;
};

/// Among the program's streaming assets.
class StandaloneLauncherConfig final : public IConfigProvider {
 public:
  std::string ExecutablePath() const override;
  std::vector<std::string> GatherSchemaPaths() const override;
};

/// Runs a replication server beside this program, so that it can host others.
///
///   const auto server = Launcher::Create({.mode = Mode::Rooms, .apiPort = 64001, ...});
///   server->OnLog.Add(...);
///   server->Start();
///
/// All throw std::invalid_argument for a configuration that can't be told to the server.
class Launcher {
 public:
  static inline std::shared_ptr<IConfigProvider> ConfigProvider =
      std::make_shared<StandaloneLauncherConfig>();
  /// What the program really runs on, whatever it takes itself for.
  static inline engine::Platform platform = engine::Platform::Desktop;

  /// A server that has not been started. Throws std::logic_error anywhere but on a desktop, and
  /// std::runtime_error while another one runs.
  static std::shared_ptr<IReplicationServer> Create(const ReplicationServerConfig& config,
                                                    std::string_view additionalArguments = {});
  /// One that runs already, also beside another. Throws std::runtime_error when it can't be
  /// started, as in a terminal.
  static std::shared_ptr<IReplicationServer> Start(const ReplicationServerConfig& config,
                                                   bool startInTerminal = false,
                                                   std::string_view additionalArguments = {});

  static std::string ToCommand(const ReplicationServerConfig& config,
                               std::string_view additionalArguments = {});
  static std::string GenerateArguments(const ReplicationServerConfig& config,
                                       std::string_view additionalArguments = {});
  static std::string GenerateLogTargetArguments(const std::vector<LogTargetConfig>& logTargets);
};

}  // namespace quellin::periphery::hosting

#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "quellin/foundation/Logger.h"
#include "quellin/foundation/TransportType.h"

namespace quellin {

/// What the command line tells a simulator: an instance of the application that runs on a server
/// and simulates in place of a player. Options that are missing or unreadable give the value beside
/// them.
class SimulatorUtility {
 public:
  enum class Type { Undefined, World, Rooms };
  BOOST_DESCRIBE_NESTED_ENUM(Type, Undefined, World, Rooms)

  static Type SimulatorType();                 // Undefined
  static std::optional<std::string> Region();  // none
  static std::optional<std::string> Ip();      // none
  static int Port();                           // 0
  static int RoomId();                         // -1
  static std::uint64_t UniqueRoomId();         // 0
  static std::uint64_t WorldId();              // 0
  static int HttpServerPort();                 // -1
  static std::optional<std::string> AuthToken();

  // These are in Base64 and throw when they cannot be decoded.
  static std::string Payload();
  static std::vector<std::string> RoomTags();
  static std::map<std::string, std::string> RoomKV();

  static bool HasSimulatorCommandLineParameter();
  /// Started as a simulator, or made one by SetIsSimulator().
  static bool IsSimulator();
  static void SetIsSimulator(bool isSimulator);
  static bool IsCloudSimulator();
  /// The program runs without a picture.
  static bool IsInvokedInCommandLine();

  /// Whether all who use the cloud in this process share one set of credentials.
  static bool UseSharedCloudCredentials();

  /// Simulators in the cloud can be reached by UDP alone.
  static TransportType EnsureCorrectCloudSimulatorTransport(const Logger& logger,
                                                            TransportType transportType);

  // Code may change the options, all but the simulator's type. Main thread only.
  static std::optional<std::string> GetArgument(std::string_view option);
  /// Throws for an option that is there already.
  static void SetArgument(std::string_view option, std::string value);
  /// Whether it was there.
  static bool RemoveArgument(std::string_view option);

  /// All of it but the token itself.
  static std::string ToString();
};

}  // namespace quellin

#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/json/JsonForm.h"
#include "quellin/foundation/Constants.h"
#include "quellin/foundation/LogSettings.h"
#include "quellin/foundation/SchemaAsset.h"
#include "quellin/foundation/TransportType.h"

namespace quellin {

/// What this build was made from and for.
struct VersionInfo {
  std::string sdk;       // the replication layer
  std::string engine;    // the replication server that it expects
  std::string docsSlug;  // its documentation
};
BOOST_DESCRIBE_STRUCT(VersionInfo, (), (sdk, engine, docsSlug))

/// How the local replication server is watched for threads that something has suspended.
struct ThreadResumerSettings {
  static inline bool SteamDetected = false;

  bool enabled = SteamDetected;
  std::uint32_t searchIntervalMs = 50;
  std::uint32_t longSearchWarnThresholdMs = 50;
  bool warnOnSuspension = true;
};
BOOST_DESCRIBE_STRUCT(ThreadResumerSettings, (),
                      (enabled, searchIntervalMs, longSearchWarnThresholdMs, warnOnSuspension))

/// The settings of the replication layer. There is one set for the program, loaded at its start;
/// tests and clients may be given others.
struct RuntimeSettings {
  log::Settings logSettings;
  std::string schemaID;
  std::vector<SchemaAsset> schemas;
  std::optional<VersionInfo> versionInfo;
  std::string rsVersionOverride;              // in place of the version record's server
  std::string sdkVersionBuildMetadata;        // stands behind the layer's version
  std::string storedSdkVersionBuildMetadata;  // takes its place when the settings are loaded

  // The cloud project.
  std::string runtimeKey;
  std::string organizationID;
  std::string organizationName;
  std::string projectID;
  std::string projectName;
  std::string simulatorSlug;    // the name of the simulator build
  std::string playApiEndpoint;  // empty: the usual one
  std::string onlineDashboard = "https://dashboard.quellin.example";  // where it is set up

  std::string localDevelopmentSecret;               // signs the tokens for servers on this machine
  std::string localApiToken = "sandbox-tokenplay";  // opens the interface of local servers
  std::string localRoomSecret = "roomCodex";        // of rooms that are made there
  std::string localHost{Constants::localHost};
  int localWorldUDPPort = Constants::localWorldUDPPort;
  int localWorldWebPort = Constants::localWorldWebPort;
  int localRoomsUDPPort = Constants::localRoomsUDPPort;
  int localRoomsWebPort = Constants::localRoomsWebPort;
  int apiPort = Constants::apiPort;
  int worldsAPIPort = Constants::worldsApiPort;
  int remoteWebPort = Constants::remoteWebPort;  // of cloud servers, for browsers
  int pingPort = Constants::pingPort;

  TransportType transportType = TransportType::UDPWithTCPFallback;
  TransportConfiguration transportConfiguration = TransportConfiguration::Default;
  bool useDebugStreams = false;
  bool disableKeepAlive = false;
  int defaultAuthorityTransferType = 2;  // 0 none, 1 on request, 2 by stealing
  bool simulatorLockTargetFramerate = true;
  int simulatorTargetFramerate = 30;
  ThreadResumerSettings threadResumer;

  /// Addresses of the cloud's play API. Only a server on this machine is spoken to in the clear.
  std::string ApiEndpoint() const;
  std::string WebSocketEndpoint() const;

  std::string RsVersion() const;
  std::string SdkVersion() const;
  std::string CombinedSchemaText() const;

  /// The usual hosts and ports again.
  void Reset();
  void Store() { storedSdkVersionBuildMetadata = sdkVersionBuildMetadata; }
  void ClearStore() { storedSdkVersionBuildMetadata.clear(); }

  /// The program's settings. Throws when none are loaded.
  static RuntimeSettings& Instance();
  static RuntimeSettings* TryGet();

  /// Takes the program's settings from its assets: "quellin/settings.json".
  static void Load();
  /// Makes settings the program's, with what the command line says about them.
  static void SetInstance(RuntimeSettings settings);
};
BOOST_DESCRIBE_STRUCT(RuntimeSettings, (),
                      (logSettings, schemaID, schemas, versionInfo, rsVersionOverride,
                       sdkVersionBuildMetadata, storedSdkVersionBuildMetadata, runtimeKey,
                       organizationID, organizationName, projectID, projectName, simulatorSlug,
                       playApiEndpoint, onlineDashboard, localDevelopmentSecret, localApiToken,
                       localRoomSecret, localHost, localWorldUDPPort, localWorldWebPort,
                       localRoomsUDPPort, localRoomsWebPort, apiPort, worldsAPIPort, remoteWebPort,
                       pingPort, transportType, transportConfiguration, useDebugStreams,
                       disableKeepAlive, defaultAuthorityTransferType, simulatorLockTargetFramerate,
                       simulatorTargetFramerate, threadResumer))

}  // namespace quellin

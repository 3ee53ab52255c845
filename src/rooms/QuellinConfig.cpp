/*
 * Turns a host's JSON into a QuellinConfigData and gives the usable values to the
 * QuellinRoomLauncher on the same object, the limit first, then address and port. A second
 * component sets one flag on the bridge beside it.
 */
#include "rooms/QuellinConfig.h"

#include "engine/core/Console.h"
#include "engine/json/JsonForm.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "rooms/QuellinRoomLauncher.h"

namespace zevrin::rooms {

using engine::Format, engine::LogInfo;

void QuellinConfig::ApplyConfigJSON(const std::string& json) {
  const auto config = engine::FromJson<QuellinConfigData>(engine::ParseJson(json));
  auto& launcher = Owner().Need<QuellinRoomLauncher>();
  LogInfo("[QuellinConfig] config loaded:\n" + json);
  // A missing limit counts as 0 here, so none, 0 and -3 alike leave both limits untouched.
  if (config.UserRoomLimit.value_or(0) > 0) {
    LogInfo(Format("[QuellinConfig] maxPlayers: {0}", *config.UserRoomLimit));
    launcher.UserRoomLimit = QuellinRoomLauncher::usualRoomLimit = *config.UserRoomLimit;
  }
  if (config.ServerURL.empty()) return;
  LogInfo("[QuellinConfig] serverURL: " + config.ServerURL);
  launcher.SetReplicationServerAddress(config.ServerURL);
  // The address has been handed over by now: without a port of at least 1 the launcher keeps its
  // port.
  if (config.ServerPort < 1) return;
  LogInfo(Format("[QuellinConfig] serverPort: {0}", config.ServerPort));
  launcher.SetReplicationServerRoomsAPIPort(config.ServerPort);
}

void QuellinBridgeExt::ControlTimescale(bool control) {
  LogInfo(Format("Control Timescale: {0}", control));
  engine::Ref(Owner().Get<quellin::bridge::QuellinBridge>())->controlTimeScale = control;
}

}  // namespace zevrin::rooms

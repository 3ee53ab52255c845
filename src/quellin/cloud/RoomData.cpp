/*
 * Turns rooms into endpoints and texts. The name of a room, or of one to be made, is no field of
 * its own but an entry among its key-values.
 */
#include "quellin/cloud/RoomData.h"

#include "quellin/foundation/RuntimeSettings.h"

namespace quellin::cloud {
namespace {

std::string NameIn(const std::map<std::string, std::string>& keyValues) {
  const auto name = keyValues.find("name");
  // A missing name reads the same as an empty one.
  return name == keyValues.end() ? "" : name->second;
}

}  // namespace

std::string RoomHostData::ToString() const {
  return TextOf("Ip: ", ip, ",Port: ", port, ",Region: ", region, ",RSVersion: ", rsVersion);
}

std::string RoomData::RoomName() const {
  return NameIn(kv);
}

Endpoint RoomData::GetRoomEndpointData() const {
  EndpointData data;
  data.host = host.ip;
  data.port = host.port;
  data.authToken = authToken;
  data.roomId = id;
  data.uniqueRoomId = uniqueId;
  data.region = host.region;
  data.simulatorType = "room";
  data.roomSecret = secret;
  // Whether the room is local is judged by its region, not its address; the local port is handed
  // over in both cases.
  return CompleteEndpoint(data, host.region == EndpointData::LocalRegion,
                          RuntimeSettings::Instance().localRoomsUDPPort);
}

std::string RoomData::ToString() const {
  return TextOf(host.ip, ":", host.port, ":", id, " (", connectedPlayers, "/", maxPlayers, ")");
}

std::string RoomCreationOptions::Name() const {
  return NameIn(keyValues);
}

}  // namespace quellin::cloud

#include "quellin/cloud/RoomData.h"

#include "quellin/foundation/RuntimeSettings.h"

namespace quellin::cloud {

std::string RoomData::RoomName() const {
  const auto name = kv.find("name");
  return name == kv.end() ? "" : name->second;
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
  return CompleteEndpoint(data, host.region == EndpointData::LocalRegion,
                          RuntimeSettings::Instance().localRoomsUDPPort);
}

std::string RoomData::ToString() const {
  return TextOf(host.ip, ":", host.port, ":", id, " (", connectedPlayers, "/", maxPlayers, ")");
}

}  // namespace quellin::cloud

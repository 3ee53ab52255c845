#include "app/WorldAddress.h"

#include <stdexcept>

#include "assistant/AssistantServer.h"
#include "commerce/wallet/ExchangeRates.h"
#include "content/AddressablesLoadPathObject.h"
#include "engine/json/JsonForm.h"
#include "engine/web/WebRequest.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "session/BaseZevResponse.h"
#include "session/Environment.h"
#include "voice/rtc/VoiceServer.h"

namespace zevrin::app {

using local::WorldPorts;

namespace {

constexpr double kPatience = 5;  // seconds

WorldAddress& Kept() {
  static auto* world = new WorldAddress;
  return *world;
}

std::string Http(const std::string& host, std::uint16_t port) {
  return "http://" + host + ":" + std::to_string(port);
}

}  // namespace

WorldAddress WorldAddress::Ask(const std::string& server) {
  const auto colon = server.find(':');
  const std::string port =
      colon == server.npos ? std::to_string(WorldPorts::kUsualBackend) : server.substr(colon + 1);
  WorldAddress world{.host = server.substr(0, colon), .ports = {}};
  engine::WebRequest request("GET", "http://" + world.host + ":" + port + WorldPorts::kPath);
  request.SetTimeout(kPatience);
  request.Send();
  request.Await();
  if (request.Result() != engine::WebResult::Success) {
    throw std::runtime_error("There is no world at " + world.host + ":" + port + " (" +
                             request.Error() + ")");
  }
  const auto answer = engine::ParseJson(request.Body());
  world.ports = engine::FromJson<session::ZevResponse<WorldPorts>>(answer).data;
  return world;
}

const WorldAddress& WorldAddress::Used() {
  return Kept();
}

void WorldAddress::Use() const {
  Kept() = *this;
  auto& services = session::Environment::Instance().Current();
  services.apiRequestBaseUrl = services.mapBaseUrl = Http(host, ports.backend);
  commerce::wallet::RatioRequest::serviceAddress = Http(host, ports.backend);
  services.ipLocationUrl = Http(host, ports.backend) + "/json/";
  if (auto* content = content::AddressablesLoadPathObject::defaultLoadPathConfig()) {
    content->BaseURLDefault = Http(host, ports.content);
  }
  auto& rooms = quellin::RuntimeSettings::Instance();
  rooms.localHost = host;
  rooms.apiPort = ports.rooms;
  rooms.localRoomsUDPPort = ports.replication;
  rooms.playApiEndpoint = "http://localhost:" + std::to_string(ports.cloud);
  voice::rtc::VoiceServer::Current() = {host, ports.voice};
  assistant::AssistantServer::Current() = {
      .address = "ws://" + host + ":" + std::to_string(ports.assistant), .botId = "guide"};
}

}  // namespace zevrin::app

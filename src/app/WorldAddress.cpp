/*
 * Finds out where the services of a small world listen and points the rest of the program at them.
 * A text that IsServer() accepts goes to Ask(), which puts one request to that host and builds the
 * address from the answer; Use() then keeps a copy for Used() and writes hosts and ports into the
 * room settings and the Services. RuntimeSettings must be filled before Use(), which copies the
 * project and the key from there.
 */
#include "app/WorldAddress.h"

#include <algorithm>
#include <stdexcept>

#include "app/Services.h"
#include "engine/json/JsonForm.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Pages.h"
#include "engine/text/Numbers.h"
#include "engine/web/Address.h"
#include "engine/web/HostAndPort.h"
#include "engine/web/WebRequest.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "session/BaseZevResponse.h"
#include "session/PlainRequests.h"
#include "ui/AppUIHelper.h"

namespace zevrin::app {

using local::WorldPorts;

namespace {

// Ask() blocks its caller until the request ends, so this also bounds how long a start can hang.
constexpr double kPatience = 5;  // seconds

WorldAddress& Kept() {
  static auto* world = new WorldAddress;
  return *world;
}

/// A browser doesn't tell which language the program speaks, so the address of a page does.
std::string WithLanguage(std::string page, const std::string& backend) {
  const auto language = ui::AppUIHelper::GetLocaleByEnum();
  // The slash keeps a backend at port 80 from matching a page at port 8080.
  if (!page.starts_with(backend + "/") || language.empty()) return page;
  return page + (page.find('?') == page.npos ? "?" : "&") + "lang=" + language;
}

std::string Http(const std::string& host, std::uint16_t port) {
  return "http://" + engine::HostAndPort(host, port);
}

/// "fe80::1" needs no brackets where no port follows.
std::optional<engine::WebAddress> Parse(const std::string& server) {
  // "::1" has two colons and gets brackets, "tower:4711" has one and stays. front() needs a text
  // that isn't empty.
  const bool isBare = server.front() != '[' && std::ranges::count(server, ':') > 1;
  return engine::WebAddress::Parse("http://" + (isBare ? '[' + server + ']' : server));
}

}  // namespace

std::string WorldAddress::Server() const {
  return engine::HostAndPort(host, ports.backend);
}

WorldAddress WorldAddress::Ask(const std::string& server) {
  const auto address = Parse(server);
  // "tower:4711" ends with ":4711" and keeps that port; a plain "tower" gets the usual one.
  const bool hasPort = address->authority.ends_with(':' + address->port);
  const std::uint16_t port =
      hasPort ? *engine::ParseNumber<std::uint16_t>(address->port) : WorldPorts::kUsualBackend;
  WorldAddress world{.host = address->host, .ports = {}, .isOwn = false};
  engine::WebRequest request("GET", Http(world.host, port) + WorldPorts::kPath);
  request.SetTimeout(kPatience);
  request.Send();
  request.Await();
  const auto answer = session::ObjectIn(request);
  world.ports = engine::FromJson<session::ZevResponse<WorldPorts>>(answer).data;
  const bool hasSucceeded = request.Result() == engine::WebResult::Success;
  if (!hasSucceeded || world.ports.backend == 0) {
    throw std::runtime_error("There is no world at " + engine::HostAndPort(world.host, port) +
                             " (" + (hasSucceeded ? "something else answers" : request.Error()) +
                             ")");
  }
  // Whom it names as its backend gets the account that is kept for the one that was asked.
  world.ports.backend = port;
  return world;
}

// The test for an empty text has to come first, because Parse() looks at the first character.
// "tower:" is refused for its missing port, while "fe80::" is a whole address.
bool WorldAddress::IsServer(const std::string& text) {
  return !text.empty() && text.find_first_of("/?#@") == text.npos &&
         (!text.ends_with(':') || text.ends_with("::")) && Parse(text);
}

// The reference stays valid, but its content changes with the next Use().
const WorldAddress& WorldAddress::Used() {
  return Kept();
}

void WorldAddress::Use() const {
  Kept() = *this;
  auto& rooms = quellin::RuntimeSettings::Instance();
  rooms.localHost = host;
  rooms.apiPort = ports.rooms;
  rooms.localRoomsUDPPort = ports.replication;

  const std::string backend = Http(host, ports.backend);
  // Whatever isn't set below stays as the file has it.
  Services services = Services::Read(engine::Folders::Assets() + "/services.json");
  services.isSmallWorld = true;
  services.environment->apiRequestBaseUrl = services.environment->mapBaseUrl = backend;
  services.environment->brinElApiURL = backend + "/partner";
  services.environment->ipLocationUrl = backend + "/json/";
  services.environment->termsOfSaleLink = backend + "/terms";
  services.environment->privacyPolicyLink = backend + "/privacy";
  services.exchangeRatesUrl = backend;
  services.content.BaseURL = Http(host, ports.content);
  services.cloud = {.playApiEndpoint = Http("localhost", ports.cloud),
                    .projectID = rooms.projectID,
                    .runtimeKey = rooms.runtimeKey};
  services.voice = {host, ports.voice};
  services.assistant = {.address = "ws://" + engine::HostAndPort(host, ports.assistant),
                        .botId = "guide"};
  services.Use();
  // The backend is captured by value, since the function is kept after this call has returned.
  engine::ChangePages(
      [backend](std::string page) { return WithLanguage(std::move(page), backend); });
  if (!isOwn) services.KeepApart();
}

}  // namespace zevrin::app

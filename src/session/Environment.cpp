/*
 * Keeps the current EnvironmentConfig and judges addresses by it. ApiUrl, IsOwnService and
 * MayLoadFrom read it anew at each call, so SetCurrent affects them all from then on. MayLoadFrom
 * accepts what IsOwnService does, if it is http or https, and the mediaHosts besides.
 */
#include "session/Environment.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/text/Texts.h"
#include "engine/web/Address.h"

namespace zevrin::session {

using engine::EqualIgnoringCase, engine::WebAddress;

namespace {

bool BelongsTo(const WebAddress& address, const std::string& serviceUrl) {
  const auto service = WebAddress::Parse(serviceUrl);
  // The whole host has to match, so a subdomain of a service doesn't count as the service. A
  // service URL that can't be parsed matches nothing.
  return service && service->scheme == address.scheme && service->port == address.port &&
         EqualIgnoringCase(service->host, address.host);
}

bool LiesAt(const WebAddress& address, const std::string& host) {
  return EqualIgnoringCase(host, address.host) || EqualIgnoringCase(host, address.authority) ||
         EqualIgnoringCase(host, address.host + ':' + address.port);
}

}  // namespace

Environment::Environment() : config_(&engine::Assets::Make<EnvironmentConfig>("Environment")) {}

Environment& Environment::Instance() {
  static Environment instance;
  return instance;
}

void Environment::SetDevConfig() {
  engine::LogInfo("[Environment] SetDevConfig");
}

void Environment::SetProdConfig() {
  engine::LogInfo("[Environment] SetProdConfig");
}

std::string ApiUrl(std::string_view path) {
  // Joined as they are, so the path has to bring its own leading slash.
  return Environment::Instance().Current().apiRequestBaseUrl + std::string(path);
}

bool IsOwnService(std::string_view url) {
  const auto& own = Environment::Instance().Current();
  const auto address = WebAddress::Parse(url);
  return address && (BelongsTo(*address, own.apiRequestBaseUrl) ||
                     BelongsTo(*address, own.brinElApiURL) || BelongsTo(*address, own.mapBaseUrl));
}

bool MayLoadFrom(std::string_view url) {
  const auto address = WebAddress::Parse(url);
  // LiesAt doesn't look at the scheme, so it has to be checked here.
  if (!address || (address->scheme != "http" && address->scheme != "https")) return false;
  return IsOwnService(url) ||
         std::ranges::any_of(Environment::Instance().Current().mediaHosts,
                             [&](const std::string& host) { return LiesAt(*address, host); });
}

}  // namespace zevrin::session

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
  return service && service->scheme == address.scheme && service->port == address.port &&
         EqualIgnoringCase(service->host, address.host);
}

bool LiesAt(const WebAddress& address, const std::string& host) {
  return EqualIgnoringCase(host, address.host) || EqualIgnoringCase(host, address.authority) ||
         EqualIgnoringCase(host, address.host + ':' + address.port);
}

}  // namespace

Environment::Environment() : config_(&engine::Assets::Make<EnvironmentConfig>("Environment")) {
  config_->apiRequestBaseUrl = "https://api.zevrin.example";
  config_->brinElApiURL = "https://partners.zevrin.example/api/v1/quarrow";
  config_->mapBaseUrl = "https://zevrin.example";
  config_->agoraId = "00000000000000000000000000000000";
  config_->otonLink = "https://oton.example/sign-in?lang=en&app=zevrin";
  config_->otonApiLink = "https://api.oton.example/user";
  config_->ipLocationUrl = "https://location.zevrin.example/json/";
  config_->termsOfSaleLink = "https://map.zevrin.example/pdf/ZVN_Terms_of_Sale.pdf";
  config_->privacyPolicyLink = "https://map.zevrin.example/pdf/ZVN_Privacy_Policy.pdf";
}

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
  if (!address || (address->scheme != "http" && address->scheme != "https")) return false;
  return IsOwnService(url) ||
         std::ranges::any_of(Environment::Instance().Current().mediaHosts,
                             [&](const std::string& host) { return LiesAt(*address, host); });
}

}  // namespace zevrin::session

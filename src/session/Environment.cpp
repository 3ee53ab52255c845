#include "session/Environment.h"

#include "engine/core/Console.h"

namespace zevrin::session {

Environment::Environment() : config_(engine::Assets::Make<EnvironmentConfig>("Environment")) {
  config_.apiRequestBaseUrl = "https://api.zevrin.example";
  config_.brinElApiURL = "https://partners.zevrin.example/api/v1/quarrow";
  config_.mapBaseUrl = "https://zevrin.example";
  config_.agoraId = "00000000000000000000000000000000";
  config_.otonLink = "https://oton.example/sign-in?lang=en&app=zevrin";
  config_.otonApiLink = "https://api.oton.example/user";
  config_.ipLocationUrl = "https://location.zevrin.example/json/";
  config_.termsOfSaleLink = "https://map.zevrin.example/pdf/ZVN_Terms_of_Sale.pdf";
  config_.privacyPolicyLink = "https://map.zevrin.example/pdf/ZVN_Privacy_Policy.pdf";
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

}  // namespace zevrin::session

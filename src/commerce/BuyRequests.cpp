#include "commerce/BuyRequests.h"

#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/ReadAnswer.h"
#include "session/ZevConfig.h"

namespace zevrin::commerce {

using engine::Format;
using engine::LogError, engine::LogInfo, engine::LogWarning;
using engine::WebForm, engine::WebRequest;
using session::ApiUrl;
using session::ZevConfig;

namespace {

struct ProductRequest {
  int id = 0;
  int amount = 0;
};
BOOST_DESCRIBE_STRUCT(ProductRequest, (), (id, amount))

struct NFTBuyRequestBody {
  std::vector<ProductRequest> products;
  std::string driver;
  std::string email;
};
BOOST_DESCRIBE_STRUCT(NFTBuyRequestBody, (), (products, driver, email))

}  // namespace

std::string WireName(PaymentDriver driver) {
  return engine::ToLower(engine::ToText(driver));
}

std::string WireNameOrBalance(PaymentDriver driver) {
  return driver == PaymentDriver::Zvn ? "balance" : WireName(driver);
}

std::string NFTBuyApiRequest::CreateUrl() {
  return ApiUrl(productsAmount > 0 ? "/api/v1/products/buy" : "/api/v1/nft/inventory");
}

WebForm NFTBuyApiRequest::CreateForm() {
  LogInfo(Format("NFT buy request Id:{0} driver:{1}", Id, WireName(Driver)), this);
  WebForm form{{"id", std::to_string(Id)}, {"driver", WireNameOrBalance(Driver)}};
  if (Amount != 0) form.Add("amount", Amount);
  if (!Source.empty()) form.Add("source", Source);
  return form;
}

WebRequest NFTBuyApiRequest::CreateRequest() {
  if (productsAmount < 1) return BuyRequestWithDriver::CreateRequest();
  const auto& profile = ZevConfig::userProfile();
  const NFTBuyRequestBody body{
      {{Id, productsAmount}}, WireName(Driver), profile ? profile->email : ""};
  WebRequest request("POST", CreateUrl());
  request.SetBody(WriteJson(engine::ToJson(body)), "application/json");
  return request;
}

WebForm ProductBuyApiRequest::CreateForm() {
  const std::string driver = WireName(Driver);
  LogInfo(Format("Product buy request Id:{0} amount:{1} driver:{2}", Id, amount, driver), this);
  return {{"id", std::to_string(Id)}, {"amount", std::to_string(amount)}, {"driver", driver}};
}

std::string HouseAndGroundBuyApiRequest::CreateUrl() {
  LogInfo("[HouseAndGroundBuyApiRequest] CreateUrl /api/v1/house-and-ground/buy", this);
  return ApiUrl("/api/v1/house-and-ground/buy");
}

WebForm HouseAndGroundBuyApiRequest::CreateForm() {
  const auto& profile = ZevConfig::userProfile();
  return {{"product_id", std::to_string(ProductId)},
          {"account", "account-" + std::to_string(profile ? profile->user_id : 0)}};
}

WebForm ZVNBuyApiRequest::CreateForm() {
  const std::string driver = WireName(Driver);
  LogInfo(Format("ZVN buy request for amount:{0} driver:{1}", Amount, driver), this);
  return {{"driver", driver}, {"amount", std::to_string(Amount)}};
}

void ZevBuyNFTRequest::Buy(int id) {
  if (purchase_.IsRunning()) {
    return LogWarning("[ZevBuyNFTRequest] already in progress!", this);
  }
  purchase_ = StartRoutine(Purchase(id));
}

engine::Routine ZevBuyNFTRequest::Purchase(int id) {
  WebRequest request("POST", ApiUrl("/api/v1/nft/inventory"), {{"id", std::to_string(id)}});
  session::AddBearer(request);
  LogInfo("[ZevBuyNFTRequest] sent request", this);
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() != engine::WebResult::Success) {
    LogError("[ZevBuyNFTRequest] " + request.Error(), this);
    OnError.Raise(request.Error());
  } else if (const auto answer = session::ReadAnswer<NFTPurchaseResponse>(request)) {
    Take(*answer);
  } else {
    OnError.Raise("The answer can't be read");
  }
  LogInfo("[ZevBuyNFTRequest] finished", this);
}

void ZevBuyNFTRequest::Take(const NFTPurchaseResponse& response) {
  if (!response.data.IsRefused()) return OnSuccess.Raise();
  const std::string& message = response.data.message;
  LogError("[ZevBuyNFTRequest] response.data.message: " + message, this);
  if (message.starts_with("already owned")) {
    OnAlreadyOwnerError.Raise("Item already owned");
  } else {
    OnError.Raise(message);
  }
}

}  // namespace zevrin::commerce

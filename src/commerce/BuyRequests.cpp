/*
 * Builds the requests that place orders and reads the orders out of their answers. A request class
 * supplies an address and a form, in which the payment driver appears under its wire name. On the
 * way back OrderIn extracts the order, and where its id is 0, JudgeNoOrder decides between a
 * refusal and an unknown outcome. ZevBuyNFTRequest goes its own way: it runs its purchase as a
 * transaction and turns the outcome into one of three events.
 */
#include "commerce/BuyRequests.h"

#include "engine/platform/Pages.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::commerce {

using engine::Format;
using engine::LogInfo, engine::LogWarning;
using engine::WebForm, engine::WebRequest;
using session::ApiUrl;
using session::ZevConfig;

namespace {

struct ProductRequest {
  int id = 0;
  int amount = 0;
};
// ToJson takes the keys from the names listed here, so renaming a field changes the body that is
// sent.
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

// The catalogue and cart forms use this name; the product and top-up forms send the plain WireName
// even for Zvn.
std::string WireNameOrBalance(PaymentDriver driver) {
  return driver == PaymentDriver::Zvn ? "balance" : WireName(driver);
}

namespace {

/// That for a house stands in the answer itself, all others in its data.
engine::Json OrderTextIn(const WebRequest& request) {
  // An answer {"data":{"id":7}} yields {"id":7}, while {"id":7} is taken whole. Data that isn't an
  // object is passed over in the same way.
  const auto answer = session::ObjectIn(request);
  return answer["data"].IsObject() ? answer["data"] : answer;
}

}  // namespace

BuyInfo OrderIn(const WebRequest& request) {
  return engine::FromJson<BuyInfo>(OrderTextIn(request));
}

// Expects an answer in which OrderIn found no id. With {"data":{"id":0},"message":"sold out"} the
// id marks a refusal, and as data holds no message, the reason is taken from the outer one: "sold
// out".
void JudgeNoOrder(const WebRequest& request, session::Outcome& outcome) {
  const auto answer = OrderTextIn(request);
  const bool isRefused = answer.Find("id") || answer.Find("message");
  outcome.kind = isRefused ? session::Outcome::Refused : session::Outcome::Unknown;
  outcome.error = "There is no order";
  if (!isRefused) return;
  outcome.reason = answer["message"].Text();
  if (outcome.reason.empty()) outcome.reason = session::ObjectIn(request)["message"].Text();
}

// An order without a payment address opens no page but is followed all the same.
void SeeThroughAlone(const BuyInfo& order) {
  if (!order.payment_url.empty()) engine::OpenPage(order.payment_url);
  NftPurchaseStatusCheck::FollowAlone(order.id, true);
}

// Splits at the same point as CreateRequest() and Kind(): from 1 upwards it is a product. The
// three must change together, or a body would go to the wrong address.
std::string NFTBuyApiRequest::CreateUrl() {
  return ApiUrl(productsAmount > 0 ? "/api/v1/products/buy" : "/api/v1/nft/inventory");
}

WebForm NFTBuyApiRequest::CreateForm() {
  LogInfo(Format("NFT buy request Id:{0} driver:{1}", Id, WireName(Driver)), this);
  WebForm form{{"id", std::to_string(Id)}, {"driver", WireNameOrBalance(Driver)}};
  // An amount of 0 counts as not given, and the field is left out.
  if (Amount != 0) form.Add("amount", Amount);
  if (!Source.empty()) form.Add("source", Source);
  return form;
}

WebRequest NFTBuyApiRequest::CreateRequest() {
  if (productsAmount < 1) return BuyRequestWithDriver::CreateRequest();
  const auto& profile = ZevConfig::userProfile();
  // Id 12 with productsAmount 3 becomes one entry {"id":12,"amount":3} in products. Without a
  // profile the email is empty.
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
    LogWarning("[ZevBuyNFTRequest] already in progress!", this);
    return RefuseMeanwhile();
  }
  // Set only past the check above, because Ordered() names the purchase by it and a running one
  // must keep its own id.
  id_ = id;
  const WebForm form{{"id", std::to_string(id)}};
  LogInfo("[ZevBuyNFTRequest] sent request", this);
  const auto request =
      session::BearerPost(ApiUrl("/api/v1/nft/inventory"), form, session::SpacesMay::Send);
  purchase_ = Transact(*this, request, [this] {
    Finish();
    LogInfo("[ZevBuyNFTRequest] finished", this);
  });
}

void ZevBuyNFTRequest::Finish() {
  if (outcome().IsDone()) return OnSuccess.Raise();
  const std::string error = outcome().error;
  // The label goes into the log only; the comparison below and the listeners get the bare error.
  const char* label = outcome().saysNo ? "response.data.message: " : "";
  session::NoteFailure(outcome(), "[ZevBuyNFTRequest] " + (label + error), this);
  if (error.starts_with("already owned")) {
    OnAlreadyOwnerError.Raise("Item already owned");
  } else {
    OnError.Raise(error);
  }
}

}  // namespace zevrin::commerce

#pragma once
#include "commerce/BuyRecords.h"
#include "commerce/PaymentTypes.h"
#include "session/BaseZevApiRequest.h"

// Requests by which something is bought. Payment handlers fill and send them.

namespace zevrin::commerce {

/// What they have in common where people choose how to pay.
template <class Response>
class BuyRequestWithDriver : public session::BaseZevApiBearerPostRequest<Response> {
 public:
  PaymentDriver Driver = PaymentDriver::Oton;
  bool IsRuRegion = false;  // one of the drivers has prices of its own there

 protected:
  engine::WebRequest CreateRequest() override {
    auto request = session::BaseZevApiBearerPostRequest<Response>::CreateRequest();
    if (IsRuRegion && Driver == PaymentDriver::Odb) request.SetHeader("x-price-ru", "1");
    return request;
  }

  BOOST_DESCRIBE_CLASS(BuyRequestWithDriver, (session::BaseZevApiBearerPostRequest<Response>),
                       (Driver, IsRuRegion), (), ())
};

/// Buys something from the catalogue, or a product when it is told how many of them.
class NFTBuyApiRequest : public BuyRequestWithDriver<NFTBuyResponse> {
 public:
  std::string Source;
  int Amount = 0;
  int Id = 0;
  int productsAmount = 0;

 protected:
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override;
  engine::WebRequest CreateRequest() override;
};
BOOST_DESCRIBE_STRUCT(NFTBuyApiRequest, (BuyRequestWithDriver<NFTBuyResponse>),
                      (Source, Amount, Id, productsAmount))

/// Buys something from the catalogue and pays from the balance at once.
class NFTZvnBuyApiRequest : public session::BaseZevApiBearerPostRequest<NFTPurchaseResponse> {
 public:
  int Id = 0;

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/nft/inventoryZvn"); }
  engine::WebForm CreateForm() override { return {{"id", std::to_string(Id)}}; }
};
BOOST_DESCRIBE_STRUCT(NFTZvnBuyApiRequest,
                      (session::BaseZevApiBearerPostRequest<NFTPurchaseResponse>), (Id))

class ProductBuyApiRequest : public BuyRequestWithDriver<ProductBuyApiResponse> {
 public:
  int Id = 0;
  int amount = 1;

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/products/buy"); }
  engine::WebForm CreateForm() override;
};
BOOST_DESCRIBE_STRUCT(ProductBuyApiRequest, (BuyRequestWithDriver<ProductBuyApiResponse>),
                      (Id, amount))

/// Buys all plots in the cart.
class CartBuyApiRequest : public BuyRequestWithDriver<CartBuyResponse> {
 public:
  std::string Email;

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/cart/buy"); }
  engine::WebForm CreateForm() override {
    return {{"email", Email}, {"driver", WireNameOrBalance(Driver)}};
  }
};
BOOST_DESCRIBE_STRUCT(CartBuyApiRequest, (BuyRequestWithDriver<CartBuyResponse>), (Email))

/// Buys a house with its land.
class HouseAndGroundBuyApiRequest
    : public session::BaseZevApiBearerPostRequest<HouseAndGroundBuyData> {
 public:
  int ProductId = 0;

 protected:
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override;
};
BOOST_DESCRIBE_STRUCT(HouseAndGroundBuyApiRequest,
                      (session::BaseZevApiBearerPostRequest<HouseAndGroundBuyData>), (ProductId))

/// Buys tokens for the balance.
class ZVNBuyApiRequest : public BuyRequestWithDriver<ZVNBuyResponse> {
 public:
  int Amount = 0;

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/balance/top-up"); }
  engine::WebForm CreateForm() override;
};
BOOST_DESCRIBE_STRUCT(ZVNBuyApiRequest, (BuyRequestWithDriver<ZVNBuyResponse>), (Amount))

/// Buys something from the catalogue without a payment handler.
class ZevBuyNFTRequest : public engine::Component {
 public:
  engine::Event<std::string> OnError;
  engine::Event<std::string> OnAlreadyOwnerError;
  engine::Event<> OnSuccess;

  void Buy(int id);
  void Test() { OnSuccess.Raise(); }

 protected:
  void WhenDisabled() override { purchase_.Stop(); }

 private:
  engine::Routine Purchase(int id);
  void Take(const NFTPurchaseResponse& response);

  engine::RunningRoutine purchase_;
};
BOOST_DESCRIBE_STRUCT(ZevBuyNFTRequest, (), (OnError, OnAlreadyOwnerError, OnSuccess, Buy, Test))

}  // namespace zevrin::commerce

#pragma once
#include "commerce/BuyRecords.h"
#include "commerce/NftPurchaseStatusCheck.h"
#include "commerce/PaymentTypes.h"
#include "session/Transaction.h"

// Requests by which something is bought. Payment handlers fill and send them.

namespace zevrin::commerce {

// What an order is of, whichever way it is paid.
constexpr char kCatalogueItem[] = "catalogue item", kProduct[] = "product";

/// The order that an answer names; one without an id if there is none.
BuyInfo OrderIn(const engine::WebRequest& request);

/// An answer without an order refuses it if it says so, by the id 0 or a message, which is the
/// reason.
void JudgeNoOrder(const engine::WebRequest& request, session::Outcome& outcome);

/// Leads on to where an order is paid, and follows it, for somebody who has gone on meanwhile.
void SeeThroughAlone(const BuyInfo& order);

/// Makes an order. An answer that says there is none is a refusal.
template <class Response>
class OrderRequest : public session::TransactionRequest<Response> {
 protected:
  session::Outcome Judge(const engine::WebRequest& request) const override {
    auto judged = session::TransactionRequest<Response>::Judge(request);
    if (judged.IsDone() && OrderIn(request).id == 0) JudgeNoOrder(request, judged);
    return judged;
  }
  /// Otherwise it is paid on a page, and waits among his orders until then.
  virtual bool IsFromBalance() const { return false; }
  const char* RefusalKey() const override {
    return session::KeyOfRefusedPurchase(this->outcome(), this->MayBeDone(), IsFromBalance());
  }
  const char* DoubtKey() const override { return IsFromBalance() ? nullptr : "perhapsordered"; }
  void TakeOrphanedAnswer(const engine::WebRequest& request) override {
    SeeThroughAlone(OrderIn(request));
  }

  BOOST_DESCRIBE_CLASS(OrderRequest, (session::TransactionRequest<Response>), (), (), ())
};

/// What they have in common where people choose how to pay.
template <class Response>
class BuyRequestWithDriver : public OrderRequest<Response> {
 public:
  PaymentDriver Driver = PaymentDriver::Oton;
  bool IsRuRegion = false;  // one of the drivers has prices of its own there

 protected:
  engine::WebRequest CreateRequest() override {
    auto request = OrderRequest<Response>::CreateRequest();
    if (IsRuRegion && Driver == PaymentDriver::Odb) request.SetHeader("x-price-ru", "1");
    return request;
  }
  bool IsFromBalance() const override { return Driver == PaymentDriver::Zvn; }

  BOOST_DESCRIBE_CLASS(BuyRequestWithDriver, (OrderRequest<Response>), (Driver, IsRuRegion), (), ())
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
  std::string Kind() const override { return productsAmount > 0 ? kProduct : kCatalogueItem; }
  std::string Ordered() const override { return std::to_string(Id); }
};
BOOST_DESCRIBE_STRUCT(NFTBuyApiRequest, (BuyRequestWithDriver<NFTBuyResponse>),
                      (Source, Amount, Id, productsAmount))

/// Buys something from the catalogue and pays from the balance at once.
class NFTZvnBuyApiRequest : public session::TransactionRequest<NFTPurchaseResponse> {
 public:
  int Id = 0;

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/nft/inventoryZvn"); }
  engine::WebForm CreateForm() override { return {{"id", std::to_string(Id)}}; }
  std::string Kind() const override { return kCatalogueItem; }
  std::string Ordered() const override { return std::to_string(Id); }
  const char* RefusalKey() const override {
    return session::KeyOfRefusedPurchase(outcome(), MayBeDone());
  }
  const char* SuccessKey() const override { return ui::AppConstants::PaymentSuccess; }
};
BOOST_DESCRIBE_STRUCT(NFTZvnBuyApiRequest, (session::TransactionRequest<NFTPurchaseResponse>), (Id))

class ProductBuyApiRequest : public BuyRequestWithDriver<ProductBuyApiResponse> {
 public:
  int Id = 0;
  int amount = 1;

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/products/buy"); }
  engine::WebForm CreateForm() override;
  std::string Kind() const override { return kProduct; }
  std::string Ordered() const override { return std::to_string(Id); }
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
class HouseAndGroundBuyApiRequest : public OrderRequest<HouseAndGroundBuyData> {
 public:
  int ProductId = 0;

 protected:
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override;
  std::string Ordered() const override { return std::to_string(ProductId); }
};
BOOST_DESCRIBE_STRUCT(HouseAndGroundBuyApiRequest, (OrderRequest<HouseAndGroundBuyData>),
                      (ProductId))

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
class ZevBuyNFTRequest : public engine::Component, public session::Transaction {
 public:
  engine::Event<std::string> OnError;
  engine::Event<std::string> OnAlreadyOwnerError;
  engine::Event<> OnSuccess;

  void Buy(int id);
  void Test() { OnSuccess.Raise(); }

 private:
  session::Outcome Judge(const engine::WebRequest& request) const override {
    return session::Outcome::OfRecord(request);
  }
  const char* RefusalKey() const override {
    return session::KeyOfRefusedPurchase(outcome(), MayBeDone());
  }
  const char* SuccessKey() const override { return ui::AppConstants::PaymentSuccess; }
  std::string Kind() const override { return kCatalogueItem; }
  std::string Ordered() const override { return std::to_string(id_); }
  void Finish();

  int id_ = 0;
  engine::RunningRoutine purchase_;
};
BOOST_DESCRIBE_STRUCT(ZevBuyNFTRequest, (), (OnError, OnAlreadyOwnerError, OnSuccess, Buy, Test))

/// Does nothing. Scenes may name it.
class BuyItemRequest : public engine::Component {};

}  // namespace zevrin::commerce

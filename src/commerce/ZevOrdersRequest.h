#pragma once
#include "commerce/NftPurchaseStatusCheck.h"
#include "map/Parcel.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::commerce {

struct Product {
  int id = 0;
  int amount = 0;
  std::string name;
  std::string description;
  std::string img;
  std::string price;
};
BOOST_DESCRIBE_STRUCT(Product, (), (id, amount, name, description, img, price))

/// A plot, something of the catalogue or a product, as the order's type says.
struct OrderItem {
  int parcel_id = 0;
  int price = 0;
  int sale_percent = 0;
  float price_sale = 0;
  map::Parcel parcel;
  int amount = 0;
  int catalog_nft_id = 0;
  std::string name;
  std::string status;
  int id = 0;
  Product product;
  std::string status_id;
};
BOOST_DESCRIBE_STRUCT(OrderItem, (),
                      (parcel_id, price, sale_percent, price_sale, parcel, amount, catalog_nft_id,
                       name, status, id, product, status_id))

struct Order {
  int id = 0;
  std::string driver;
  int status_id = 0;   // see Constants::ORDER_STATUS_CREATED
  float amount = 0;    // in USDT
  int zvn_amount = 0;  // of a top-up
  std::string paid_at;
  std::string created_at;
  std::string type;  // "top-up", "nft", "parcel" or "product"
  std::vector<OrderItem> items;
};
BOOST_DESCRIBE_STRUCT(Order, (),
                      (id, driver, status_id, amount, zvn_amount, paid_at, created_at, type, items))
using OrdersResponse = session::ZevResponse<std::vector<Order>>;

/// Asks what the person has ordered, and again as soon as he has paid for something.
class ZevOrdersRequest : public session::BaseZevApiBearerGetRequest<OrdersResponse> {
 public:
  std::string Type;  // only orders of this one; "": all
  engine::Event<OrdersResponse> OnOrderResponse;

  ZevOrdersRequest() { isCanBeReplacedByNew = true; }

  void SetType(const std::string& type) { Type = type; }
  void AttemptToSend() { Send(); }

 protected:
  std::string CreateUrl() override {
    const auto query = Type.empty() ? "" : "?" + engine::WebForm{{"type", Type}}.Encode().body;
    return session::ApiUrl("/api/v1/user/orders" + query);
  }
  void OnSuccessCallback(const OrdersResponse& response) override {
    onSuccess.Raise(response);
    OnOrderResponse.Raise(response);
  }
  void WhenEnabled() override {
    NftPurchaseStatusCheck::OnAnyEnded.Add(this, &ZevOrdersRequest::AttemptToSend);
  }
  void WhenDisabled() override {
    NftPurchaseStatusCheck::OnAnyEnded.Remove(this, &ZevOrdersRequest::AttemptToSend);
    RequestSender::WhenDisabled();
  }
};
BOOST_DESCRIBE_STRUCT(ZevOrdersRequest, (session::BaseZevApiBearerGetRequest<OrdersResponse>),
                      (Type, OnOrderResponse, SetType, AttemptToSend))

}  // namespace zevrin::commerce

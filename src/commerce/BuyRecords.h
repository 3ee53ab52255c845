#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/json/TextForms.h"
#include "map/HouseRecords.h"
#include "session/BaseZevResponse.h"

// What the backend says about things that are bought. A purchase that it refuses is an answer like
// any other, whose result is "error".

namespace zevrin::commerce {

/// An order.
struct BuyInfo {
  int id = 0;
  std::string driver;
  std::string type;
  int status_id = 0;  // see Constants::ORDER_STATUS_CREATED
  int amount = 0;
  std::string zvn_amount;
  std::string payment_url;  // of the page where it is paid; "" when there is nothing to do
  std::string paid_at;
  std::string created_at;
  std::string result;
  std::string message;  // why it was refused

  bool IsRefused() const { return result == "error"; }
};
BOOST_DESCRIBE_STRUCT(BuyInfo, (),
                      (id, driver, type, status_id, amount, zvn_amount, payment_url, paid_at,
                       created_at, result, message))

using NFTBuyResponse = session::ZevResponse<BuyInfo>;
using ProductBuyApiResponse = session::ZevResponse<BuyInfo>;
using CartBuyResponse = session::ZevResponse<BuyInfo>;
using PurchaseOrderResponse = session::ZevResponse<BuyInfo>;

/// Something that was paid from the balance at once.
struct PurchaseTransactionData {
  std::string result;
  std::string message;
  int catalog_nft_id = 0;
  int user_id = 0;
  int transaction_id = 0;
  std::string status;
  int id = 0;
};
BOOST_DESCRIBE_STRUCT(PurchaseTransactionData, (),
                      (result, message, catalog_nft_id, user_id, transaction_id, status, id))

struct NFTPurchaseResponse : session::ZevResponse<PurchaseTransactionData> {
  bool IsComplete() const { return data.catalog_nft_id != 0; }
};
BOOST_DESCRIBE_STRUCT(NFTPurchaseResponse, (session::ZevResponse<PurchaseTransactionData>), ())

/// An order for tokens.
struct ZVNInfo {
  int id = 0;
  std::string driver;
  std::string type;
  int status_id = 0;
  float amount = 0;  // to pay
  int zvn_amount = 0;
  std::string payment_url;
  std::string paid_at;
  std::string created_at;
};
BOOST_DESCRIBE_STRUCT(ZVNInfo, (),
                      (id, driver, type, status_id, amount, zvn_amount, payment_url, paid_at,
                       created_at))

using ZVNBuyResponse = session::ZevResponse<ZVNInfo>;

using map::HouseAndGroundBuyData;
using HouseAndGroundBuyResponse = session::ZevResponse<HouseAndGroundBuyData>;

/// Something in the catalogue.
struct NFTCollectionItem {
  int id = 0;
  std::string name;
  std::string description;
  std::string picture;
  std::string video;
  int price = 0;  // in tokens
  float price_usd = 0;
  engine::DateTime created_at;  // these two of items that are made here alone
  engine::DateTime updated_at;

  NFTCollectionItem() = default;
  NFTCollectionItem(int id, std::string name, std::string description, std::string picture,
                    std::string video, int price);
};
BOOST_DESCRIBE_STRUCT(NFTCollectionItem, (),
                      (id, name, description, picture, video, price, price_usd))

using NFTCollectionResponse = session::ZevResponse<std::vector<NFTCollectionItem>>;

struct NFTItemTransaction {
  int id = 0;
  int currency_id = 0;
  int status_id = 0;
  engine::Decimal amount;
};
BOOST_DESCRIBE_STRUCT(NFTItemTransaction, (), (id, currency_id, status_id, amount))

/// Something that a person owns.
struct NFTInventoryItem {
  int id = 0;
  int catalog_nft_id = 0;
  NFTCollectionItem catalog_nft;
  int user_id = 0;
  NFTItemTransaction transaction;
  int amount = 0;
  std::string status;
  std::string order;
  int status_id = 0;
  std::string created_at;

  NFTInventoryItem() = default;
  explicit NFTInventoryItem(NFTCollectionItem item);
};
BOOST_DESCRIBE_STRUCT(NFTInventoryItem, (),
                      (id, catalog_nft_id, catalog_nft, user_id, transaction, amount, status, order,
                       status_id, created_at))

using NFTInventoryResponse = session::ZevResponse<std::vector<NFTInventoryItem>>;

}  // namespace zevrin::commerce

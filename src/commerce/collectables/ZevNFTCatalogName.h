/*
 * Looks an item up in the catalogue by its name and shows it next to a field for an amount. The
 * request builds its address from the name, and the component listens to it while enabled and
 * passes the first item found to its labels.
 */
#pragma once
#include "commerce/wallet/AmountEntry.h"
#include "engine/text/Encoding.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::commerce::collectables {

// The fields are matched with the JSON by their names, so renaming one here also changes which key
// is read.
struct NFTCatalogNameData {
  int id = 0;
  std::string name;
  std::string description;
  int price = 0;
  std::string price_usd;
  // This is the price that the component shows, not the whole-numbered one above: with 9 there and
  // 2.5 here, the label says 2.5.
  float price_usd_sale = 0;
  std::string sale;
  std::string picture;
  std::string video;
  std::string created_at;
  std::string updated_at;
};
BOOST_DESCRIBE_STRUCT(NFTCatalogNameData, (),
                      (id, name, description, price, price_usd, price_usd_sale, sale, picture,
                       video, created_at, updated_at))

using NFTCatalogNameResponse = session::ZevResponse<std::vector<NFTCatalogNameData>>;

/// Looks something up in the catalogue.
class NFTGetCatalogNameRequest
    : public session::BaseZevApiBearerGetRequest<NFTCatalogNameResponse> {
 public:
  // It goes into the address when that is created, so set it before sending.
  std::string Name;

 protected:
  // Without the encoding, an "&" in a name would begin another parameter and a "#" would cut off
  // the rest. "Salt & Pepper #2" is sent as "Salt%20%26%20Pepper%20%232".
  std::string CreateUrl() override {
    return session::ApiUrl("/api/v1/nft/catalog?name=" + engine::PercentEncode(Name));
  }
};
BOOST_DESCRIBE_STRUCT(NFTGetCatalogNameRequest,
                      (session::BaseZevApiBearerGetRequest<NFTCatalogNameResponse>), (Name))

/// Shows name and sale price of one item beside a field for how many, whenever it is enabled.
class ZevNFTCatalogName : public engine::Component {
 public:
  engine::Ref<NFTGetCatalogNameRequest> getCatalogNameRequest;
  // The name is written to three labels, which may be one and the same; all of them and the price
  // must be set before an answer comes.
  engine::Ref<engine::Label> price, nftName, nftNameWarning, nftNameLabel;
  engine::Ref<wallet::InputZVNHandler> inputZVNHandler;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { ListenToRequest(false); }

 private:
  void ListenToRequest(bool listens);
  void OnSuccess(const NFTCatalogNameResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(ZevNFTCatalogName, (),
                      (getCatalogNameRequest, price, nftName, nftNameWarning, nftNameLabel,
                       inputZVNHandler))

}  // namespace zevrin::commerce::collectables

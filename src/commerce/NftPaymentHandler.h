#pragma once
#include <set>

#include "commerce/ItemPaymentHandler.h"

namespace zevrin::commerce {

/// Sells things from the catalogue. Knows which of them the person owns, as each can be had once.
class NftPaymentHandler : public ItemPaymentHandler {
 public:
  engine::Event<std::string> onBuyAlreadyOwned;
  engine::Event<> onBuyViaZvnSuccess;
  engine::Ref<NFTZvnBuyApiRequest> nftZvnBuyRequest;

  void SetId(int id);
  void RequestPayment() override;
  bool IsAlreadyOwned(int id) const override { return ownedIds_.contains(id); }

  /// For the event of the request for what the person owns.
  void OnNFTCollectionUpdated(const std::vector<NFTInventoryItem>& items);

 protected:
  void ListenToRequests(bool listens) override;
  const session::ClickedOnce* Payment() const override;
  void OnPaid(int id) override { ownedIds_.insert(id); }
  void OnRefused(int id, const std::string& message) override;

 private:
  void OnZvnBuySend() { onPaymentRequested.Raise(); }
  void OnZvnBuyError(engine::WebResult, const std::string& error);
  void OnZvnBuySuccess(const NFTPurchaseResponse& response);

  std::set<int> ownedIds_;
};
BOOST_DESCRIBE_STRUCT(NftPaymentHandler, (ItemPaymentHandler),
                      (onBuyAlreadyOwned, onBuyViaZvnSuccess, nftZvnBuyRequest, SetId,
                       OnNFTCollectionUpdated))

}  // namespace zevrin::commerce

/*
 * Buys from the person's balance with a request of its own and leaves the other drivers to
 * ItemPaymentHandler. Successful purchases, refusals because of ownership and the inventory all
 * feed one set of ids, which only grows and answers IsAlreadyOwned().
 */
#include "commerce/NftPaymentHandler.h"

#include "engine/text/Format.h"

namespace zevrin::commerce {

using engine::Format, engine::LogInfo;

void NftPaymentHandler::ListenToRequests(bool listens) {
  ItemPaymentHandler::ListenToRequests(listens);
  if (!nftZvnBuyRequest) return;
  engine::Listen(listens, nftZvnBuyRequest->onSend, this, &NftPaymentHandler::OnZvnBuySend);
  engine::Listen(listens, nftZvnBuyRequest->onError, this, &NftPaymentHandler::OnZvnBuyError);
  engine::Listen(listens, nftZvnBuyRequest->onSuccess, this, &NftPaymentHandler::OnZvnBuySuccess);
}

void NftPaymentHandler::SetId(int id) {
  LogInfo(Format("NftPaymentHandler Set id: {0}", id), this);
  Show(id);
}

void NftPaymentHandler::RequestPayment() {
  LogInfo(Format("NftPaymentHandler - RequestPayment driver:{0}", paymentDriver), this);
  if (paymentDriver != PaymentDriver::Zvn) return ItemPaymentHandler::RequestPayment();
  if (RefuseMeanwhile()) return;
  nftZvnBuyRequest->Id = CurrentId();
  nftZvnBuyRequest->Send();
}

const session::ClickedOnce* NftPaymentHandler::Payment() const {
  // A balance purchase under way comes before whatever the base class has to report.
  if (nftZvnBuyRequest && nftZvnBuyRequest->IsBusy()) return nftZvnBuyRequest.Get();
  return ItemPaymentHandler::Payment();
}

void NftPaymentHandler::OnZvnBuyError(engine::WebResult, const std::string& error) {
  const auto outcome = nftZvnBuyRequest->outcome();
  // Takes the id from the request rather than from CurrentId(), so the refusal belongs to the item
  // that was sent.
  if (outcome.saysNo) return Refuse(nftZvnBuyRequest->Id, outcome.reason);
  onBuyResponseError.Raise(error);
}

void NftPaymentHandler::OnZvnBuySuccess(const NFTPurchaseResponse& response) {
  const auto& purchase = response.data;
  ownedIds_.insert(purchase.catalog_nft_id);
  Forget(purchase.catalog_nft_id);
  onBuyViaZvnSuccess.Raise();
}

void NftPaymentHandler::OnRefused(int id, const std::string& message) {
  // Only a message that begins with exactly these words counts as ownership; it then marks the
  // item as owned instead of raising an error.
  if (!message.starts_with("already owned")) return onBuyResponseError.Raise(message);
  ownedIds_.insert(id);
  onBuyAlreadyOwned.Raise("Item already owned");
}

void NftPaymentHandler::OnNFTCollectionUpdated(const std::vector<NFTInventoryItem>& items) {
  // Adds without clearing, so a list that lacks a fresh purchase doesn't undo it.
  for (const auto& item : items) ownedIds_.insert(item.catalog_nft_id);
}

}  // namespace zevrin::commerce

/*
 * Asks the backend for a Modvik balance and a promo code, and books coins one by one. A balance
 * answer makes the manager show as many coins as are lacking. A touched coin is kept in
 * _currentCoin while its booking is sent, and only the booking's success collects it. The balance
 * request also tells the scene whether the balance is enough. The manager hears its requests only
 * between being enabled and disabled.
 */
#include "commerce/coins/ModvikCoins.h"

#include "commerce/coins/RequestLines.h"
#include "engine/scene/Listen.h"

namespace zevrin::commerce::coins {

using engine::WebResult;

namespace {

std::string NotedUrl(const engine::Component& request, const std::string& path) {
  const auto url = session::ApiUrl(path);
  Note(request, url);
  return url;
}

}  // namespace

std::string GetModvikBalanceApiRequest::CreateUrl() {
  return NotedUrl(*this, "/api/v1/modvikcoin/balance");
}

// The update event gets the text before the point even if that is no number, so "many" is passed
// on but neither threshold event follows. With 20 required, "19.99" is cut to 19 and is too few.
void GetModvikBalanceApiRequest::OnSuccessCallback(const ModvikBalanceResponse& response) {
  onSuccess.Raise(response);
  NoteSuccess(*this, "Modvik Balance", "ModvikBalanceResponse");
  const auto whole = response.data.balance.WholePart();
  OnModvikBalanceUpdated.Raise(whole);
  const auto coins = engine::ParseNumber<int>(whole);
  if (!coins) return;
  if (*coins < _requiredNumberOfCoins) return OnDontRequiredNumberOfCoinsReached.Raise();
  OnRequiredNumberOfCoinsReached.Raise();
}

std::string PostModvikCoinsTransactionApiRequest::CreateUrl() {
  return NotedUrl(*this, "/api/v1/modvikcoin/transaction");
}

engine::WebForm PostModvikCoinsTransactionApiRequest::CreateForm() {
  engine::LogInfo("Post Modvik Coins Api Request", this);
  return {{"type", type}, {"amount", std::to_string(amount)}};
}

std::string GetModvikPromoCode::CreateUrl() {
  return NotedUrl(*this, "/api/v1/configurations?key=" + _key);
}

void GetModvikPromoCode::OnSuccessCallback(const ModvikPromoCodeResponse& response) {
  onSuccess.Raise(response);
  NoteSuccess(*this, "Modvik Promo Code", response.data.promocode);
  OnGetRequestResult.Raise();
  _promoCodeText->text = response.data.promocode;
}

void GetModvikPromoCode::OnErrorCallback(WebResult result, const std::string& error) {
  onError.Raise(result, error);
  NoteError(*this, "Modvik Promo Code", result, error);
  OnGetRequestResult.Raise();
  _promoCodeText->text = _errorText;
}

void ZevModvikCoinsManager::ListenToRequests(bool listens) {
  if (const auto& balance = _getModvikBalanceForCoinsVisibleApiRequest) {
    engine::Listen(listens, balance->onError, this, &ZevModvikCoinsManager::OnBalanceError);
    engine::Listen(listens, balance->onSuccess, this, &ZevModvikCoinsManager::OnBalance);
  }
  if (const auto& booking = _postModvikCoinsTransactionApiRequest) {
    engine::Listen(listens, booking->onError, this, &ZevModvikCoinsManager::OnBookingFailed);
    engine::Listen(listens, booking->onSuccess, this, &ZevModvikCoinsManager::OnBooked);
  }
}

void ZevModvikCoinsManager::OnBalance(const ModvikBalanceResponse& response) {
  NoteSuccess(*this, "Modvik Balance", "ModvikBalanceResponse");
  const auto coins = engine::ParseNumber<int>(response.data.balance.WholePart());
  Note(*this, "isBalanceParsed = " + engine::ToText(coins.has_value()));
  // An unreadable balance leaves the coins as they were, whereas a failed request hides them all.
  if (!coins) return;
  // A debt counts as nothing: with a maximum of 10, a balance of -2 asks for 10 coins, not 12.
  // "3.75" asks for 7, and "20" gives -10, for which none are shown.
  ShowRandomCoins(CoinsList, maximumAmountOfCoins - std::max(*coins, 0), "ZevModvikCoinsManager");
  Note(*this, "currentBalance = " + std::to_string(*coins));
  ListenToCoins(CoinsList, *_modvikCollectableCoins, *this);
}

void ZevModvikCoinsManager::OnBalanceError(WebResult result, const std::string& error) {
  NoteError(*this, "Modvik Balance", result, error);
  HideCoins(CoinsList);
}

void ZevModvikCoinsManager::SendPostAndCollectModvikCoin(CoinCollect* coin) {
  Note(*this, "SendPostAndCollectModvikCoin");
  // _currentCoin holds just one coin. Were it replaced while a booking is under way, that
  // booking's success would collect the wrong coin, so touches are dropped until the request is
  // idle.
  if (!coin || coin->wasCollected() || _postModvikCoinsTransactionApiRequest->IsBusy()) return;
  _currentCoin = coin;
  _postModvikCoinsTransactionApiRequest->Send();
}

void ZevModvikCoinsManager::OnBooked() {
  NoteSuccess(*this, "Modvik Coins Transaction", "ModvikCoins.ModvikResponse");
  _currentCoin->Collect();
}

void ZevModvikCoinsManager::OnBookingFailed(WebResult result, const std::string& error) {
  NoteError(*this, "Modvik Coins Transaction", result, error);
}

}  // namespace zevrin::commerce::coins

/*
 * Decides how many coins a scene shows, and books those that people touch. On being enabled, a
 * manager gathers the coins below its holder and listens to its requests; the limits that arrive
 * set how many random coins appear. A touched coin goes through Book, which keeps the coin and its
 * request in CurrentCoin and booking_ for the time when the outcome comes in. The Vantoria manager
 * has to combine two answers, while the Zvn manager gets all its limits in one.
 */
#include "commerce/coins/LimitedCoins.h"

#include "commerce/coins/RequestLines.h"
#include "engine/scene/Listen.h"

namespace zevrin::commerce::coins {

using engine::WebResult;

void ZevBaseCoinsManager::WhenEnabled() {
  // Each enabling gathers the children anew, so without this the coins would be listed twice.
  _coinsList.clear();
  AddChildrenToList(_collectableCoins->GetTransform());
  ListenToRequests(true);
}

void ZevBaseCoinsManager::AddChildrenToList(const engine::Transform& parent) {
  for (const auto* child : parent.Children()) {
    if (auto* coin = child->Owner().Get<CoinCollect>()) _coinsList.emplace_back(coin);
  }
}

void ZevBaseCoinsManager::CheckLimitsToVisibleCoins(int limit) {
  // At most half of the coins appear, rounded down: 7 coins with a limit of 10 give 3, and with a
  // limit of 2 give 2. A lone coin stays hidden. The draw can't fail for want of coins.
  VisibleRandomCoins(std::min(static_cast<int>(_coinsList.size()) / 2, limit));
  SetOnCollectedListener();
}

void ZevBaseCoinsManager::VisibleRandomCoins(int count) {
  ShowRandomCoins(_coinsList, count, engine::FullNameOf(typeid(*this)));
}

void ZevBaseCoinsManager::SetOnCollectedListener() {
  ListenToCoins(_coinsList, *_collectableCoins, *this);
}

void ZevBaseCoinsManager::ListenToBookings(bool listens, Booking& booking) {
  engine::Listen(listens, booking.onError, this, &ZevBaseCoinsManager::OnBookingFailed);
  engine::Listen(listens, booking.onSuccess, this, &ZevBaseCoinsManager::OnBooked);
}

void ZevBaseCoinsManager::Book(CoinCollect* coin, Booking& booking) {
  // Turns away the coin that was sent last, one already collected, and any coin while the request
  // is busy, so that a repeated touch doesn't book again.
  if (!coin || CurrentCoin == coin || coin->wasCollected() || booking.IsBusy()) return;
  // Both are set before sending, so that they are in place whenever the outcome arrives.
  CurrentCoin = coin;
  booking_ = &booking;
  booking.Send();
}

void ZevBaseCoinsManager::OnBookingFailed() {
  // Just a refusal ends the collecting. After another failure CurrentCoin is cleared, because Book
  // turns away the coin that it still holds.
  if (booking_ && booking_->outcome().kind != session::Outcome::Refused) {
    CurrentCoin = {};  // he can touch it again
    return;
  }
  if (_limitPopUp) _limitPopUp->SetActive(true);
  DisableAllCoins();
}

void ZevVantoriaCoinsManager::ListenToRequests(bool listens) {
  using Self = ZevVantoriaCoinsManager;
  if (const auto& personal = _getVantoriaPersonalLimitApiRequest) {
    engine::Listen(listens, personal->onError, this, &Self::OnPersonalLimitError);
    engine::Listen(listens, personal->onSuccess, this, &Self::OnPersonalLimit);
  }
  if (const auto& total = _getVantoriaLimitApiRequest) {
    engine::Listen(listens, total->onError, this, &Self::OnLimitError);
    engine::Listen(listens, total->onSuccess, this, &Self::OnLimit);
  }
  if (_postVantoriaCoinsApiRequest) ListenToBookings(listens, *_postVantoriaCoinsApiRequest);
  engine::Listen(listens, VantoriastEvent, this, &Self::VantoriastListener);
}

void ZevVantoriaCoinsManager::OnPersonalLimit(const VantoriaCoinsLimitResponse& response) {
  personal_ = response.data;
  NoteSuccess(*this, "vantoria personal Limit", "VantoriaCoinsLimitResponse");
  ManageVantoriaCoins();
}

void ZevVantoriaCoinsManager::OnLimit(const VantoriaCoinsLimitResponse& response) {
  total_ = response.data;
  NoteSuccess(*this, "vantoria Limit", "VantoriaCoinsLimitResponse");
  ManageVantoriaCoins();
}

void ZevVantoriaCoinsManager::OnPersonalLimitError(WebResult result, const std::string& error) {
  NoteError(*this, "vantoria personal Limit", result, error);
  if (total_ && total_->success) NoteSuccess(*this, "vantoria Limit", "VantoriaCoinsLimitResponse");
}

void ZevVantoriaCoinsManager::OnLimitError(WebResult result, const std::string& error) {
  NoteError(*this, "vantoria Limit", result, error);
}

void ZevVantoriaCoinsManager::ManageVantoriaCoins() {
  // Runs after either answer, as they may come in any order; the first one finds its partner
  // missing and leaves.
  if (!personal_ || !total_ || !personal_->success) return;
  // Set before the limit is looked at, so a member with nothing left still counts as a member and
  // isn't shown the description when he touches a coin.
  _isVantoriast = true;
  const int total = total_->limit_remainder, personal = personal_->limit_remainder;
  const int limit = std::min(total, personal);
  // With 40 left in all and 3 for the person the limit is 3; with 0 for the person it ends here,
  // before any coin is shown.
  if (limit < 1) {
    return Note(*this,
                "not entered any condition, personal limits is success, no more coins for user "
                "are available");
  }
  CheckLimitsToVisibleCoins(limit);
  Note(*this, total < personal
                  ? "total limit is less then personal, total limit is more then zero"
                  : "total limit is more then personal, personal limit is more then zero");
  // This manager listens to the event too, and VantoriastListener then strips the coins of what
  // members don't need.
  VantoriastEvent.Raise(true);
}

void ZevVantoriaCoinsManager::VantoriastListener(bool isMember) {
  // By name: how a coin is touched is up to the scene, and to modules that this one doesn't know.
  const auto* needless = engine::Types::Find(isMember ? "InteractiveObject" : "OnTriggerEvent");
  for (const auto& coin : Coins()) {
    // When no type of that name is found, the coins keep all their components.
    if (!coin || !needless) continue;
    for (auto* component : coin->Owner().Components()) {
      if (needless->Covers(*component)) engine::Destroy(component);
    }
  }
}

void ZevVantoriaCoinsManager::SendPostAndCollectCoin(CoinCollect* coin) {
  Note(*this, "isVantoriast " + engine::ToText(_isVantoriast));
  // ManageVantoriaCoins sets the flag once both answers are in and the personal one says yes.
  if (!_isVantoriast) return _vantoriaDescriptionPopUp->SetActive(true);
  Book(coin, *_postVantoriaCoinsApiRequest);
}

void ZevZvnCoinsManager::ListenToRequests(bool listens) {
  if (const auto& limits = _getZvnCoinsLimitApiRequest) {
    engine::Listen(listens, limits->onError, this, &ZevZvnCoinsManager::OnLimitError);
    engine::Listen(listens, limits->onSuccess, this, &ZevZvnCoinsManager::OnLimit);
  }
  if (_postZvnCoinsLimitApiRequest) ListenToBookings(listens, *_postZvnCoinsLimitApiRequest);
}

void ZevZvnCoinsManager::OnLimit(const ZvnCoinsLimitResponse& response) {
  NoteSuccess(*this, "zvn coins Limit", "ZvnCoinsLimitResponse");
  const auto& left = response.data;
  // The minimum below would stop an exhausted room as well; the separate check gives it a log line
  // of its own.
  if (left.room_limit < 1) return Note(*this, "room limit is exhausted");
  Note(*this, "room limit is above zero");
  // 100 in all, 5 for the person and 2 in the room give 2, which CheckLimitsToVisibleCoins may
  // lower further.
  const int limit = std::min({left.total_limit, left.user_limit, left.room_limit});
  if (limit < 1) return Note(*this, "no more coins are available");
  CheckLimitsToVisibleCoins(limit);
}

void ZevZvnCoinsManager::OnLimitError(WebResult result, const std::string& error) {
  NoteError(*this, "zvn coins Limit", result, error);
}

void ZevZvnCoinsManager::SendPostAndCollectCoin(CoinCollect* coin) {
  Note(*this, "SendPostAndCollectZvnCoin");
  Book(coin, *_postZvnCoinsLimitApiRequest);
}

}  // namespace zevrin::commerce::coins

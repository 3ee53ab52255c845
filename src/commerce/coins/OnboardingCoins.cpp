/*
 * Keeps a place's coins in step with a bitmask at the backend. Enabling the behaviour asks for the
 * mask; TakeMask() stores it and hides the coins whose bits are set. A newly collected coin is
 * reported with the full mask if the earlier one is known, otherwise it waits in heldBack_ while
 * the mask is asked for again. The reward comes back through UpdateCoins() to the coins of that
 * report.
 */
#include "commerce/coins/OnboardingCoins.h"

#include "content/LoadAllCatalogs.h"
#include "engine/text/Format.h"
#include "session/PlainRequests.h"
#include "session/ReadAnswer.h"
#include "session/Toast.h"

namespace zevrin::commerce::coins {

using engine::LogError, engine::LogInfo, engine::LogWarning;

namespace {

std::string LoggedUrl(const std::string& path) {
  const auto url = session::ApiUrl(path);
  LogInfo("[CollectableCoinsRequest] CreateUrl " + url);
  return url;
}

}  // namespace

void CollectableCoinsRequest::Send() {
  if (placeName.empty()) return LogError("[CollectableCoinsRequest] place name not set!", this);
  RequestSender::Send();
}

// Goes round RequestSender::Send() and so raises onSend itself. The place is set before
// CreateRequest(), since CreateUrl() reads it.
void CollectableCoinsRequest::SendWithPlaceName(const std::string& place) {
  LogInfo("[CollectableCoinsRequest] send coins request for " + place, this);
  placeName = place;
  onSend.Raise();
  Start(CreateRequest());
}

std::string CollectableCoinsRequest::CreateUrl() {
  return LoggedUrl("/api/v1/onboard-coin/?place=" + placeName);
}

void CollectableCoinsRequest::OnSuccessCallback(const CollectableCoinsResponse& response) {
  LogInfo("[CollectableCoinsRequest] success: " + response.data, this);
  onSuccess.Raise(response);
  onCoinsMaskReceived.Raise(response.data);
}

void CollectableCoinsRequest::OnErrorCallback(engine::WebResult result, const std::string& error) {
  onError.Raise(result, error);
  session::NoteFailure(outcome(), "[CollectableCoinsRequest] error", this);
}

void CollectableCoinsUpdate::UpdateCoins(const std::string& place, int newBitmask,
                                         Callback callback) {
  LogInfo(engine::Format("[CollectableCoinsUpdate] send {0} : {1}", place, newBitmask), this);
  placeName = place;
  bitmask = newBitmask;
  const auto request =
      session::BearerPost(CreateUrl(), CreateForm(), content::LoadAllCatalogs::MayCollectAs(place));
  // The lambda keeps its own request and callback, so overlapping updates don't swap answers.
  // placeName and bitmask hold just the latest call's values.
  Transact(*this, request, [this, request, callback = std::move(callback)] {
    if (!outcome().IsDone()) return;
    LogInfo("[CollectableCoinsUpdate] update bitmask response: " + request.Body(), this);
    const auto answer = session::ReadAnswer<CollectableCoinsUpdateResponse>(request);
    if (answer && callback) callback(answer->data);
  });
}

std::string CollectableCoinsUpdate::CreateUrl() const {
  return LoggedUrl("/api/v1/onboard-coin/set/");
}

engine::WebForm CollectableCoinsUpdate::CreateForm() const {
  return {{"place", placeName}, {"bitmask", std::to_string(bitmask)}};
}

void CollectableCoinsBehaviour::WhenCreated() {
  if (!coinsRequest) coinsRequest = Owner().Get<CollectableCoinsRequest>();
  coinsRequest->onCoinsMaskReceived.Add(this, &CollectableCoinsBehaviour::TakeMask);
  coinsRequest->onError.Add(this, &CollectableCoinsBehaviour::OnMaskError);
  // An int has 31 bits besides the sign, so the coin at index 30 is the last with a bit of its
  // own. The list is cut before ListenToCoins(), which thus gets only coins that can be reported.
  if (coinsList.size() > kMostCoins) {
    LogWarning("[CollectableCoins] coinsList can't be > 31! Truncating the list of " + Owner().name,
               this);
    coinsList.resize(kMostCoins);
  }
  ListenToCoins(coinsList, *this, *this);
}

void CollectableCoinsBehaviour::ReadMask() {
  if (IsActiveAndEnabled() && !coinsRequest->IsBusy()) coinsRequest->SendWithPlaceName(placeName);
}

void CollectableCoinsBehaviour::TakeMask(const std::string& text) {
  // An empty answer makes the mask known as 0, but doesn't wipe out one that is known already.
  // Unreadable text leaves an unknown mask unknown and goes the way of a failed request.
  if (text.empty() && !collectedEarlier_) collectedEarlier_ = 0;
  EnableCoinsByMask(text);
  if (!collectedEarlier_) return OnMaskError();
  // heldBack_ is emptied as it is handed over, or the next mask would report the same coins again.
  if (!heldBack_.empty()) Report(std::exchange(heldBack_, {}));
}

void CollectableCoinsBehaviour::OnMaskError() {
  constexpr double kPause = 5;  // seconds
  // At most one retry is pending, and none unless coins wait for the mask.
  CancelCalls(&CollectableCoinsBehaviour::ReadMask);
  if (!heldBack_.empty()) CallLater(&CollectableCoinsBehaviour::ReadMask, kPause);
}

void CollectableCoinsBehaviour::EnableCoinsByMask(const std::string& text) {
  const auto& name = Owner().name;
  if (text.empty()) {
    return LogWarning("[CollectableCoins] " + name + " collected bitmask empty. Not yet collected.",
                      this);
  }
  if (const auto mask = engine::ParseNumber<int>(text)) return EnableCoinsByMask(*mask);
  LogWarning("[CollectableCoins] collected bitmask of " + name + " is invalid: " + text, this);
}

void CollectableCoinsBehaviour::EnableCoinsByMask(int mask) {
  collectedEarlier_ = mask;
  for (std::size_t i = 0; i < std::min(coinsList.size(), kMostCoins); ++i) {
    const bool hadItAlready = (mask & 1 << i) != 0;
    // A coin that the person had already must not take a share of the reward for the new ones.
    // Mask 5 drops and hides the coins at 0 and 2.
    if (hadItAlready) std::erase(heldBack_, coinsList[i]);
    if (coinsList[i]) coinsList[i]->Owner().SetActive(!hadItAlready);
  }
}

// Joins the earlier bits with those of coins collected since: 5 and the coin at 1 give 7. The
// coins themselves remember, so one whose report failed is sent again with the next.
int CollectableCoinsBehaviour::Collected() const {
  int mask = collectedEarlier_.value_or(0);
  for (std::size_t i = 0; i < std::min(coinsList.size(), kMostCoins); ++i) {
    if (coinsList[i] && coinsList[i]->wasCollected()) mask |= 1 << i;
  }
  return mask;
}

void CollectableCoinsBehaviour::OnCoinCollected(CoinCollect* coin) {
  LogWarning("[CollectableCoins] " + Owner().name + " OnCoinCollected.", this);
  if (collectedEarlier_) return Report({coin});
  heldBack_.emplace_back(coin);
  ReadMask();
}

/// The backend rewards them together, so each shows its share.
void CollectableCoinsBehaviour::Report(std::vector<engine::Ref<CoinCollect>> coins) {
  const int mask = Collected();
  onCoinsBitmaskUpdate.Raise(mask);
  if (!coinsUpdateRequest) coinsUpdateRequest = Owner().Get<CollectableCoinsUpdate>();
  coinsUpdateRequest->UpdateCoins(placeName, mask, [coins = std::move(coins)](int reward) {
    auto sharers = static_cast<int>(coins.size());
    for (const auto& coin : coins) {
      // Dividing what is left by the coins still to come loses nothing to rounding: 5 for two
      // coins gives 5 / 2 = 2, then 3 / 1 = 3.
      const int share = reward / sharers--;
      reward -= share;
      if (coin) coin->ShowReward(share);
    }
  });
}

}  // namespace zevrin::commerce::coins

#include "commerce/coins/OnboardingCoins.h"

#include "engine/text/Format.h"
#include "session/PlainRequests.h"
#include "session/ReadAnswer.h"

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
  LogError("[CollectableCoinsRequest] error", this);
}

void CollectableCoinsUpdate::UpdateCoins(const std::string& place, int newBitmask,
                                         Callback callback) {
  LogInfo(engine::Format("[CollectableCoinsUpdate] send {0} : {1}", place, newBitmask), this);
  placeName = place;
  bitmask = newBitmask;
  StartRoutine(Send(std::move(callback)));
}

std::string CollectableCoinsUpdate::CreateUrl() const {
  return LoggedUrl("/api/v1/onboard-coin/set/");
}

engine::WebForm CollectableCoinsUpdate::CreateForm() const {
  return {{"place", placeName}, {"bitmask", std::to_string(bitmask)}};
}

engine::Routine CollectableCoinsUpdate::Send(Callback callback) {
  engine::WebRequest request("POST", CreateUrl(), CreateForm());
  session::AddBearer(request);
  co_await session::SendAndLog(request);
  if (request.Result() != engine::WebResult::Success) co_return;
  LogInfo("[CollectableCoinsUpdate] update bitmask response: " + request.Body(), this);
  const auto answer = session::ReadAnswer<CollectableCoinsUpdateResponse>(request);
  if (answer && callback) callback(answer->data);
}

void CollectableCoinsBehaviour::WhenCreated() {
  if (!coinsRequest) coinsRequest = Owner().Get<CollectableCoinsRequest>();
  coinsRequest->onCoinsMaskReceived.Add(this, &CollectableCoinsBehaviour::TakeMask);
  if (coinsList.size() > kMostCoins) {
    LogWarning("[CollectableCoins] coinsList can't be > 31! Truncating the list of " + Owner().name,
               this);
    coinsList.resize(kMostCoins);
  }
  ListenToCoins(coinsList, *this, *this);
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
    if (coinsList[i]) coinsList[i]->Owner().SetActive((mask & 1 << i) == 0);
  }
}

void CollectableCoinsBehaviour::OnCoinCollected(CoinCollect* coin) {
  int mask = collectedEarlier_;  // the backend keeps what it is sent
  for (std::size_t i = 0; i < std::min(coinsList.size(), kMostCoins); ++i) {
    if (coinsList[i] && coinsList[i]->wasCollected()) mask |= 1 << i;
  }
  LogWarning("[CollectableCoins] " + Owner().name + " OnCoinCollected.", this);
  onCoinsBitmaskUpdate.Raise(mask);
  if (!coinsUpdateRequest) coinsUpdateRequest = Owner().Get<CollectableCoinsUpdate>();
  coinsUpdateRequest->UpdateCoins(placeName, mask, [coin = engine::Ref(coin)](int reward) {
    if (coin) coin->ShowReward(reward);
  });
}

}  // namespace zevrin::commerce::coins

#pragma once
#include <functional>

#include "commerce/coins/CoinList.h"
#include "session/Transaction.h"

// Coins that each person finds once. The backend keeps which of a place he has, a bit for each.

namespace zevrin::commerce::coins {

using CollectableCoinsResponse = session::ZevResponse<std::string>;  // the bits; "": none yet
using CollectableCoinsUpdateResponse = session::ZevResponse<int>;    // the reward

/// Asks which coins of a place have been collected.
class CollectableCoinsRequest
    : public session::BaseZevApiBearerGetRequest<CollectableCoinsResponse> {
 public:
  engine::Event<std::string> onCoinsMaskReceived;
  std::string placeName;

  void Send() override;
  /// Also while it is switched off.
  void SendWithPlaceName(const std::string& place);

 protected:
  std::string CreateUrl() override;
  void OnSuccessCallback(const CollectableCoinsResponse& response) override;
  void OnErrorCallback(engine::WebResult result, const std::string& error) override;
};
BOOST_DESCRIBE_STRUCT(CollectableCoinsRequest,
                      (session::BaseZevApiBearerGetRequest<CollectableCoinsResponse>),
                      (onCoinsMaskReceived, placeName, SendWithPlaceName))

/// Tells the backend which coins of a place have been collected, as often at a time as one likes.
class CollectableCoinsUpdate : public engine::Component, public session::Transaction {
 public:
  using Callback = std::function<void(int reward)>;

  engine::Event<int> onReward;  // for scenes to raise
  std::string placeName;
  int bitmask = 0;

  /// After a failure nobody is called.
  virtual void UpdateCoins(const std::string& place, int newBitmask, Callback callback = {});
  std::string CreateUrl() const;
  engine::WebForm CreateForm() const;

 private:
  bool IsClicked() const override { return false; }
};
BOOST_DESCRIBE_STRUCT(CollectableCoinsUpdate, (), (onReward, placeName, bitmask))

/// Shows those coins of a place that the person hasn't got yet, and reports each that he collects.
/// The backend keeps the bits that it is sent, so no report goes out before the earlier ones are
/// known.
class CollectableCoinsBehaviour : public engine::Component {
 public:
  static constexpr std::size_t kMostCoins = 31;

  std::string placeName = "UnknownPlace";
  CoinList coinsList;  // the first is the lowest bit
  engine::Event<int> onCoinsBitmaskUpdate;
  engine::Ref<CollectableCoinsRequest> coinsRequest;  // none: that of its object, as is the next
  engine::Ref<CollectableCoinsUpdate> coinsUpdateRequest;

  void EnableCoinsByMask(int mask);
  void EnableCoinsByMask(const std::string& text);
  void OnCoinCollected(CoinCollect* coin);

 protected:
  void WhenCreated() override;
  void WhenEnabled() override { ReadMask(); }

 private:
  void ReadMask();
  void TakeMask(const std::string& text);
  void OnMaskError();
  int Collected() const;
  void Report(std::vector<engine::Ref<CoinCollect>> coins);

  std::optional<int> collectedEarlier_;
  std::vector<engine::Ref<CoinCollect>> heldBack_;  // coins that wait for that
};
BOOST_DESCRIBE_STRUCT(CollectableCoinsBehaviour, (),
                      (placeName, coinsList, onCoinsBitmaskUpdate, coinsRequest,
                       coinsUpdateRequest))

}  // namespace zevrin::commerce::coins

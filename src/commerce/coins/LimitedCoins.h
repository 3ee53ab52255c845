#pragma once
#include "commerce/coins/CoinList.h"
#include "commerce/coins/LimitedCoinRequests.h"

namespace zevrin::commerce::coins {

/// Coins of which the backend allows only so many. A scene places more than that, sends the
/// requests for the limits, and wires each coin's touch to SendPostAndCollectCoin(). A coin is
/// collected when that has been booked; a refusal hides them all. Without limits, or with none
/// left, the coins stay as the scene has them.
class ZevBaseCoinsManager : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> _limitPopUp;  // shown when a booking is refused
  engine::Ref<BaseCollectableCoins> _collectableCoins;

  virtual void SendPostAndCollectCoin(CoinCollect* coin) = 0;
  /// Shows so many, but no more than half of all.
  void CheckLimitsToVisibleCoins(int limit);
  void VisibleRandomCoins(int count);
  void DisableAllCoins() { HideCoins(_coinsList); }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { ListenToRequests(false); }
  virtual void ListenToRequests(bool listens) = 0;

  using Booking = session::TransactionRequest<ZvnCoinsResponse>;

  void ListenToBookings(bool listens, Booking& booking);
  /// One at a time, and not the last one again, unless no answer came.
  void Book(CoinCollect* coin, Booking& booking);
  const CoinList& Coins() const { return _coinsList; }

 private:
  void AddChildrenToList(const engine::Transform& parent);
  void SetOnCollectedListener();
  void OnBooked() { CurrentCoin->Collect(); }
  void OnBookingFailed();

  CoinList _coinsList;
  engine::Ref<CoinCollect> CurrentCoin;  // the last that was sent
  engine::Ref<Booking> booking_;         // by this
};
BOOST_DESCRIBE_STRUCT(ZevBaseCoinsManager, (),
                      (_limitPopUp, _collectableCoins, SendPostAndCollectCoin,
                       CheckLimitsToVisibleCoins, VisibleRandomCoins, DisableAllCoins))

/// Coins for the members of the Vantoria program. Others are told what that is.
class ZevVantoriaCoinsManager : public ZevBaseCoinsManager {
 public:
  engine::Ref<GetVantoriaPersonalLimitApiRequest> _getVantoriaPersonalLimitApiRequest;
  engine::Ref<GetVantoriaLimitApiRequest> _getVantoriaLimitApiRequest;
  engine::Ref<PostVantoriaCoinsApiRequest> _postVantoriaCoinsApiRequest;
  engine::Ref<engine::SceneObject> _vantoriaDescriptionPopUp;
  engine::Event<bool> VantoriastEvent;  // true: a member's coins are shown

  void SendPostAndCollectCoin(CoinCollect* coin) override;
  /// From now on members walk into coins, others have to use them.
  void VantoriastListener(bool isMember);

 protected:
  void ListenToRequests(bool listens) override;

 private:
  void OnPersonalLimit(const VantoriaCoinsLimitResponse& response);
  void OnPersonalLimitError(engine::WebResult result, const std::string& error);
  void OnLimit(const VantoriaCoinsLimitResponse& response);
  void OnLimitError(engine::WebResult result, const std::string& error);
  void ManageVantoriaCoins();

  bool _isVantoriast = false;
  std::optional<VantoriaCoinsLimit> personal_, total_;
};
BOOST_DESCRIBE_STRUCT(ZevVantoriaCoinsManager, (ZevBaseCoinsManager),
                      (_getVantoriaPersonalLimitApiRequest, _getVantoriaLimitApiRequest,
                       _postVantoriaCoinsApiRequest, _vantoriaDescriptionPopUp, VantoriastEvent,
                       VantoriastListener))

/// Coins that are worth a token.
class ZevZvnCoinsManager : public ZevBaseCoinsManager {
 public:
  engine::Ref<GetZVNCoinsLimitApiRequest> _getZvnCoinsLimitApiRequest;
  engine::Ref<PostZvnCoinsApiRequest> _postZvnCoinsLimitApiRequest;

  void SendPostAndCollectCoin(CoinCollect* coin) override;

 protected:
  void ListenToRequests(bool listens) override;

 private:
  void OnLimit(const ZvnCoinsLimitResponse& response);
  void OnLimitError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(ZevZvnCoinsManager, (ZevBaseCoinsManager),
                      (_getZvnCoinsLimitApiRequest, _postZvnCoinsLimitApiRequest))

}  // namespace zevrin::commerce::coins

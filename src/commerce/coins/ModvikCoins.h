#pragma once
#include "commerce/coins/CoinList.h"
#include "session/Transaction.h"

// The coins of the partner Modvik. They have a balance of their own, and who has enough of them
// gets a promo code.

namespace zevrin::commerce::coins {

namespace ModvikCoins {

struct Balance {
  std::string currency;
  std::string balance;  // "12.50"

  std::string WholePart() const { return balance.substr(0, balance.find('.')); }
};
BOOST_DESCRIBE_STRUCT(Balance, (), (currency, balance))

struct ModvikBalance {
  Balance balance;
};
BOOST_DESCRIBE_STRUCT(ModvikBalance, (), (balance))

struct TextModvikPromoCodeResponse {
  std::string promocode;
};
BOOST_DESCRIBE_STRUCT(TextModvikPromoCodeResponse, (), (promocode))

struct ModvikCoin {
  int transaction_id = 0;
};
BOOST_DESCRIBE_STRUCT(ModvikCoin, (), (transaction_id))

using ModvikResponse = session::ZevResponse<ModvikCoin>;

}  // namespace ModvikCoins

using ModvikBalanceResponse = session::ZevResponse<ModvikCoins::ModvikBalance>;
using ModvikPromoCodeResponse = session::ZevResponse<ModvikCoins::TextModvikPromoCodeResponse>;

/// Asks for the balance, and tells the scene whether it is enough.
class GetModvikBalanceApiRequest
    : public session::BaseZevApiBearerGetRequest<ModvikBalanceResponse> {
 public:
  int _requiredNumberOfCoins = 20;
  engine::Event<std::string> OnModvikBalanceUpdated;  // whole coins
  engine::Event<> OnRequiredNumberOfCoinsReached;
  engine::Event<> OnDontRequiredNumberOfCoinsReached;

  void UpdateBalance() { Send(); }
  void UpdateBalanceDelayed(float seconds) {
    CallLater(&GetModvikBalanceApiRequest::UpdateBalance, seconds);
  }

 protected:
  std::string CreateUrl() override;
  void OnSuccessCallback(const ModvikBalanceResponse& response) override;
};
BOOST_DESCRIBE_STRUCT(GetModvikBalanceApiRequest,
                      (session::BaseZevApiBearerGetRequest<ModvikBalanceResponse>),
                      (_requiredNumberOfCoins, OnModvikBalanceUpdated,
                       OnRequiredNumberOfCoinsReached, OnDontRequiredNumberOfCoinsReached,
                       UpdateBalance, UpdateBalanceDelayed))

/// Books a coin.
class PostModvikCoinsTransactionApiRequest
    : public session::TransactionRequest<ModvikCoins::ModvikResponse> {
 public:
  std::string type;  // in a scene file "transactionType"
  int amount = 0;

 protected:
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override;
  bool IsClicked() const override { return false; }
};
BOOST_DESCRIBE_STRUCT(PostModvikCoinsTransactionApiRequest,
                      (session::TransactionRequest<ModvikCoins::ModvikResponse>), (amount))

/// Writes the promo code into a label.
class GetModvikPromoCode : public session::BaseZevApiBearerGetRequest<ModvikPromoCodeResponse> {
 public:
  std::string _key = "ModvikPromoCode";  // among the backend's configurations
  std::string _errorText = "Some error occured, try later";
  engine::Ref<engine::Label> _promoCodeText;
  engine::Event<> OnGetRequestResult;  // however it went

 protected:
  std::string CreateUrl() override;
  void OnSuccessCallback(const ModvikPromoCodeResponse& response) override;
  void OnErrorCallback(engine::WebResult result, const std::string& error) override;
};
BOOST_DESCRIBE_STRUCT(GetModvikPromoCode,
                      (session::BaseZevApiBearerGetRequest<ModvikPromoCodeResponse>),
                      (_key, _errorText, _promoCodeText, OnGetRequestResult))

/// Shows as many coins as the balance lacks, whenever the scene has asked for that, and books those
/// that are touched. There must be at least `maximumAmountOfCoins` in the list.
class ZevModvikCoinsManager : public engine::Component {
 public:
  engine::Ref<GetModvikBalanceApiRequest> _getModvikBalanceForCoinsVisibleApiRequest;
  engine::Ref<PostModvikCoinsTransactionApiRequest> _postModvikCoinsTransactionApiRequest;
  int maximumAmountOfCoins = 0;
  engine::Ref<ModvikCollectableCoins> _modvikCollectableCoins;
  CoinList CoinsList;

  /// One at a time. After a failure the coin can be touched again.
  void SendPostAndCollectModvikCoin(CoinCollect* coin);

 protected:
  void WhenEnabled() override { ListenToRequests(true); }
  void WhenDisabled() override { ListenToRequests(false); }

 private:
  void ListenToRequests(bool listens);
  void OnBalance(const ModvikBalanceResponse& response);
  void OnBalanceError(engine::WebResult result, const std::string& error);
  void OnBooked();
  void OnBookingFailed(engine::WebResult result, const std::string& error);

  engine::Ref<CoinCollect> _currentCoin;
};
BOOST_DESCRIBE_STRUCT(ZevModvikCoinsManager, (),
                      (_getModvikBalanceForCoinsVisibleApiRequest,
                       _postModvikCoinsTransactionApiRequest, maximumAmountOfCoins,
                       _modvikCollectableCoins, CoinsList, SendPostAndCollectModvikCoin))

}  // namespace zevrin::commerce::coins

#pragma once
#include "commerce/BasePaymentHandler.h"
#include "commerce/wallet/AmountEntry.h"

namespace zevrin::commerce::wallet {

struct ZVNData {
  float rate = 0;
};
BOOST_DESCRIBE_STRUCT(ZVNData, (), (rate))

struct GetZVNRatioResponse : session::ZevResponse<ZVNData> {
  int code = 0;
  std::string message;
  std::string signature;

  bool IsComplete() const { return data.rate > 0; }
};
BOOST_DESCRIBE_STRUCT(GetZVNRatioResponse, (session::ZevResponse<ZVNData>),
                      (code, message, signature))

/// Asks an outside service for an exchange rate. That is not told who asks.
class RatioRequest : public session::BaseZevApiPostRequest<GetZVNRatioResponse> {
 public:
  inline static std::string serviceAddress = "https://rates.zevrin.example";

 protected:
  engine::WebForm CreateForm() override { return {{"signature", "1"}}; }
  bool JustAsks() const override { return true; }
  bool CanBeSent(std::string& reasonAgainst) const override;
};
BOOST_DESCRIBE_STRUCT(RatioRequest, (session::BaseZevApiPostRequest<GetZVNRatioResponse>), ())

/// Dollars for a token.
class GetZVNToUSDRatioRequest : public RatioRequest {
 protected:
  std::string CreateUrl() override { return serviceAddress + "/index/rates/zvn/usd"; }
  bool IsAwaited() const override { return true; }
};
BOOST_DESCRIBE_STRUCT(GetZVNToUSDRatioRequest, (RatioRequest), ())

/// Roubles for a dollar.
class GetUSDToRubRatioRequest : public RatioRequest {
 protected:
  std::string CreateUrl() override { return serviceAddress + "/index/rates/usdt/rub"; }
};
BOOST_DESCRIBE_STRUCT(GetUSDToRubRatioRequest, (RatioRequest), ())

/// Writes the price of a token into a label whenever it is enabled, and nothing while that isn't
/// known.
class ZVNRatioController : public engine::Component {
 public:
  engine::Event<bool> OnKnown;  // whether it is
  engine::Event<> OnShown;      // for those who reckon with the label
  engine::Ref<GetZVNToUSDRatioRequest> _getZVNToUSDRatioRequest;
  engine::Ref<engine::Label> _text;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { ListenToRequest(false); }

 private:
  void ListenToRequest(bool listens);
  void OnRate(const GetZVNRatioResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
  void Show(float rate);  // 0: it isn't known
};
BOOST_DESCRIBE_STRUCT(ZVNRatioController, (), (OnKnown, OnShown, _getZVNToUSDRatioRequest, _text))

/// Turns the limits of a top-up, which are money, into tokens.
class ZevRubUsd : public engine::Component {
 public:
  engine::Ref<BasePaymentHandler> paymentHandler;
  engine::Ref<GetUSDToRubRatioRequest> getUSDToRubRatioRequest;
  engine::Ref<InputZVNHandler> inputZVNHandler;
  int limit = 0;                     // in roubles, for those who pay in them
  engine::Ref<engine::Label> price;  // of a token, in dollars
  int maxAmount = 0;                 // what the limit buys

  /// To what is worth 15 dollars.
  void SetMinValue();
  void ResetMinValue() { inputZVNHandler->SetWarningAmount(1); }
  /// There is none while a rate isn't known.
  void SetMaxAmount();
  void ResetMaxAmount() { inputZVNHandler->SetWarningAmountMax(InputZVNHandler::kNoMaximum); }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { ListenToRequest(false); }

 private:
  void ListenToRequest(bool listens);
  void OnRate(const GetZVNRatioResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
  /// Answers whether both rates are known.
  bool ReckonMaxAmount();

  float rate_ = 0;
};
BOOST_DESCRIBE_STRUCT(ZevRubUsd, (),
                      (paymentHandler, getUSDToRubRatioRequest, inputZVNHandler, limit, price,
                       maxAmount, SetMinValue, ResetMinValue, SetMaxAmount, ResetMaxAmount))

}  // namespace zevrin::commerce::wallet

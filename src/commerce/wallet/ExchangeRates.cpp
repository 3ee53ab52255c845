#include "commerce/wallet/ExchangeRates.h"

#include <cmath>

#include "commerce/wallet/WalletTexts.h"
#include "engine/text/Format.h"

namespace zevrin::commerce::wallet {

using engine::Format;

namespace {

constexpr double kLeastDollars = 15;

int WholeTokens(double tokens) {
  return static_cast<int>(std::clamp<double>(tokens, 0, InputZVNHandler::kNoMaximum));
}

}  // namespace

void ZVNRatioController::WhenEnabled() {
  ListenToRequest(true);
  _getZVNToUSDRatioRequest->Send();
}

void ZVNRatioController::ListenToRequest(bool listens) {
  engine::Listen(listens, _getZVNToUSDRatioRequest, this, &ZVNRatioController::OnRate,
                 &ZVNRatioController::OnError);
}

void ZVNRatioController::OnRate(const GetZVNRatioResponse& response) {
  engine::LogInfo(
      Format("[ZVNRatioController] OnSuccessRequest ZVN rate is: {0}", response.data.rate), this);
  Show(response.data.rate);
}

void ZVNRatioController::OnError(engine::WebResult result, const std::string& error) {
  LogFailure(*this, "getZVNToUSDRatioRequest", result, error);
  Show(_hardcodedValue);
}

void ZVNRatioController::Show(float rate) {
  _text->text = Format(engine::Culture::Current(), "{0}", rate);
  OnShown.Raise();
}

void ZevRubUsd::WhenEnabled() {
  ListenToRequest(true);
  getUSDToRubRatioRequest->Send();
}

void ZevRubUsd::ListenToRequest(bool listens) {
  engine::Listen(listens, getUSDToRubRatioRequest, this, &ZevRubUsd::OnRate, &ZevRubUsd::OnError);
}

void ZevRubUsd::OnRate(const GetZVNRatioResponse& response) {
  LogOutcome(*this, Format("Zev rub to usd ratio: {0}", response.data.rate));
  rate_ = response.data.rate;
  SetMaxAmount();
}

void ZevRubUsd::OnError(engine::WebResult result, const std::string& error) {
  LogFailure(*this, "Zev rub to usd request", result, error);
}

bool ZevRubUsd::ReckonMaxAmount() {
  const auto dollars = static_cast<float>(NumberIn(*price).value_or(0));
  if (rate_ <= 0 || dollars <= 0) return false;
  maxAmount = WholeTokens(static_cast<float>(limit) / rate_ / dollars);
  return true;
}

void ZevRubUsd::SetMinValue() {
  const double dollars = NumberIn(*price).value_or(0);
  if (dollars > 0)
    inputZVNHandler->SetWarningAmount(WholeTokens(std::ceil(kLeastDollars / dollars)));
}

void ZevRubUsd::SetMaxAmount() {
  if (!ReckonMaxAmount() || !paymentHandler->IsRuRegion) return ResetMaxAmount();
  inputZVNHandler->SetWarningAmountMax(maxAmount);
}

}  // namespace zevrin::commerce::wallet

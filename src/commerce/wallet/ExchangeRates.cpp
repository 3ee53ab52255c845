/*
 * Fetches two rates and turns them into what the amount field needs. ZVNRatioController writes the
 * token's price into a label, and ZevRubUsd reads a price back from a label to work out the
 * smallest and largest amount. A maximum needs both the rate and a shown price, so SetMaxAmount
 * has to run again when either changes.
 */
#include "commerce/wallet/ExchangeRates.h"

#include <cmath>

#include "commerce/wallet/WalletTexts.h"
#include "engine/text/Format.h"
#include "ui/ShownNumber.h"

namespace zevrin::commerce::wallet {

using engine::Format;

namespace {

constexpr double kLeastDollars = 15;

int WholeTokens(double tokens) {
  // Clamped before the cast, because converting a double beyond the range of int is undefined.
  return static_cast<int>(std::clamp<double>(tokens, 0, InputZVNHandler::kNoMaximum));
}

}  // namespace

bool RatioRequest::CanBeSent(std::string& reasonAgainst) const {
  if (!RequestSender::CanBeSent(reasonAgainst)) return false;
  if (serviceAddress.empty()) reasonAgainst = "no service tells the rates";
  return reasonAgainst.empty();
}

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
  // A failure is shown as rate 0: the text is emptied and OnKnown tells false.
  Show(0);
}

void ZVNRatioController::Show(float rate) {
  // Written out as plain digits, so a tiny rate isn't turned into exponent form before it is
  // parsed. The label carries this number beside the text in the person's culture.
  const auto price = engine::Decimal::Parse(engine::FormatNumber(rate, "0.##################"));
  const std::string text = rate > 0 ? Format(engine::Culture::Current(), "{0}", rate) : "";
  ui::ShownNumber::Show(*_text, price.value_or(0), text);
  OnKnown.Raise(rate > 0);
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
  const auto dollars = static_cast<float>(PriceIn(*price).value_or(0));
  if (rate_ <= 0 || dollars <= 0) return false;
  // With a limit of 10000, a rate of 100 and a price of 0.5, this is 100 dollars or 200 tokens.
  // Fractions are cut off, which keeps the result within the limit.
  maxAmount = WholeTokens(static_cast<float>(limit) / rate_ / dollars);
  return true;
}

void ZevRubUsd::SetMinValue() {
  const double dollars = PriceIn(*price).value_or(0);
  if (dollars > 0)
    inputZVNHandler->SetWarningAmount(WholeTokens(std::ceil(kLeastDollars / dollars)));
}

void ZevRubUsd::SetMaxAmount() {
  // The maximum is reckoned first, so maxAmount is brought up to date even where the region
  // doesn't apply it.
  if (!ReckonMaxAmount() || !paymentHandler->IsRuRegion) return ResetMaxAmount();
  inputZVNHandler->SetWarningAmountMax(maxAmount);
}

}  // namespace zevrin::commerce::wallet

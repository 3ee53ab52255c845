/*
 * Fills the buy requests from the amount that was typed and the region and driver the handler has
 * settled on, and hands on the page for paying for tokens.
 */
#include "commerce/AmountPaymentHandlers.h"

#include "ui/ShownNumber.h"

namespace zevrin::commerce {

namespace {

template <class Request>
bool FillAmount(Request& request, const std::string& text, const BasePaymentHandler& handler) {
  const auto amount = ui::ReadWhole(text);
  // Refused before anything is written, so the request keeps its earlier values.
  if (!amount) return false;
  request.IsRuRegion = handler.IsRuRegion;
  request.Amount = *amount;
  request.Driver = handler.paymentDriver;
  return true;
}

}  // namespace

bool MapNftPaymentHandler::Fill(NFTBuyApiRequest& request) {
  return FillAmount(request, Amount, *this);
}

bool ZVNPaymentHandler::Fill(ZVNBuyApiRequest& request) {
  return FillAmount(request, Amount, *this);
}

void ZVNPaymentHandler::Take(const ZVNBuyResponse& response) {
  PurchaseStatusCheck->StartChecking(response.data.id);
  onPaymentUrlReceived.Raise(response.data.payment_url);
}

}  // namespace zevrin::commerce

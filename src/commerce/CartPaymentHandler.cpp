#include "commerce/CartPaymentHandler.h"

#include "engine/text/Format.h"

namespace zevrin::commerce {

bool CartPaymentHandler::Fill(CartBuyApiRequest& request) {
  request.IsRuRegion = IsRuRegion;
  request.Email = session::ZevConfig::userProfile()->email;
  request.Driver = paymentDriver;
  return true;
}

void CartPaymentHandler::OnFailure(engine::WebResult result, const std::string& error) {
  engine::LogWarning(
      engine::Format("OnCartBuyRequestError! Request result:{0} message:{1}", result, error), this);
}

}  // namespace zevrin::commerce

#include "commerce/CartPaymentHandler.h"

namespace zevrin::commerce {

bool CartPaymentHandler::Fill(CartBuyApiRequest& request) {
  request.IsRuRegion = IsRuRegion;
  request.Email = session::ZevConfig::userProfile()->email;
  request.Driver = paymentDriver;
  return true;
}

}  // namespace zevrin::commerce

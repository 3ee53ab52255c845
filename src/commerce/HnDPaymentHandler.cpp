/*
 * Logs a failed house purchase as a warning, and passes the order's id and payment address on to
 * Follow().
 */
#include "commerce/HnDPaymentHandler.h"

#include "engine/text/Format.h"

namespace zevrin::commerce {

void HnDPaymentHandler::OnFailure(engine::WebResult result, const std::string& error) {
  engine::LogWarning(engine::Format("OnHnDError! Request result:{0} message:{1}", result, error),
                     this);
}

void HnDPaymentHandler::Take(const HouseAndGroundBuyData& response) {
  Follow(response.id, response.payment_url);
}

}  // namespace zevrin::commerce

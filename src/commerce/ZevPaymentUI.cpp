/*
 * Links the payment buttons to one handler and reacts to its events: a received URL opens the web
 * view, and an error closes it.
 */
#include "commerce/ZevPaymentUI.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::commerce {

using engine::LogInfo;

void ZevPaymentUI::WhenCreated() {
  for (const auto& button : paymentButtons) {
    LogInfo("Button " + button->Owner().name + " sets up", this);
    // No type is passed, so each button keeps its own way to pay.
    button->Setup(*paymentHandler);
  }
}

void ZevPaymentUI::ListenToRequests(bool listens) {
  if (!paymentHandler) return;
  engine::Listen(listens, paymentHandler->onPaymentError, this, &ZevPaymentUI::OnPaymentError);
  engine::Listen(listens, paymentHandler->onPaymentUrlReceived, this,
                 &ZevPaymentUI::OnPaymentUrlReceived);
}

void ZevPaymentUI::OnPaymentError() {
  LogInfo("Payment error", this);
  webViewHandler->CloseWebView();
}

}  // namespace zevrin::commerce

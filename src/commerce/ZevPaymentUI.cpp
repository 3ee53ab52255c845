#include "commerce/ZevPaymentUI.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::commerce {

using engine::LogInfo;

void ZevPaymentUI::WhenCreated() {
  for (const auto& button : paymentButtons) {
    LogInfo("Button " + button->Owner().name + " sets up", this);
    button->Setup(*paymentHandler);
  }
}

void ZevPaymentUI::WhenEnabled() {
  paymentHandler->onPaymentError.Add(this, &ZevPaymentUI::OnPaymentError);
  paymentHandler->onPaymentUrlReceived.Add(this, &ZevPaymentUI::OnPaymentUrlReceived);
}

void ZevPaymentUI::WhenDisabled() {
  if (!paymentHandler) return;
  paymentHandler->onPaymentError.Remove(this, &ZevPaymentUI::OnPaymentError);
  paymentHandler->onPaymentUrlReceived.Remove(this, &ZevPaymentUI::OnPaymentUrlReceived);
}

void ZevPaymentUI::OnPaymentError() {
  LogInfo("Payment error", this);
  webViewHandler->CloseWebView();
}

}  // namespace zevrin::commerce

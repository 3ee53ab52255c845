#pragma once
#include "commerce/ZevPaymentButton.h"
#include "session/WebViewHandler.h"

namespace zevrin::commerce {

/// Where people choose how to pay. Opens the page where they do it.
class ZevPaymentUI : public LastingListener {
 public:
  engine::Ref<BasePaymentHandler> paymentHandler;
  engine::Ref<session::WebViewHandler> webViewHandler;
  std::vector<engine::Ref<ZevPaymentButton>> paymentButtons;

 protected:
  void WhenCreated() override;
  void ListenToRequests(bool listens) override;

 private:
  void OnPaymentError();
  void OnPaymentUrlReceived(const std::string& url) { webViewHandler->OpenWebView(url); }
};
BOOST_DESCRIBE_STRUCT(ZevPaymentUI, (), (paymentHandler, webViewHandler, paymentButtons))

}  // namespace zevrin::commerce

#pragma once
#include "engine/scene/Types.h"

namespace zevrin::session {

class WebViewWrapper;

/// Shows people pages of outside services, such as the one where they pay. While one is open, the
/// scene shows what belongs to it.
class WebViewHandler : public engine::Component {
 public:
  engine::Event<> OnPaymentUIOpen;
  engine::Event<> OnPaymentUIClose;
  engine::Ref<WebViewWrapper> webViewWrapper;  // none: it makes one that fills the screen
  engine::Ref<engine::SceneObject> paymentGroup;

  void OpenWebView(const std::string& url);  // "" does nothing
  void CloseWebView();

 protected:
  void WhenCreated() override { ShowGroup(false); }

 private:
  void ShowGroup(bool shown);
};
BOOST_DESCRIBE_STRUCT(WebViewHandler, (),
                      (OnPaymentUIOpen, OnPaymentUIClose, webViewWrapper, paymentGroup, OpenWebView,
                       CloseWebView))

}  // namespace zevrin::session

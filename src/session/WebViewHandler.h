#pragma once
#include "engine/scene/Types.h"

namespace zevrin::session {

/// Shows people pages of outside services, such as the one where they pay. The page opens in their
/// own browser; meanwhile the scene shows what belongs to it.
class WebViewHandler : public engine::Component {
 public:
  engine::Event<> OnPaymentUIOpen;
  engine::Event<> OnPaymentUIClose;
  engine::Ref<engine::SceneObject> paymentGroup;

  void OpenWebView(const std::string& url);  // "" does nothing
  void CloseWebView();

 protected:
  void WhenCreated() override { ShowGroup(false); }

 private:
  void ShowGroup(bool shown);
};
BOOST_DESCRIBE_STRUCT(WebViewHandler, (),
                      (OnPaymentUIOpen, OnPaymentUIClose, paymentGroup, OpenWebView, CloseWebView))

}  // namespace zevrin::session

/*
 * Opens a page through a WebViewWrapper, which is made at the first need and kept, and shows
 * paymentGroup meanwhile. Closing raises its event even if no page was open.
 */
#include "session/WebViewHandler.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/web/Address.h"
#include "session/WebViewWrapper.h"

namespace zevrin::session {

void WebViewHandler::OpenWebView(const std::string& url) {
  if (url.empty()) return;
  if (!webViewWrapper) webViewWrapper = &Owner().Add<WebViewWrapper>();
  webViewWrapper->url = url;
  // An address that is refused ends here, before the group is shown or a listener hears of it.
  if (!webViewWrapper->Open()) return;
  ShowGroup(true);
  OnPaymentUIOpen.Raise();
  engine::LogInfo("ZevPaymentUI - open url:" + std::string(engine::WithoutQuery(url)), this);
}

void WebViewHandler::CloseWebView() {
  if (webViewWrapper) webViewWrapper->Close();
  ShowGroup(false);
  OnPaymentUIClose.Raise();
}

void WebViewHandler::ShowGroup(bool shown) {
  if (paymentGroup) paymentGroup->SetActive(shown);
}

}  // namespace zevrin::session

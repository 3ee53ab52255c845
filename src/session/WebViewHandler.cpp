#include "session/WebViewHandler.h"

#include "engine/core/Console.h"
#include "engine/platform/Pages.h"
#include "engine/scene/SceneObject.h"
#include "engine/web/Address.h"

namespace zevrin::session {

void WebViewHandler::OpenWebView(const std::string& url) {
  if (url.empty() || !engine::OpenPage(url)) return;
  ShowGroup(true);
  OnPaymentUIOpen.Raise();
  engine::LogInfo("ZevPaymentUI - open url:" + std::string(engine::WithoutQuery(url)), this);
}

void WebViewHandler::CloseWebView() {
  ShowGroup(false);
  OnPaymentUIClose.Raise();
}

void WebViewHandler::ShowGroup(bool shown) {
  if (paymentGroup) paymentGroup->SetActive(shown);
}

}  // namespace zevrin::session

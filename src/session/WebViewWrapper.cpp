/*
 * Puts one web page at a time over a rectangle of the screen. Open() turns the settings into a
 * WebView that a WebViewObject owns, on a scene object made for it, so destroying that object
 * closes the page. The page reports to Hear(), and the controls reach it through View(), which is
 * null while none is open.
 */
#include "session/WebViewWrapper.h"

#include "engine/core/Console.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "engine/web/Address.h"

namespace zevrin::session {

using engine::Format;
using engine::LogInfo;
using engine::Vector2;
using engine::WebView;

// On a screen of 3840 by 2160 and a canvas of 1920 by 1080 the scale is 2. A rectangle of 800 by
// 600 at (100, 50) becomes 1600 by 1200 at (200, 100), which leaves Left 1320, Right 920, Top 380
// and Bottom 580. A positive y lies upwards and so takes from Top.
WebViewMargin WebViewMargin::Around(const engine::RectTransform& rect, Vector2 canvasSize) {
  const Vector2 screen{static_cast<float>(engine::Screen::Width()),
                       static_cast<float>(engine::Screen::Height())};
  const float scale = screen.x / canvasSize.x;  // a canvas grows with the width alone
  const Vector2 place = rect.AnchoredPosition() * scale, size = rect.SizeDelta() * scale;
  const Vector2 beside = (screen - size) / 2;
  const WebViewMargin margin{.Left = static_cast<int>(beside.x + place.x),
                             .Right = static_cast<int>(beside.x - place.x),
                             .Top = static_cast<int>(beside.y - place.y),
                             .Bottom = static_cast<int>(beside.y + place.y)};
  LogInfo(Format("sizeCopy obj position:({0}, {1}) sizeDelta:({2}, {3})", place.x, place.y, size.x,
                 size.y));
  LogInfo(Format("screen width:{0} height:{1} ratio x:{2} y:{3}", screen.x, screen.y, scale,
                 screen.y / canvasSize.y));
  LogInfo(Format("margin Left:{0} margin.Right:{1} margin.Top:{2} margin.Bottom:{3}", margin.Left,
                 margin.Right, margin.Top, margin.Bottom));
  return margin;
}

void WebViewWrapper::CopySize() {
  // Around() divides by this width, so zero must not get there.
  if (!webViewSizeCopyRect || refScreenSize.x <= 0) return;
  Margin = WebViewMargin::Around(*webViewSizeCopyRect, refScreenSize);
}

bool WebViewWrapper::Open() {
  Close();
  if (!url.starts_with("http")) return false;
  // Overwrites what SetMargin() has set, provided there is a rectangle to copy.
  if (isAlwaysCopyMarginFromRef) CopySize();

  WebView::Settings settings{.left = Margin.Left,
                             .top = Margin.Top,
                             .right = Margin.Right,
                             .bottom = Margin.Bottom,
                             .cornerRadius = RoundCornersRadius,
                             .textZoom = TextScale,
                             .canZoom = IsZoomEnabled};
  // Holds a Ref and not a bare `this`, since a report may come when the wrapper is gone.
  settings.listener = [self = engine::Ref<WebViewWrapper>(this)](WebView::Report report,
                                                                 const std::string& message) {
    if (self) self->Hear(report, message);
  };
  auto* holder = webViewHolder ? webViewHolder.Get() : &GetTransform();
  page_ = &engine::SceneObject::Make("WebViewObject", holder).Add<WebViewObject>();
  page_->view = WebView::Make(settings);
  if (!View()->Load(engine::Replace(url, " ", "%20"))) {
    Close();
    return false;
  }
  SetInteractable(true);
  return true;
}

void WebViewWrapper::Close() {
  if (page_) engine::Destroy(&page_->Owner());
  // Emptied at once, so that View() gives null no matter when the object is really destroyed.
  page_ = {};
}

void WebViewWrapper::SetInteractable(bool interactable) {
  if (View()) View()->SetInteractable(interactable);
}

void WebViewWrapper::GoOnPreviousPage() {
  if (View()) View()->GoBack();
}

void WebViewWrapper::GoOnNextPage() {
  if (View()) View()->GoForward();
}

void WebViewWrapper::Reload() {
  if (View()) View()->Reload();
}

/// Cookies and queries hold what proves who somebody is, so they stay out of the log.
void WebViewWrapper::Hear(WebView::Report report, const std::string& message) {
  // Indexed by the value of the report, so the names must stand in the order of that enum; at()
  // throws for a value beyond them.
  constexpr std::array kNames{"CallFromJS",    "CallOnError",  "CallOnHttpError", "CallOnLoaded",
                              "CallOnStarted", "CallOnHooked", "CallOnCookies"};
  const std::string shown(report == WebView::Report::Cookies ? "" : engine::WithoutQuery(message));
  LogInfo(kNames.at(static_cast<std::size_t>(report)) + ('[' + shown + ']'), this);
  if (report == WebView::Report::Loaded && View()) View()->Evaluate("'ua=' + navigator.userAgent");
}

void WebViewExample::WhenCreated() {
  webViewWrapper->Margin = WebViewMargin::Around(*webWrapperSizeCopy, {refX, refY});
  inputField->OnValueChanged.Add(this, &WebViewExample::SetLink);
  slider->OnValueChanged.Add(this, &WebViewExample::SetTextScale);
  // Takes the text that the field holds already, so that there is an address before the first
  // edit.
  SetLink(inputField->Text());
}

void WebViewExample::SetTextScale(float percent) {
  // The fraction is cut off: 99.9 gives 99, and the label shows that same whole number.
  webViewWrapper->TextScale = static_cast<int>(percent);
  sliderText->text = std::to_string(webViewWrapper->TextScale);
}

}  // namespace zevrin::session

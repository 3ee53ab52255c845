#pragma once
#include <memory>

#include "engine/platform/WebView.h"
#include "engine/scene/Types.h"
#include "engine/ui/InputField.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Slider.h"

namespace zevrin::session {

/// Pixels from the edges of the screen.
struct WebViewMargin {
  int Left = 0, Right = 0, Top = 0, Bottom = 0;

  /// Around a rectangle that hangs in the middle of a canvas of that size.
  static WebViewMargin Around(const engine::RectTransform& rect, engine::Vector2 canvasSize);
};
BOOST_DESCRIBE_STRUCT(WebViewMargin, (), (Left, Right, Top, Bottom))

enum class WebViewMode { Recommended, Mobile, Desktop };
BOOST_DESCRIBE_ENUM(WebViewMode, Recommended, Mobile, Desktop)

/// Keeps a page open while its object lives.
class WebViewObject : public engine::Component {
 public:
  std::unique_ptr<engine::WebView> view;

 protected:
  void WhenDestroyed() override { view.reset(); }
};

/// Shows one web page at a time, over a rectangle of the screen where the platform can do that.
/// What is set counts from the next Open() on.
class WebViewWrapper : public engine::Component {
 public:
  std::string url;
  WebViewMargin Margin;
  int RoundCornersRadius = 24;
  WebViewMode ContentMode = WebViewMode::Recommended;  // has no effect
  int TextScale = 100;                                 // percent
  bool IsZoomEnabled = true;
  engine::Ref<engine::Transform> webViewHolder;  // none: its own object

  bool isAlwaysCopyMarginFromRef = true;
  engine::Ref<engine::RectTransform> webViewSizeCopyRect;  // none: the margin stays
  engine::Vector2 refScreenSize{1920, 1080};               // of its canvas

  void SetUrl(const std::string& address) { url = address; }
  void SetMargin(WebViewMargin margin) { Margin = margin; }
  void SetContentMode(WebViewMode mode) { ContentMode = mode; }
  void SetZoom(bool enabled) { IsZoomEnabled = enabled; }
  void SetTextZoom(int percent) { TextScale = percent; }
  void CopySize();

  /// Answers whether the page is being loaded; only addresses of the web are.
  bool Open();
  void Close();

  // These do nothing while no page is open.
  void SetInteractable(bool interactable);
  void GoOnPreviousPage();
  void GoOnNextPage();
  void Reload();

 private:
  engine::WebView* View() const { return page_ ? page_->view.get() : nullptr; }
  void Hear(engine::WebView::Report report, const std::string& message);

  engine::Ref<WebViewObject> page_;
};
BOOST_DESCRIBE_STRUCT(WebViewWrapper, (),
                      (url, Margin, RoundCornersRadius, ContentMode, TextScale, IsZoomEnabled,
                       webViewHolder, isAlwaysCopyMarginFromRef, webViewSizeCopyRect, refScreenSize,
                       SetUrl, SetMargin, SetContentMode, SetZoom, SetTextZoom, CopySize, Open,
                       Close, SetInteractable, GoOnPreviousPage, GoOnNextPage, Reload))

/// A screen to try that on, with a field for the address and a slider for the size of the text.
class WebViewExample : public engine::Component {
 public:
  engine::Ref<WebViewWrapper> webViewWrapper;
  engine::Ref<engine::Label> sliderText;
  engine::Ref<engine::Slider> slider;
  engine::Ref<engine::InputField> inputField;
  engine::Ref<engine::RectTransform> webWrapperSizeCopy;
  std::string linkPrefix;
  float refX = 1920, refY = 1080;

 protected:
  void WhenCreated() override;

 private:
  void SetLink(const std::string& text) { webViewWrapper->url = linkPrefix + text; }
  void SetTextScale(float percent);
};
BOOST_DESCRIBE_STRUCT(WebViewExample, (),
                      (webViewWrapper, sliderText, slider, inputField, webWrapperSizeCopy,
                       linkPrefix, refX, refY))

struct WebGLSelfLink {
  /// For the tab of a page that embeds the program. This build lies in none.
  static void OpenURLSameTab(const std::string& /*url*/) {}
};

}  // namespace zevrin::session

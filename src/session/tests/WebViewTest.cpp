/*
 * Checks which addresses become a page and where the page lies. The first test sets
 * WebView::maker, so that opening a page creates an Overlay whose settings and address can be read
 * back; the second goes through the handler and looks at what the platform's browser was given.
 */
#include "engine/platform/Screen.h"
#include "session/WebViewHandler.h"
#include "session/WebViewWrapper.h"
#include "session/tests/SessionTest.h"

namespace zevrin::session {
namespace {

using engine::WebView;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::Not;

/// As a platform has it that lays pages over the screen.
struct Overlay : WebView {
  // Holds the overlays alive at the moment, since the constructor adds and the destructor removes
  // them; its size tells how many pages lie open.
  inline static std::vector<Overlay*> all;

  explicit Overlay(Settings settings) : settings(std::move(settings)) { all.push_back(this); }
  ~Overlay() override { std::erase(all, this); }
  bool Load(const std::string& address) override { return page = address, true; }
  void Reload() override {}

  Settings settings;
  std::string page;
};

using WebViewTest = SessionTest;

TEST_F(WebViewTest, OnePageAtATimeLiesOverItsRectangle) {
  WebView::maker = [](const auto& settings) { return std::make_unique<Overlay>(settings); };
  engine::Screen::Set(960, 600);
  auto& wrapper = world.Add<WebViewWrapper>();
  wrapper.webViewSizeCopyRect = &world.Add<engine::RectTransform>();
  wrapper.webViewSizeCopyRect->SetSizeDelta({1000, 600});
  wrapper.webViewSizeCopyRect->SetAnchoredPosition({20, 40});
  for (const char* address : {"file:///etc", "https://pay.test/", "https://pay.test/a b"}) {
    wrapper.SetUrl(address);
    wrapper.Open();
  }
  world.Frames();
  ASSERT_EQ(Overlay::all.size(), 1u);
  const auto& [left, top, right, bottom, radius, zoom, zooms, tell] = Overlay::all[0]->settings;
  // The rectangle counts at half size: 1000 by 600 becomes 500 by 300. Centred on 960 by 600 that
  // leaves 230 at the sides and 150 above and below; the shift of 20 and 40, halved, makes 240,
  // 220, 130 and 170.
  EXPECT_THAT((std::array{left, right, top, bottom}), ElementsAre(240, 220, 130, 170));
  EXPECT_EQ(Overlay::all[0]->page, "https://pay.test/a%20b");

  // Reports of a page can carry secrets. The logged address ends before its question mark, and the
  // cookies do not show up in the log.
  tell(WebView::Report::Cookies, "session=secret");
  tell(WebView::Report::Loaded, "https://pay.test/done?token=secret");
  EXPECT_THAT(world.lines.Texts(), Contains("CallOnLoaded[https://pay.test/done]"));
  EXPECT_THAT(world.lines.Texts(), Not(Contains(HasSubstr("secret"))));
}

TEST_F(WebViewTest, ElsewhereThePageOpensInTheBrowser) {
  auto& handler = world.Add<WebViewHandler>();
  // "httpx:run" starts with the letters http, so a check of those letters alone would let it
  // through.
  for (const char* address : {"", "httpx:run", "https://pay.test/1"}) handler.OpenWebView(address);
  EXPECT_THAT(world.platform.pages.opened, ElementsAre("https://pay.test/1"));
}

}  // namespace
}  // namespace zevrin::session

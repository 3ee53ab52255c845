/*
 * Draws a window that lists content operations with their progress and lets a click look into a
 * loaded catalog. Loads started here, or handed to AddOperationDependencies, join one list and
 * stay there when they are done. DrawWindow walks that list at each draw, and DrawNode follows
 * every operation down through its dependencies. A click on a catalog's row makes it the selected
 * bundle, which DrawBundle lists below that row.
 */
#include "content/AddressableAssetDownloader.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"

namespace zevrin::content {

using engine::Content;
using engine::ContentKind;
using engine::Format;
using engine::Gui;
using engine::LogInfo;
using engine::Screen;

namespace {

constexpr float kShareOfScreen = 0.8f, kMargin = 20;
constexpr float kRowHeight = 25;

// No expected octets means that nothing has to be fetched. Otherwise 512 received of 2048 come to
// 0.5 and 2 kb, and a progress of 0.25 to 25 percent.
std::string StateOf(const engine::ContentOperation& operation, const std::string& name) {
  const auto expected = operation.ExpectedOctets();
  const std::string status =
      expected == 0
          ? "FROM CACHE"
          : Format("{0}kb / {1}kb", static_cast<double>(operation.ReceivedOctets()) / 1024,
                   static_cast<double>(expected) / 1024);
  return Format("{0} - {1}% ({2})", name, operation.Progress() * 100, status);
}

}  // namespace

// The screen is measured once, here. At 1000 by 500 the last two values come to 780 and 380.
AddressableAssetDownloader::AddressableAssetDownloader()
    : windowRect_{kMargin, kMargin, kShareOfScreen * static_cast<float>(Screen::Width()) - kMargin,
                  kShareOfScreen * static_cast<float>(Screen::Height()) - kMargin} {}

void AddressableAssetDownloader::WhenCreated() {
  if (dontDestroyOnLoad) Owner().KeepAcrossScenes();
}
void AddressableAssetDownloader::WhenEnabled() {
  // Must mirror the Remove in WhenDisabled, or a component that is switched off would still be
  // drawn.
  Gui::OnDraw().Add(this, &AddressableAssetDownloader::DrawWindow);
}
void AddressableAssetDownloader::WhenDisabled() {
  Gui::OnDraw().Remove(this, &AddressableAssetDownloader::DrawWindow);
}

void AddressableAssetDownloader::LoadAssetAsync(const std::string& assetLabel) {
  AddOperationDependencies(Content::Instantiate(assetLabel, &GetTransform()));
}

void AddressableAssetDownloader::LoadSceneAsync(const std::string& sceneLabel) {
  // The search serves the log only; the scene is loaded by its label whatever has been found.
  for (const auto& location : Content::Find(sceneLabel)) {
    LogInfo(Format("{0} location: {1}", sceneLabel, location.asset));
  }
  AddOperationDependencies(Content::LoadScene(sceneLabel));
}

void AddressableAssetDownloader::AddOperationDependencies(
    const engine::ContentOperation& operation) {
  const auto count = operation.Dependencies().size();
  if (count > 1) LogInfo(Format("{0} dependencies loading for {1}", count, operation.Name()));
  asyncOperationsList_.push_back(operation);
}

void AddressableAssetDownloader::DrawWindow() {
  // The rectangle that comes back is kept, so the next draw starts from where this one left the
  // window.
  windowRect_ = Gui::Window(0, windowRect_, "Addressables", [this] {
    for (const auto& operation : asyncOperationsList_) DrawNode(operation, 0);
  });
}

// Only an operation whose result is a catalog can be selected; a click on another one does
// nothing. At level 0 the heading of the dependencies is indented by 10 and the dependencies
// themselves, at level 2, by 20.
void AddressableAssetDownloader::DrawNode(const engine::ContentOperation& operation, int level) {
  const auto* bundle = operation.ResultAs<Content::Catalog>();
  Gui::Row([&] {
    Gui::Space(10.f * static_cast<float>(level));
    if (Gui::Button(StateOf(operation, operation.Name()), guiStyle) && bundle) Select(*bundle);
  });
  if (bundle && *bundle == selectedBundle_) DrawBundle(*bundle, level);
  const auto& dependencies = operation.Dependencies();
  if (dependencies.empty()) return;
  Gui::Row([&] {
    Gui::Space(10.f * static_cast<float>(level + 1));
    Gui::Text(StateOf(operation, Format("Dependencies ({0})", dependencies.size())), guiStyle);
  });
  for (const auto& needed : dependencies) DrawNode(needed, level + 2);
}

void AddressableAssetDownloader::Select(const Content::Catalog& bundle) {
  selectedBundle_ = bundle;
  // The old offset belongs to the list of another bundle.
  scrollPosition_ = 0;
  const auto& all = bundle->Locations();
  const auto scenes = std::ranges::count(all, ContentKind::Scene, &engine::ContentLocation::kind);
  LogInfo(Format("Asset paths: {0}, names: {1}", scenes, std::ssize(all) - scenes));
}

void AddressableAssetDownloader::DrawBundle(const Content::Catalog& bundle, int level) {
  const auto& all = bundle->Locations();
  // Three rows need a height of 75. On a screen 1000 high the view stops growing at 800, which is
  // 32 rows, and the rest must be scrolled to.
  const engine::Vector2 size{kShareOfScreen * static_cast<float>(Screen::Width()),
                             std::min(kShareOfScreen * static_cast<float>(Screen::Height()),
                                      kRowHeight * static_cast<float>(all.size()))};
  scrollPosition_ = Gui::ScrollView(scrollPosition_, size, [&] {
    // Two passes put the scenes first and keep the catalog's order within both groups.
    for (const bool isScene : {true, false}) {
      for (const auto& [key, asset, kind] : all) {
        if ((kind == ContentKind::Scene) != isScene) continue;
        Gui::Row([&] {
          Gui::Space(20.f * static_cast<float>(level));
          if (Gui::Button(asset, guiStyle) && kind == ContentKind::Template)
            Content::Instantiate(key, nullptr, engine::Foreign::Is(*this));
        });
      }
    }
  });
}

}  // namespace zevrin::content

/*
 * Uses the downloader's panel as a developer would: it loads a catalog and a template, reads the
 * labels on the screen and clicks on them until the template stands in the scene. Labels are found
 * by their place in the list, so one more or one fewer on the panel shifts the numbers in this
 * test.
 */
#include "content/AddressableAssetDownloader.h"

#include "content/tests/ContentTest.h"
#include "engine/input/TestDevices.h"
#include "engine/platform/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTypes.h"

namespace zevrin::content {
namespace {

using engine::Scenes;
using testing::Contains;
using testing::StartsWith;

using AddressableAssetDownloaderTest = ContentTest;

TEST_F(AddressableAssetDownloaderTest, ADeveloperSeesWhatIsFetchedAndPlacesTemplates) {
  engine::RegisterUiTypes();
  engine::TestDevices devices;
  engine::Screen::Set(1000, 800);
  // Gathers the labels with text anew at each call, because a click changes which ones are shown.
  const auto labels = [] {
    std::vector<engine::Label*> labels;
    for (const auto* canvas : engine::Canvas::All()) {
      for (const auto& shown : canvas->Graphics()) {
        auto* label = dynamic_cast<engine::Label*>(shown.graphic);
        if (label && !label->text.empty()) labels.push_back(label);
      }
    }
    return labels;
  };
  const auto click = [&](std::size_t place) {
    // Corners 0 and 2 lie opposite each other, so half their sum is the middle. Press and release
    // get frames of their own.
    const auto corners = labels().at(place)->GetRect().WorldCorners();
    const auto middle = (corners[0] + corners[2]) / 2;
    devices.mouse.MoveTo({middle.x, middle.y});
    devices.mouse.Press(engine::MouseButton::Left);
    world.Frames();
    devices.mouse.Release(engine::MouseButton::Left);
    world.Frames();
  };
  auto& inspector = world.Add<AddressableAssetDownloader>();
  engine::Content::LoadCatalog(kHost + std::string("/1/spaces/Park/catalog.json"));
  world.Frames(3);
  inspector.LoadAssetAsync("spaces/Park/templates/Chair");
  world.Frames(3);
  EXPECT_EQ(inspector.GetTransform().Children().size(), 1u);
  ASSERT_EQ(labels().size(), 4u);
  EXPECT_EQ(labels()[0]->text, "Addressables");
  // 90 bytes divided by 1024, not rounded.
  EXPECT_EQ(labels()[1]->text,
            "spaces/Park/templates/Chair - 100% (0.087890625kb / 0.087890625kb)");
  EXPECT_THAT(labels()[2]->text, StartsWith("Dependencies (1) - 100%"));
  EXPECT_THAT(labels()[3]->text, StartsWith("spaces/Park - 100%"));
  click(3);
  EXPECT_THAT(world.lines.Texts(), Contains("Asset paths: 1, names: 1"));
  ASSERT_EQ(labels().size(), 6u) << "what it holds";
  // Opening the space has added places 4 and 5; the last one places the template.
  click(5);
  world.Frames(3);
  EXPECT_EQ(Scenes::Active().Roots().back()->name, "Chair of the Park");
}

}  // namespace
}  // namespace zevrin::content

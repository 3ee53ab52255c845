/*
 * Runs the scene relays and the developer's asset view in a small world. The first two tests raise
 * a static event or add a loading behaviour and then read the diary. The last one works the view
 * as a user would, finding labels on the canvases and clicking them with a test mouse. Frames run
 * between the steps because loads and clicks take effect there.
 */
#include "content/SceneLoadRelays.h"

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
using testing::ElementsAre;
using testing::StartsWith;

struct SceneLoadRelaysTest : ContentTest {
  Diary& diary = world.Add<Diary>();
};

TEST_F(SceneLoadRelaysTest, ARelayThatWasSwitchedOffAndOnTellsEachThingOnce) {
  auto& relay = world.Add<AddressableSceneLoaderEventsListener>();
  relay.OnStartLoading.Add(&diary, &Diary::Write);
  relay.SetEnabled(false);
  AddressableSceneLoader::OnSceneLoadStartedGlobal.Raise("unheard");
  relay.SetEnabled(true);
  AddressableSceneLoader::OnSceneLoadStartedGlobal.Raise("Park");
  // One line, not two: switching on again must not leave a second subscription, nor may the event
  // raised meanwhile be caught up.
  EXPECT_THAT(diary.lines, ElementsAre("Park"));
}

TEST_F(SceneLoadRelaysTest, ASceneOfTheProgramOpensUnlessItIsOpen) {
  diary.Owner().KeepAcrossScenes();
  // The return type is spelled out because a lambda without one would return a copy of the
  // behaviour.
  const auto open = [&](const std::string& name) -> LoadSceneAsyncBehaviour& {
    auto& behaviour = world.Add<LoadSceneAsyncBehaviour>();
    behaviour.sceneName = name;
    behaviour.onLoaded.Add(&diary, &Diary::WriteDone);
    world.Frames(3);
    return behaviour;
  };
  EXPECT_FALSE(open("First").IsEnabled());
  // The scene the test began with and First, which was added beside it.
  EXPECT_EQ(Scenes::All().size(), 2u);
  open("First");
  EXPECT_EQ(Scenes::All().size(), 2u);
  // onLoaded is raised on both calls, though the second opened no further scene.
  EXPECT_EQ(diary.Take().size(), 2u);
  EXPECT_TRUE(open("None").IsEnabled());
  EXPECT_TRUE(diary.Take().empty()) << "it has not opened";
}

TEST_F(SceneLoadRelaysTest, ADeveloperSeesWhatIsFetchedAndPlacesTemplates) {
  engine::RegisterUiTypes();
  engine::TestDevices devices;
  engine::Screen::Set(1000, 800);
  // Collected anew on each call, since a click changes what is shown. The places used below count
  // only labels that have text.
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
    const auto corners = labels().at(place)->GetRect().WorldCorners();
    // Corners 0 and 2 lie opposite each other, so their mean is the middle.
    const auto middle = (corners[0] + corners[2]) / 2;
    devices.mouse.MoveTo({middle.x, middle.y});
    // Press and release get a frame each, so the view meets them as two separate changes.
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
  // The size in the next text stands for 90 bytes: 90 / 1024 = 0.087890625.
  EXPECT_EQ(labels()[0]->text, "Addressables");
  EXPECT_EQ(labels()[1]->text,
            "spaces/Park/templates/Chair - 100% (0.087890625kb / 0.087890625kb)");
  EXPECT_THAT(labels()[2]->text, StartsWith("Dependencies (1) - 100%"));
  EXPECT_THAT(labels()[3]->text, StartsWith("spaces/Park - 100%"));
  click(3);
  EXPECT_THAT(world.lines.Texts(), Contains("Asset paths: 1, names: 1"));
  ASSERT_EQ(labels().size(), 6u) << "what it holds";
  // There are two more labels than before the first click. The last one stands for the template,
  // and a click on it places that among the active scene's roots.
  click(5);
  world.Frames(3);
  EXPECT_EQ(Scenes::Active().Roots().back()->name, "Chair of the Park");
}

}  // namespace
}  // namespace zevrin::content

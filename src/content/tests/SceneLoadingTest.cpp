/*
 * Checks a relay for scene load events and a behaviour that opens a scene beside the current one,
 * with a diary recording what they raise.
 */
#include "content/AddressableSceneLoaderEventsListener.h"
#include "content/SimpleSceneLoaders.h"
#include "content/tests/ContentTest.h"

namespace zevrin::content {
namespace {

using engine::Scenes;
using testing::ElementsAre;

struct SceneLoadingTest : ContentTest {
  Diary& diary = world.Add<Diary>();
};

TEST_F(SceneLoadingTest, ARelayThatWasSwitchedOffAndOnTellsEachThingOnce) {
  auto& relay = world.Add<AddressableSceneLoaderEventsListener>();
  relay.OnStartLoading.Add(&diary, &Diary::Write);
  relay.SetEnabled(false);
  AddressableSceneLoader::OnSceneLoadStartedGlobal.Raise("unheard");
  relay.SetEnabled(true);
  AddressableSceneLoader::OnSceneLoadStartedGlobal.Raise("Park");
  EXPECT_THAT(diary.lines, ElementsAre("Park"));
}

TEST_F(SceneLoadingTest, ASceneOfTheProgramOpensUnlessItIsOpen) {
  // Scenes are loaded below; keeping the diary's object makes sure its lines outlast that.
  diary.Owner().KeepAcrossScenes();
  const auto open = [&](const std::string& name) -> LoadSceneAsyncBehaviour& {
    auto& behaviour = world.Add<LoadSceneAsyncBehaviour>();
    behaviour.sceneName = name;
    behaviour.onLoaded.Add(&diary, &Diary::WriteDone);
    // Loading ends in a later frame, so the behaviour is looked at after three.
    world.Frames(3);
    return behaviour;
  };
  EXPECT_FALSE(open("First").IsEnabled());
  EXPECT_EQ(Scenes::All().size(), 2u);
  open("First");
  EXPECT_EQ(Scenes::All().size(), 2u);
  EXPECT_EQ(diary.Take().size(), 2u);
  // A name that can't be opened leaves the behaviour switched on and raises nothing, whereas
  // success switches it off.
  EXPECT_TRUE(open("None").IsEnabled());
  EXPECT_TRUE(diary.Take().empty()) << "it has not opened";
}

}  // namespace
}  // namespace zevrin::content

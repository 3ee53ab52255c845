#include "app/PlayerAvatar.h"
#include "app/tests/ProgramTest.h"
#include "content/AddressableSceneLoader.h"
#include "engine/platform/HostSocket.h"
#include "engine/ui/Label.h"
#include "local/content/ServedSpaces.h"

namespace zevrin::app {
namespace {

using engine::Scenes;
using testing::Contains;

struct SpaceTest : ProgramTest {
  bool ComesTo(const std::string& space) {
    return Until([&] { return Scenes::Active().Name() == space && !IsSeen("LoadingSheet"); });
  }
  /// Puts the person into a portal.
  static void WalkInto(const std::string& portal) {
    PlayerAvatar::Current->Avatar()->GetTransform().SetPosition(
        Scenes::FindObject(portal)->GetTransform().Position());
  }
};

TEST_F(SpaceTest, APersonComesToTheFirstSpaceAndThroughAPortalToTheNext) {
  Start();
  Type("Email", kEmail);
  Type("Password", kPassword);
  Click("Register");
  ASSERT_TRUE(Until([] { return IsSeen("LoadingSheet"); }));
  ASSERT_TRUE(ComesTo("Wardrobe"));
  EXPECT_EQ(PlayerAvatar::Current->Avatar()->Owner().GetDownwards<engine::Label>()->text, "ada");
  WalkInto("To the rooftop");
  ASSERT_TRUE(ComesTo("Rooftop"));

  Scenes::Deliver({"ZevConfigBridge", "SetSceneName", "Wardrobe"});
  ASSERT_TRUE(ComesTo("Wardrobe"));
  EXPECT_THAT(world.lines.Texts(),
              Contains("[AddressableSceneLoader] Wardrobe size discovered: CACHE"));
  Click("SignOut");
  EXPECT_TRUE(ComesTo("Meadow"));
  EXPECT_TRUE(IsSeen("SignIn"));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(SpaceTest, ASpaceThatDoesNotOpenLeavesThePersonWhereHeIs) {
  Start();
  Register();
  ASSERT_TRUE(ComesTo("Wardrobe"));
  engine::HttpResponse cut("{\"objects\": []}");
  cut.cutAfter = 5;
  local->GetContent().Answer("/1/spaces/Rooftop/scenes/*", cut);
  for (const char* space : {"Rooftop", "Moon"}) {
    Scenes::Deliver({"ZevConfigBridge", "SetSceneName", space});
    EXPECT_EQ(NextToast(), "The space hasn't opened. You are still where you were");
    EXPECT_TRUE(ComesTo("Wardrobe"));
  }
  local->GetContent().Answer("/1/**", local::ServedSpaces(ASSETS));
  WalkInto("To the rooftop");
  EXPECT_TRUE(ComesTo("Rooftop"));
}

TEST_F(SpaceTest, WhoeverIsAskedMayDeclineADownload) {
  Start();
  Scenes::FindObject("Loader")->Get<content::AddressableSceneLoader>()->allowedToDownload = false;
  Register();
  ASSERT_TRUE(Until([] { return IsSeen("Question"); }));
  EXPECT_TRUE(Scenes::FindObject("Size")->Get<engine::Label>()->text.ends_with("KB"));
  Press("Decline");
  EXPECT_FALSE(IsSeen("LoadingSheet"));
  EXPECT_NE(Scenes::Active().Name(), "Wardrobe");

  Scenes::Deliver({"ZevConfigBridge", "LoadDefaultScene", ""});
  ASSERT_TRUE(Until([] { return IsSeen("Question"); }));
  Press("Allow");
  EXPECT_TRUE(ComesTo("Wardrobe"));
}

}  // namespace
}  // namespace zevrin::app

/*
 * Checks what an avatar wears and what the panel for clothes changes. The first test works on a
 * loader alone in a bare world; the others share a fixture that opens the visit in the whole
 * program, raises the click events of the panel's buttons and reads the outcome from the mesh of
 * the player's avatar, from shared variables or from the request that saves the settings. Changes
 * arrive over several frames, so a new body or a saved setting is waited for.
 */
#include "app/PlayerAvatar.h"
#include "app/tests/ProgramTest.h"
#include "avatar/AvatarLoader.h"
#include "avatar/AvatarStateRequests.h"
#include "engine/animation/Animator.h"
#include "engine/loop/Clock.h"
#include "engine/models/tests/SampleModel.h"
#include "engine/ui/Button.h"
#include "engine/ui/Camera.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/web/FakeWeb.h"
#include "engine/web/HttpServer.h"
#include "session/Environment.h"

namespace zevrin::app {
namespace {

using namespace engine;
using avatar::AvatarLoader, avatar::VariantSelector;

TEST(LookTest, AnArrivingLinkLeavesOthersTheClothesThatTheyHaveAnnounced) {
  TestWorld world;
  FakeWeb web;
  auto& hats = world.Add<VariantSelector>("Hats");
  // The order of the children gives the numbers: None is 0, Cap 1 and Crown 2, so the hat chosen
  // below is the crown.
  for (const char* each : {"None", "Cap", "Crown"}) SceneObject::Make(each, &hats.GetTransform());
  auto& loader = world.Add<AvatarLoader>();
  loader.parts = {{"Hat", &hats}};
  hats.SelectVariant(2);
  // The outfit is taken while hat 2 is on, so wearing it must end in 2 again, whichever kind of
  // link arrives after it: a path, a full address or none.
  const int outfit = loader.OutfitWith(0);
  for (const char* link : {"/api/v1/avatar/looks/7/late", "https://m.test/head.glb", ""}) {
    loader.WearOutfit(outfit);
    loader.avatarUrl = link;
    loader.OnAvatarUrlSynced("", link);
    world.Frames(3);
    EXPECT_EQ(hats.SelectedVariant(), 2) << link;
  }
}

struct ClothesTest : ProgramTest {
  void Enter() {
    OpenScene("scenes/Visit", LoadMode::Additive);
    ASSERT_TRUE(Until([] { return IsSeen("ChangeClothes") && !IsSeen("LoadingSheet"); }));
  }
  bool Becomes(const std::string& mesh) {
    // The avatar is looked up at each try, as it may be missing or replaced while its body loads.
    return Until([&] {
      const auto* own = PlayerAvatar::Current ? PlayerAvatar::Current->Avatar() : nullptr;
      return own && own->Owner().GetDownwards<SkinnedMeshRenderer>()->sharedMesh->name == mesh;
    });
  }
  static void ClickOn(const std::string& button) {
    // Raises the event directly, whether or not the button could be pressed. A name that no button
    // has does nothing here and shows only in a later check.
    for (auto* each : Scenes::FindObject("ClothesOnDemand")->GetAllDownwards<Button>()) {
      if (each->Owner().name == button) each->OnClick.Raise();
    }
  }
  static void Open() { Find("ChangeClothes")->Get<Button>()->OnClick.Raise(); }
};

TEST_F(ClothesTest, TheChosenBodyIsWornAtTheNextStart) {
  InAnEarlierRun([&] {
    Enter();
    Open();
    ClickOn("Man");
    const auto& post = *Scenes::FindObject("AvatarState")->Get<avatar::PostAvatarApiRequest>();
    // The earlier run may end only when the settings have been sent and answered, or the backend
    // might have nothing to give to the next one.
    EXPECT_TRUE(Until([&] { return !post.AvatarSettings.empty() && !post.IsBusy(); }));
    Preferences::Delete("BodyVariant");  // only the backend knows
  });
  Start();
  Enter();
  EXPECT_TRUE(Becomes("Man"));
}

TEST_F(ClothesTest, ASavedModelCanBeWornAgainAfterABuiltInBody) {
  HttpServer models;
  models.Answer("/own.glb", SampleModel());
  Start();
  // The port is known only while the server runs, so the host is entered here, before the link to
  // the model is set.
  session::Environment::Instance().Current().mediaHosts = {"127.0.0.1:" + ToText(models.Port())};
  Enter();
  Assets::Load<SharedText>("variables/RPM2")->Set(models.Address() + "/own.glb");
  const auto isMarked = [this] {
    world.Frames();
    return FindBelow(*Scenes::FindObject("Model 2"), "Sign") != nullptr;
  };
  Open();
  world.Frames();
  EXPECT_FALSE(isMarked());
  ClickOn("Choose");
  // Face is the mesh of the sample model, which tells it from the built-in bodies.
  EXPECT_TRUE(Becomes("Face"));
  EXPECT_TRUE(isMarked());
  ClickOn("Man");
  EXPECT_TRUE(Becomes("Man"));
  EXPECT_FALSE(isMarked());
  ClickOn("Choose");
  EXPECT_TRUE(Becomes("Face"));

  ClickOn("Close");
  const auto& post = *Scenes::FindObject("AvatarState")->Get<avatar::PostAvatarApiRequest>();
  EXPECT_TRUE(Until([&] { return !post.AvatarSettings.empty() && !post.IsBusy(); }));
  EXPECT_THAT(post.AvatarSettings, testing::HasSubstr(R"("RPM":")" + models.Address()));

  Open();
  ClickOn("Man");
  ASSERT_TRUE(Becomes("Man"));
  world.Frames(3);  // what he wears can't be marked
  ClickOn("Mark");
  world.Frames(3);
  EXPECT_TRUE(IsSeen("Deletion"));
  ClickOn("Delete");
  world.Frames(3);
  EXPECT_FALSE(IsSeen("Deletion"));
  EXPECT_EQ(Assets::Load<SharedText>("variables/RPM2")->Get(), "");
  EXPECT_THAT(world.lines.Texts(LogLevel::Error), testing::IsEmpty());
}

TEST_F(ClothesTest, ASpacesOwnWardrobeChangesNothingOfWhatHeChoosesInThePanel) {
  HttpServer models;
  models.Answer("/own.glb", SampleModel());
  Start();
  session::Environment::Instance().Current().mediaHosts = {"127.0.0.1:" + ToText(models.Port())};
  Enter();
  Assets::Load<SharedText>("variables/RPM2")->Set(models.Address() + "/own.glb");
  Building building;
  BuildObjects(ParseJson(R"({"objects": [{"name": "Wardrobe", "components": [
    {"type": "ZevWardrobeAPI", "availableItems": ["Scarf"]}, {"type": "AvatarCustomizationAPI"},
    {"type": "WardrobeButtonsCollectionSetup", "bodyTypeVariable": "@variables/BodyVariant",
     "customizationAPI": ".", "HairVariant": "@variables/HairVariant"},
    {"type": "SharedIntWatcher", "variable": "@variables/BodyVariant",
     "OnChanged": [{"to": ".", "call": "ResetCharacterSetAtomValues"},
                   {"to": "@variables/HairVariant", "call": "Set", "with": 0}]}]}]})"),
               "test");
  building.Finish();
  world.Frames(2);
  Open();
  ClickOn("Long");
  const auto& hair = *Assets::Load<SharedInt>("variables/HairVariant");
  const int chosen = hair.Get();
  // The wardrobe built above sets the hair to 0 when the body changes. A choice above 0 is needed,
  // or its interference couldn't be told from no change.
  EXPECT_GT(chosen, 0);
  const char* model = "Choose";
  for (const char* body : {"Man", "Woman", model, "Man"}) {
    ClickOn(body);
    EXPECT_EQ(hair.Get(), chosen) << body;
  }
  EXPECT_TRUE(Until([] { return IsSeen("Cap"); })) << "it is his, whatever that wardrobe knows";
  EXPECT_THAT(world.lines.Texts(LogLevel::Error), testing::IsEmpty());
}

TEST_F(ClothesTest, AtTheRackHeTurnsRoundToSeeHimself) {
  Start();
  Enter();
  auto& body = PlayerAvatar::Current->Avatar()->GetTransform();
  body.SetPosition(Scenes::FindObject("Rail")->GetTransform().Position() - Vector3::forward * 0.6f);
  world.Frames(2);
  Open();
  world.Seconds(1);
  // In the body's own space z points ahead, so more than 2 means that the camera looks at his
  // front; were his back turned to it, z would be negative.
  const Vector3 seenFrom = body.ToLocalPoint(Camera::Main()->GetTransform().Position());
  EXPECT_GT(seenFrom.z, 2);
}

TEST_F(ClothesTest, NewHairPleasesHim) {
  Start();
  Enter();
  // Beside a server the game's time passes more slowly than the test's.
  ASSERT_TRUE(world.Until([] { return engine::Clock::Now() > 11; }, 100));
  Open();
  ClickOn("Long");
  const auto& own = PlayerAvatar::Current->Avatar()->GetTransform();
  const auto& model = *own.Find("Zev Character Model")->Owner().Get<Animator>();
  EXPECT_TRUE(world.Until([&] { return model.CurrentState().IsTag("Gesture"); }, 2));
}

TEST_F(ClothesTest, ThePanelAsksWhatHeOwnsAtEachOpening) {
  Start();
  Enter();
  Open();
  // Only one frame lies between opening and closing, so the second opening can come while the
  // first question is still on its way.
  world.Frames();
  ClickOn("Close");
  Open();
  EXPECT_TRUE(Until([] { return IsSeen("Cap"); }));
  EXPECT_THAT(world.lines.Texts(LogLevel::Error), testing::IsEmpty());
}

}  // namespace
}  // namespace zevrin::app

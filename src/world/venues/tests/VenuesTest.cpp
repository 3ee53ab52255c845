/*
 * Tests the venue components in a world whose time the tests move by hand: the show and its skies,
 * movers and scrolling text, the photo camera, and bundles that open scenes or place objects. The
 * fixture registers the scene, animation and venue types, since some of the scenes are JSON texts
 * that name a component by its type. Pass moves time in steps of a tenth of a second, so that
 * tweens run through many frames. Packed turns one file into a bundle, which the tests then store
 * in a folder or serve from the fake web.
 */
#include <gmock/gmock.h>

#include "content/AddressablesConfig.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/content/Bundle.h"
#include "engine/content/Content.h"
#include "engine/loop/Clock.h"
#include "engine/physics/SphereCollider.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/scene/Opening.h"
#include "engine/scene/SceneTypes.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/Texts.h"
#include "engine/view/MeshRenderer.h"
#include "engine/web/FakeWeb.h"
#include "world/FollowCamera.h"
#include "world/venues/CameraModvik.h"
#include "world/venues/GetBundle.h"
#include "world/venues/Movers.h"
#include "world/venues/Show.h"
#include "world/venues/VenuesTypes.h"

namespace zevrin::world::venues {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

struct VenuesTest : testing::Test {
  VenuesTest() {
    RegisterSceneTypes();
    RegisterAnimationTypes();
    RegisterVenuesTypes();
  }
  void Pass(int seconds) { world.Frames(seconds * 10, 0.1); }
  // Each picture is named after its index, so Skies returns the pair in use: "12" means from
  // picture 1 to picture 2.
  void GiveSkies(SkySequence& sequence, int count) {
    sequence.skybox = &sky;
    for (int i = 0; i < count; ++i)
      sequence.textures.push_back(&Texture::Make(std::to_string(i), 1, 1));
  }
  std::string Skies() const {
    return sky.FindTexture("_Tex")->name + sky.FindTexture("_Tex2")->name;
  }
  static std::string Packed(const std::string& name, const std::string& file, const char* text) {
    const std::string folder = Folders::Temporary() + "/" + name;
    WriteFile(folder + "/" + file, text);
    return Bundle::Pack(folder);
  }

  TestWorld world;
  Material& sky = Assets::Make<Material>("Sky");
};

TEST_F(VenuesTest, TheShowRunsThroughItsFourStages) {
  auto& show = world.Add<ShowControl>();
  GiveSkies(show, 5);
  for (auto* piece : {&show.modernHall, &show.mainPodium, &show.leftTower, &show.rightTower,
                      &show.roundStairs, &show.bigDecor, &show.decorGate, &show.glassFloor}) {
    *piece = &SceneObject::Make("Piece").GetTransform();
    (*piece)->SetPosition({1, 2, 3});
  }
  for (auto* set : {&show.elysium, &show.shogun, &show.gae, &show.buttonTemp})
    *set = &SceneObject::Make("Set");
  const auto offersTheNextAfter = [&](int seconds) {
    // The button must still be hidden one second before the given time and be shown one second
    // after it.
    Pass(seconds - 1);
    const bool isEarly = show.buttonTemp->IsActive();
    Pass(2);
    return !isEarly && show.buttonTemp->IsActive();
  };
  EXPECT_TRUE(offersTheNextAfter(50));
  EXPECT_EQ(show.bigDecor->Position().y, -130);

  show.ChangeSkybox();
  // The podium rises for 15 seconds, the towers for 5 and the gate for 7, then the hall sinks for
  // 15 and the pause lasts 40: 82 in all.
  EXPECT_TRUE(offersTheNextAfter(15 + 5 + 7 + 15 + 40));
  EXPECT_LT(Distance(show.bigDecor->Position(), {1, 2, 3}), 0.01f);
  EXPECT_FALSE(show.modernHall->Owner().IsActive());
  EXPECT_EQ(Skies(), "12");

  show.ChangeSkybox();
  EXPECT_TRUE(offersTheNextAfter(10 + 25 + 40));
  EXPECT_NEAR(show.shogun->GetTransform().Position().y, 0.55f, 0.01f);
  EXPECT_NEAR(show.leftTower->Position().y, -75, 0.01f);
  EXPECT_FALSE(show.elysium->IsActive());

  show.ChangeSkybox();
  show.ChangeSkybox();  // a second click during the fade
  EXPECT_TRUE(offersTheNextAfter(10 + 25 + 40));
  EXPECT_FALSE(show.shogun->IsActive());
  // Both clicks came while the index was 2, and the fades may not carry it beyond 3, the number of
  // the last stage.
  EXPECT_EQ(Skies(), "34");

  show.ChangeSkybox();
  EXPECT_TRUE(offersTheNextAfter(5 + 40));
  EXPECT_TRUE(show.modernHall->Owner().IsActive() && !show.gae->IsActive());
  EXPECT_EQ(Skies(), "01");
  EXPECT_EQ(show.currentSkyboxIndex, 0);
  // The set stood at 0 when the show started and has since sunk to -100, so its place was kept and
  // restored.
  EXPECT_EQ(show.elysium->GetTransform().Position().y, 0);
}

TEST_F(VenuesTest, TheSkyFadesOnAndStaysOnItsLastPicture) {
  auto& changer = world.Add<ChangeSkybox>();
  GiveSkies(changer, 3);
  world.Frames();
  changer.ChangeSky();
  Pass(5);
  // Half of the 10 seconds, eased by the cube: 0.5 * 0.5 * 0.5 = 0.125.
  EXPECT_NEAR(sky.numbers["_Blend"], 0.125f, 0.01f);
  changer.ChangeSky();
  changer.ChangeSky();
  // Long enough for all three fades to end, which brings the index to the last picture, where both
  // textures are the same.
  Pass(11);
  EXPECT_EQ(Skies(), "22");
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning), ElementsAre());
}

TEST_F(VenuesTest, MoversCircleTheirParentOrSpinInPlaceAndTextsScroll) {
  auto& centre = SceneObject::Make("Centre").GetTransform();
  const auto add = [&](bool isLocal) -> Transform& {
    auto& mover = SceneObject::Make("Mover", &centre).Add<MoverUpDownRotate>();
    mover.GetTransform().SetLocalPosition({0, 1, 2});
    mover.rotateSpeed = 90;
    mover.dir = true;
    mover.isLocal = isLocal;
    return mover.GetTransform();
  };
  // A quarter turn at 90 degrees a second: the one that circles goes from z = 2 to x = 2, the
  // local one keeps its place and turns by 90.
  const Transform &circling = add(false), &spinning = add(true);
  auto& text = world.Add<MeshRenderer>();
  text.Owner().Add<TextOffsetGoing>();
  Pass(1);
  // Both sway by half a unit around their height of 1, by the clock's time and not by the time
  // since they were made.
  const float height = 1 + 0.5f * std::sin(5 * static_cast<float>(Clock::Now()));
  EXPECT_LT(Distance(circling.Position(), {2, height, 0}), 0.01f);
  EXPECT_LT(Distance(spinning.Position(), {0, height, 2}), 0.01f);
  EXPECT_NEAR(spinning.Angles().y, 90, 0.1f);
  EXPECT_NEAR(text.OwnMaterial().textureOffset.x, Clock::Now() / 2, 0.001);
}

TEST_F(VenuesTest, ThePhotoCameraTakesOverForTheOwnPlayerAlone) {
  auto& zone = world.Add<CameraModvik>();
  zone.vcam = &world.Add<VirtualCamera>();
  SceneObject& photo = zone.vcam->Owner();
  photo.SetActive(false);
  auto& player = world.Add<SphereCollider>();
  SceneObject* follow = &player.Owner();
  // Builds the chain of child objects that the path names; follow ends as the innermost, the
  // camera that the zone is to switch off.
  for (const auto& name : Split(kFollowCameraPath, "/")) {
    follow = &SceneObject::Make(std::string(name), &follow->GetTransform());
  }
  auto& withoutCamera = world.Add<SphereCollider>();
  withoutCamera.Owner().Add<InteractionManager>();

  // Neither may switch the camera: the player lacks an InteractionManager, and the other has one
  // but no follow camera.
  zone.WhenTriggerEntered(player);
  zone.WhenTriggerEntered(withoutCamera);
  EXPECT_FALSE(photo.IsActive());
  player.Owner().Add<InteractionManager>();
  zone.WhenTriggerEntered(player);
  zone.WhenTriggerEntered(withoutCamera);
  EXPECT_TRUE(photo.IsActive() && !follow->IsActive());
  zone.WhenTriggerLeft(player);
  EXPECT_TRUE(!photo.IsActive() && follow->IsActive());
}

TEST_F(VenuesTest, OpensTheSceneOfABundleWithWhatOtherBundlesHold) {
  const std::string props = Folders::Cache() + "/props", hall = Folders::Cache() + "/hall";
  WriteFile(props, Packed("props", "templates/Chair.json", R"({"objects": [{"name": "Chair"}]})"));
  WriteFile(hall, Packed("hall", "scenes/Hall.json",
                         R"({"objects": [{"template": "bundles/props/templates/Chair"}]})"));
  const Ref loader = &world.Add<GetBundle>();
  // The missing bundle costs a warning and no more: the one after it is still opened, and the hall
  // finds its Chair there.
  loader->loadPaths = {props + "-missing", props};
  loader->loadPath = hall;
  EXPECT_TRUE(world.Until([] { return Scenes::FindObject("Chair") != nullptr; }));
  EXPECT_FALSE(loader);
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning), ElementsAre(HasSubstr("props-missing")));

  const auto later = Content::Instantiate("bundles/props/templates/Chair");
  EXPECT_TRUE(world.Until([&] { return later.IsDone(); }));
  EXPECT_EQ(later.Status(), TaskStatus::Succeeded) << "it can also be placed later";
}

TEST_F(VenuesTest, ABundleOfAFetchedSpaceOpensWithinIt) {
  const std::string fetched = Folders::Cache() + "/fetched";
  Assets::AddFolder(fetched);
  WriteFile(fetched + "/spaces/Hall/scenes/Hall.json", "{}");
  OpenFetchedScene("spaces/Hall/scenes/Hall", LoadMode::Single, true, [] {
    return Space{.address = "https://content.test/spaces/Hall/catalog.json"};
  });
  world.Frames();
  const Space& hall = Acting::OpenSpace();
  WriteFile(fetched + "/spaces/Hall/vault",
            Packed("vault", "scenes/Vault.json", R"({"objects": [{"name": "Barrel"}]})"));
  WriteFile(fetched + "/spaces/Hall/cellar", Packed("cellar", "scenes/Cellar.json", R"({"objects":
      [{"components": [{"type": "GetBundle", "loadPath": "spaces/Hall/vault"}]}]})"));
  world.Add<GetBundle>().loadPath = "spaces/Hall/cellar";
  // The cellar opens first and its own GetBundle then opens the vault, so Barrel appears only
  // after two changes of scene.
  world.Frames(5);
  EXPECT_TRUE(Scenes::FindObject("Barrel"));
  EXPECT_NE(&Acting::OpenSpace(), &hall);
  EXPECT_EQ(Acting::OpenSpace().address, hall.address) << "its visitors stay together";
  EXPECT_FALSE(hall.isLeft) << "what it keeps across scenes goes on";
}

TEST_F(VenuesTest, BundlesThatLeadToEachOtherLeaveTimeToGoElsewhere) {
  const std::string ring = Folders::Cache() + "/ring";
  // The bundle's scene holds a loader for the same bundle, so each opening leads to another.
  const std::string scene = R"({"objects": [{"name": "Hoop", "components": [
      {"type": "GetBundle", "loadPath": ")" +
                            ring + "\"}]}]}";
  WriteFile(ring, Packed("ring", "scenes/Ring.json", scene.c_str()));
  world.Add<GetBundle>().loadPath = ring;
  world.Frames(3);
  // The first opening came within three frames; from then on each scene must last more than 4
  // seconds before the next replaces it.
  for (int round = 0; round < 2; ++round) {
    const Ref hoop = Scenes::FindObject("Hoop");
    ASSERT_TRUE(hoop);
    world.Seconds(4);
    EXPECT_TRUE(hoop) << "he can use the menu";
    EXPECT_TRUE(world.Until([&] { return !hoop; }, 2));
  }
}

TEST_F(VenuesTest, PlacesADownloadedLampOrSaysWhyNot) {
  FakeWeb web;
  const std::string address =
      content::AddressablesConfig::GetRemoteLoadPath() + "/AssetBundles/lamp";
  auto& loader = world.Add<GetBundle>();
  // Disabled, the loader fetches nothing by itself, so each answer belongs to a call of Get below.
  loader.SetEnabled(false);
  web.Answer(address, 404);
  loader.Get();
  world.Frames(3);
  EXPECT_THAT(world.lines.Texts(), testing::Contains(HasSubstr("404")));

  for (const std::string lamp : {"Lamp", "Lantern"}) {  // the second takes the first one's place
    const std::string scene = R"({"objects": [{"name": ")" + lamp + "\"}]}";
    web.Answer(address, Packed("lamp", "templates/lampscene.json", scene.c_str()));
    loader.Get();
    world.Frames(3);
    // Lantern does not begin with Lamp, so an object from the first bundle could not pass for one
    // from the second.
    EXPECT_THAT(Scenes::Active().Roots().back()->name, testing::StartsWith(lamp));
  }
}

TEST_F(VenuesTest, NoBundleWritesOutsideItsFolder) {
  // In turn: a name that leads upwards, a path that climbs out of the folder, an absolute path,
  // content that cannot be read, and neither name nor files.
  for (const char* bad :
       {R"({"name": "..", "files": {"a/b": ""}})", R"({"name": "a", "files": {"b/../../c": ""}})",
        R"({"name": "a", "files": {"/b": ""}})", R"({"name": "a", "files": {"a/b": "?"}})", "{}"}) {
    const auto bundle = Bundle::Unpack(bad);
    world.Frames();
    EXPECT_EQ(bundle.Status(), TaskStatus::Failed) << bad;
    EXPECT_TRUE(bundle.Failure());
  }
}

}  // namespace
}  // namespace zevrin::world::venues

/*
 * Exercises building from both ends: the placer is called directly, through the palette's buttons
 * and through simulated mouse and keys. The fixture gives every test the same eye, reach and three
 * materials, so a crate's material tells its state: wood at rest, green where it fits, red where
 * it doesn't. LookAt() turns the eye and then runs the world, since a carried thing follows only
 * as frames pass. The last tests measure bounds and time sounds without the placer.
 */
#include "engine/media/MediaTypes.h"
#include "engine/scene/FindAllInScenes.h"
#include "engine/scene/FindInScenes.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/ViewTypes.h"
#include "player/ZevPawnInput.h"
#include "player/building/BuildingTypes.h"
#include "player/building/PlaceableObjectsManager.h"
#include "player/building/SoundPlayer.h"
#include "player/tests/Heard.h"
#include "player/tests/PawnTest.h"

namespace zevrin::player::building {
namespace {

using ::testing::Contains, ::testing::ElementsAre, ::testing::SizeIs;

/// A builder whose eye is 2 m above (10, 0, 0).
struct BuildingTest : PawnTest {
  BuildingTest() {
    RegisterMediaTypes();
    RegisterUiTypes();
    RegisterViewTypes();
    RegisterBuildingTypes();
    // The flag is static and outlives a test. The palette test leaves it false, so each test has
    // to set it anew.
    PlaceableObjectsManager::IsUserFromConfig = true;
    placer = &PhysicsTest::At<AvatarObjectsPlacer>({10, 2, 0});
    placer->maxRaycastDistance = 10;
    placer->minObjAwayDistance = 3;
  }

  // A crate is a unit cube with half extents of 0.5, so one that rests on the floor has its centre
  // at y = 0.5.
  PlaceableObject& Crate(const Vector3& place) {
    auto& object = Box(place).Owner();
    object.tag = "Placeable";
    object.Add<MeshRenderer>().sharedMaterials = {&wood};
    auto& crate = object.Add<PlaceableObject>();
    crate.colliderExtentsLocal = Vector3::one / 2;
    crate.relocateMaterial = &green;
    crate.blockedMaterial = &red;
    return crate;
  }
  void LookAt(const Vector3& place) {
    auto& eye = placer->GetTransform();
    eye.SetRotation(Quaternion::LookRotation(place - eye.Position()));
    // Without this the placer would not yet have acted on the new direction when a test goes on to
    // check.
    world.Frames();
  }
  static Material* Look(const Component& thing) {
    return thing.Owner().Get<Renderer>()->sharedMaterials[0].Get();
  }
  static Vector3 Place(const Component& thing) { return thing.GetTransform().Position(); }

  Material& wood = Assets::Make<Material>("Wood");
  Material& green = Assets::Make<Material>("Green");
  Material& red = Assets::Make<Material>("Red");
  Ref<AvatarObjectsPlacer> placer;
};

// Covers the whole way of one crate: grabbed by aiming, refused where it overlaps another, then
// accepted on top of that one once it may stand on placeables.
TEST_F(BuildingTest, AThingIsCarriedOverTheFloorAndPutDownWhereItFits) {
  auto& crate = Crate({10, 0.5f, 3});
  auto& body = crate.Owner().Add<Rigidbody>();
  auto& other = Crate({13, 0.5f, 3});
  auto& placed = Hear(placer->onObjectPlaced);
  LookAt(Place(crate));
  placer->GrabTargetedObject();
  // The hand is already full, so this must change nothing. The checks below still find the first
  // crate moving.
  placer->GrabObject(&other);
  LookAt({13, 0, 3});
  // The aim passes through the other crate to the floor point (13, 0, 3). Half a crate above it is
  // y = 0.5, right inside the other one, hence the red.
  EXPECT_THAT(Place(crate), IsNear(Vector3{13, 0.5f, 3}, 0.01f)) << "not onto the other one";
  EXPECT_EQ(Look(crate), &red);
  EXPECT_TRUE(body.isKinematic);
  // A refused place leaves the thing in the hand and raises no onObjectPlaced, which is why the
  // list at the end has a single entry.
  placer->AccomodateObject();
  EXPECT_TRUE(placer->HasPlaceableObject());

  crate.canBePlacedAtPlaceable = true;
  LookAt({13, 1, 3});
  EXPECT_EQ(Look(crate), &green);
  placer->AccomodateObject();
  // The other crate's top is at y = 1, and half a crate more gives 1.5.
  EXPECT_THAT(Place(crate), IsNear(Vector3{13, 1.5f, 3}, 0.01f));
  EXPECT_EQ(Look(crate), &wood);
  EXPECT_TRUE(crate.Owner().Get<Collider>()->IsEnabled());
  // Carrying made the body kinematic, and putting down has to undo that along with the material.
  EXPECT_FALSE(body.isKinematic);
  EXPECT_THAT(placed, ElementsAre(&crate.Owner()));
}

// The wall is 1 thick around z = 5.5, so its near face is at z = 5. The crate's up follows the
// face's normal, which tilts it by 90 degrees: more than a limit of 10, less than one of 100.
TEST_F(BuildingTest, OnAWallStaysOnlyWhatMayLeanSoFar) {
  Box({10, 2, 5.5f}, {4, 4, 1});
  auto& crate = Crate({0, 0.5f, 9});
  crate.angleWithFloorMax = 10;
  placer->GrabObject(&crate);
  LookAt({10, 2, 5});
  EXPECT_THAT(crate.GetTransform().Up(), IsNear(-Vector3::forward, 0.01f));
  placer->AccomodateObject();
  EXPECT_TRUE(placer->HasPlaceableObject());
  crate.angleWithFloorMax = 100;
  placer->AccomodateObject();
  EXPECT_FALSE(placer->HasPlaceableObject());
  // Half a crate in front of the face: 5 - 0.5 = 4.5.
  EXPECT_THAT(Place(crate), IsNear(Vector3{10, 2, 4.5f}, 0.01f));
}

TEST_F(BuildingTest, WithoutASurfaceItHangsAheadAndCanBePutBack) {
  auto& crate = Crate({0, 0.5f, 9});
  crate.additionalRotation = Quaternion::Euler(180, 0, 0);
  placer->GrabObject(&crate);
  LookAt({10, 2, 5});
  // The minimum distance of 3 ahead of the eye gives (10, 2, 3), and the half height lifts it to
  // 2.5, although the extra rotation turns the crate upside down.
  EXPECT_THAT(Place(crate), IsNear(Vector3{10, 2.5f, 3}, 0.01f));
  EXPECT_EQ(Look(crate), &red);
  placer->needsSurface = true;
  placer->AccomodateObject();
  EXPECT_TRUE(placer->HasPlaceableObject());
  // Switching the placer off with a full hand returns the thing to where it was grabbed and gives
  // back its material.
  placer->SetEnabled(false);
  EXPECT_EQ(Place(crate), (Vector3{0, 0.5f, 9}));
  EXPECT_EQ(Look(crate), &wood);
  placer->EnableObjectsSelect();
  EXPECT_TRUE(placer->IsBuildObjectSelecting()) << "the hand is empty";
}

TEST_F(BuildingTest, WhatIsAimedAtIsTurnedAndResizedWithinBounds) {
  auto& crate = Crate({10, 2, 6}).GetTransform();
  LookAt(crate.Position());
  placer->RotateRight();
  EXPECT_NEAR(crate.Angles().y, 90, 0.01);
  // A hundred steps are enough to run into the bound. The tolerance accepts lengths from 15 to
  // 15.75, since the last step may end a little short of it.
  for (int i = 0; i < 100; ++i) placer->ResizePlus();
  EXPECT_NEAR(Length(crate.LocalScale()), 15.375, 0.375);
  for (int i = 0; i < 100; ++i) placer->ResizeMinus();
  EXPECT_NEAR(Length(crate.LocalScale()), 0.78, 0.02);

  // While choosing is on, the turn below must have no effect, so the angle stays at 90.
  placer->SwitchObjectsSelect();
  world.Frames();
  placer->RotateLeft();
  EXPECT_NEAR(crate.Angles().y, 90, 0.01) << "not while he chooses";
}

// Follows the palette through four rounds: a thing put down, a new one cancelled, a click with a
// full hand, and a click without permission.
TEST_F(BuildingTest, ThePaletteHandsOutThingsToThoseWhoMayBuild) {
  auto& original = Crate({}).Owner();
  // Inactive, so that the search for a placed thing finds the copy and not this template at the
  // origin.
  original.SetActive(false);
  auto& object = SceneObject::Make("Palette");
  // Inactive until its fields are set, because the buttons are made from them when the palette is
  // created.
  object.SetActive(false);
  auto& palette = object.Add<PlaceableObjectsManager>();
  palette.PlaceableStorage = &Assets::Make<ScriptablePlaceableStorage>("Everywhere");
  auto& spaces = world.Add<ThingsToBuild>();
  spaces.storage = &Assets::Make<ScriptablePlaceableStorage>("Here");
  // The palette's own storage stays empty, so finding two buttons proves that the space's storage
  // replaced it.
  spaces.storage->PlaceableTemplates = {{&original, nullptr}, {&original, nullptr}};
  palette.buttonFrame = &world.Add<RawImage>().Owner().Add<Button>();
  palette.frameHolder = &object.GetTransform();
  palette.isNotPlacingMode = &Assets::Make<SharedFlag>("Flag");
  palette.isNotPlacingMode->Set(true);
  palette.avatarObjectsPlacer = placer;
  // Heard only after the flag was set to true, so the list starts with the first grab.
  auto& modes = Hear(palette.isNotPlacingMode->OnChanged);
  // Choosing mode opens and closes the palette, as a scene would wire it.
  placer->onObjectsSelectMode.Add(&object, &SceneObject::SetActive);
  const auto choose = [&] {
    placer->SwitchObjectsSelect();
    const auto buttons = object.GetAllDownwards<Button>();
    // Still two on later openings: the buttons are made once and not again each time.
    ASSERT_THAT(buttons, SizeIs(2));
    buttons[1]->OnClick.Raise();
    LookAt({10, 0, 3});
    LookAt({10, 0, 3});
  };
  choose();
  EXPECT_FALSE(object.IsActive() || placer->IsBuildObjectSelecting());
  placer->AccomodateObject();
  EXPECT_THAT(Place(*FindInScenes<PlaceableObject>()), IsNear(Vector3{10, 0.5f, 3}, 0.01f));
  EXPECT_THAT(modes, ElementsAre(false, true));

  const auto things = [] { return FindAllInScenes<PlaceableObject>().size(); };
  const auto before = things();
  choose();
  EXPECT_EQ(things(), before + 1);
  placer->CancelPlacement();
  world.Frames();
  EXPECT_EQ(things(), before) << "a new thing has no place to go back to";
  EXPECT_TRUE(palette.isNotPlacingMode->Get());

  placer->SwitchObjectsSelect();
  placer->GrabObject(FindInScenes<PlaceableObject>());  // a screen's button does that, too
  object.GetAllDownwards<Button>()[0]->OnClick.Raise();
  world.Frames();
  // The click makes its copy before the placer can turn it down, so that copy has to be gone a
  // frame later.
  EXPECT_EQ(things(), before) << "his hand was not empty";
  placer->CancelPlacement();
  EXPECT_EQ(things(), before) << "that one was there before";

  palette.SetUserFromConfig(false);
  choose();
  EXPECT_FALSE(placer->HasPlaceableObject());
  EXPECT_EQ(things(), before);
}

TEST_F(BuildingTest, ThePlayerTakesTurnsAndPlacesWithTheMouse) {
  auto& input = Steer<ZevPawnInput>();
  input.isActive = true;
  input.buildingBehaviour = placer;
  placer->rotateSpeed = 1;
  auto& crate = Crate({10, 0.5f, 3});
  // Each half gets its own frame, so that the press and the release are both noticed and the next
  // click counts as a new one.
  const auto click = [&] {
    devices.mouse.Press(MouseButton::Left);
    world.Frames();
    devices.mouse.Release(MouseButton::Left);
    world.Frames();
  };
  const auto drag = [&] {
    devices.mouse.MoveBy({300, 0});
    world.Frames(2);
    return EulerAngles(input.GetLookRotation()).y;
  };
  LookAt(Place(crate));
  click();
  devices.mouse.Press(MouseButton::Right);
  // The right button stays down from here on. Standing still, the drag leaves the view at 0; with
  // W held as well, the same 300 turn it by 30.
  EXPECT_NEAR(drag(), 0, 0.01);
  devices.keyboard.Press(Key::W);
  world.Frames();
  EXPECT_NEAR(drag(), 30, 0.01) << "who walks looks around";
  click();
  EXPECT_FALSE(placer->HasPlaceableObject());
  EXPECT_NEAR(crate.GetTransform().Angles().y, 30, 0.1);
}

// Measured while turned by 45 degrees, the box would seem about (0.5 + 2) * 0.71 = 1.77 wide to
// each side instead of 0.5 and 2.
TEST_F(BuildingTest, BoundsAreMeasuredUpright) {
  auto& crate = Crate({5, 5, 5});
  crate.Owner().Get<BoxCollider>()->SetSize({1, 2, 4});
  crate.GetTransform().Turn({0, 45, 0});
  crate.CalculateBounds();
  // A second measurement must not take the upright pose for the one to return to, or the 45
  // degrees would be lost.
  crate.CalculateBounds();
  crate.ReturnRotation();
  EXPECT_THAT(crate.colliderExtentsLocal, IsNear(Vector3{0.5f, 1, 2}, 0.05f));
  EXPECT_NEAR(crate.GetTransform().Angles().y, 45, 0.01);
}

TEST_F(BuildingTest, SoundsLastAsLongAsTheirRangesInTurn) {
  auto& player = world.Add<SoundPlayer>();
  player.audioSource = &world.Add<AudioSource>("Source");
  player.audioSource->clip = Assets::Load<AudioClip>("sounds/bell");
  // Counts the root objects with an AudioSource, less the source that is copied.
  const auto copies = [] {
    return std::ranges::count_if(
               Scenes::Active().Roots(),
               [](auto* root) { return root->template Get<AudioSource>() != nullptr; }) -
           1;
  };
  player.PlaySound();
  EXPECT_EQ(copies(), 0) << "without ranges";
  player.ranges = {{1, 1.5f}, {0, 1}};
  // The lengths are 1.5 - 1 = 0.5 and 1 - 0 = 1, then the first again as the turn wraps around.
  for (const double seconds : {0.5, 1.0, 0.5}) {
    player.PlaySound();
    // Ignored while the first is playing, so there is one copy and the turn moves on by one.
    player.PlaySound();
    world.Seconds(seconds - 0.1);
    EXPECT_EQ(copies(), 1);
    world.Seconds(0.2);
    EXPECT_EQ(copies(), 0);
  }
}

}  // namespace
}  // namespace zevrin::player::building

/*
 * Puts toys, drawing demos and collision exemptions into small worlds and checks what they show or
 * how bodies move. Each test adds the component, sends input or lets time pass, and then reads a
 * colour, a text, a position or the pixels of a picture.
 */
#include "engine/input/TestDevices.h"
#include "engine/physics/IgnoredCollisions.h"
#include "engine/platform/Screen.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/View.h"
#include "player/xr/CollisionExemptions.h"
#include "player/xr/DrawingDemos.h"
#include "player/xr/Toys.h"
#include "player/xr/tests/HeadsetTest.h"

namespace zevrin::player::xr {
namespace {

TEST_F(HeadsetTest, TheGunBlowsBubblesOnlyWhileItsTriggerIsHeld) {
  PutOn();
  Hand<XRDirectInteractor>();
  auto& bubbles = world.Add<ParticleSystem>();
  bubbles.Stop();
  Thing({}).Owner().Add<BubbleGun>().bubbleParticleSystem = &bubbles;
  Do(headset.right, "grip", 1);
  // Three short pulls must not add up to a long one: the held time has to begin anew at each pull.
  for (int press = 0; press < 3; ++press) {
    Do(headset.right, "trigger", 1);
    world.Frames(3);
    EXPECT_FALSE(bubbles.IsPlaying());
    Do(headset.right, "trigger", 0);
  }
  Do(headset.right, "trigger", 1);
  world.Seconds(0.2);
  EXPECT_TRUE(bubbles.IsPlaying());
  Do(headset.right, "grip", 0);
  EXPECT_FALSE(bubbles.IsPlaying());
}

TEST_F(HeadsetTest, TheCubeShowsWhatTheHandDoes) {
  PutOn();
  Hand<XRDirectInteractor>();
  auto& cube = Thing({}).Owner();
  auto& colors = cube.Add<MeshRenderer>().OwnMaterial().colors;
  cube.Add<ComplexCube>();
  Do(headset.right, "grip", 1);
  EXPECT_EQ(colors["_Color"], ComplexCube::kSelectedColor);
  Do(headset.right, "grip", 0);
  // The hand is still at the cube after the release, so the colour for hovering takes over.
  EXPECT_EQ(colors["_Color"], ComplexCube::kHoveredColor);
  headset.Place(headset.right, {2, 0, 0});
  world.Frames();
  EXPECT_EQ(colors["_Color"], Color::white);
}

TEST_F(HeadsetTest, ATextTellsValuesAndFadesAfterAButton) {
  auto& text = world.Add<UpdateControlText>();
  text.textMesh = &world.Add<WorldLabel>();
  text.OnSliderEvent(0.26f);
  EXPECT_EQ(text.textMesh->text, "0.3");
  text.OnKnobEvent(2);
  EXPECT_EQ(text.textMesh->text, "2");
  world.Frames();
  text.OnButtonEvent();
  world.Frames(14);
  EXPECT_NEAR(text.textMesh->color.a, 0.5, 0.06);
  world.Seconds(0.3);
  // Compared exactly: the fade must end at an alpha of 0 and not just come near it.
  EXPECT_EQ(text.textMesh->color, (Color{1, 1, 1, 0}));
}

TEST_F(HeadsetTest, TheMouseTurnsAThingOnlyWhileItDrags) {
  TestDevices devices;
  auto& thing = world.Add<RotateWithMouse>();
  devices.mouse.MoveBy({100, 0});
  world.Frames();
  devices.mouse.MoveBy({100, -50});
  Do(&devices.mouse, "leftButton", true);
  // Moving 100 to the right gives 6 degrees and 50 the other way gives 3, which is 0.06 a unit at
  // the default speed. Had the move before the press counted too, the 6 would be 12.
  EXPECT_THAT(thing.GetTransform().Angles(), IsNear(Vector3{3, 6, 0}, 0.01f));
}

TEST_F(HeadsetTest, ABodyFallsThroughWhatItIgnoresAndThroughNothingElse) {
  Floor();
  auto& shelf = Box({0, 2, 0}, {4, 0.2f, 4});
  auto &ball = Ball({0, 3, 0}), &other = Ball({1.5f, 3, 0});
  auto &body = Body(ball), &otherBody = Body(other);
  auto& ignoring = ball.Owner().Add<IgnoreColliders>();
  ignoring.SetEnabled(false);
  world.Seconds(4);  // it sleeps on the shelf
  ignoring.collidersParent = &shelf.GetTransform();
  ignoring.findAllCollidersOnEnable = true;
  // The ball is asleep by now, so enabling must also wake it, or it would stay on the shelf that
  // it ignores.
  ignoring.SetEnabled(true);
  world.Seconds(2);
  // The floor is at 0 and the balls have a radius of 0.5, so this one rests at 0.5. The other
  // still lies on the shelf: 2 + 0.1 for half the thickness + 0.5 = 2.6.
  EXPECT_NEAR(body.Position().y, 0.5, 0.05);
  EXPECT_NEAR(otherBody.Position().y, 2.6, 0.05);

  ignoring.ignoredColliders = {nullptr};
  ignoring.SetEnabled(false);
  EXPECT_FALSE(IsCollisionIgnored(shelf, ball)) << "whatever has become of the list";
  ignoring.findAllCollidersOnEnable = false;
  ignoring.SetEnabled(true);
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre("[IgnoreColliders] Object ignored collider is null in the list!"));
}

TEST_F(HeadsetTest, ACapsuleIgnoresTheSolidThingsThatItHasOverlapped) {
  auto& capsule = At<CapsuleCollider>({});
  capsule.Owner().Add<ColliderOverlapTest>();
  auto &near = Ball({0, 1.9f, 0}), &far = Ball({3, 0, 0}), &trigger = Ball({});
  // It lies in the very middle of the capsule, so only its being a trigger can keep it from being
  // ignored.
  trigger.SetTrigger(true);
  world.Frames();
  EXPECT_TRUE(IsCollisionIgnored(capsule, near));
  EXPECT_FALSE(IsCollisionIgnored(capsule, far) || IsCollisionIgnored(capsule, trigger));
}

TEST_F(HeadsetTest, CopiesAreScatteredInColoursOfTheirOwnAndAGlowPulses) {
  auto& scattering = world.Add<GPUInstancingTest>();
  scattering.prefab = &SceneObject::Make("Thing");
  SceneObject::Make("Part", &scattering.prefab->GetTransform()).Add<MeshRenderer>();
  scattering.instances = 5;
  scattering.radius = 3;
  auto& lamp = world.Add<MeshRenderer>();
  lamp.Owner().Add<EmissiveOscillator>();
  world.Seconds(0.5);
  std::set<float> reds;
  for (auto* part : scattering.Owner().GetAllDownwards<MeshRenderer>()) {
    reds.insert(part->OwnMaterial().colors.at("_Color").r);
    EXPECT_LE(Length(part->GetTransform().Position()), 3);
  }
  EXPECT_EQ(reds.size(), 5u);
  EXPECT_NEAR(lamp.OwnMaterial().colors.at("_Emission").r, 0, 0.01);
  world.Seconds(1);
  EXPECT_NEAR(lamp.OwnMaterial().colors.at("_Emission").r, 1, 0.01);
}

TEST_F(HeadsetTest, FogHidesAWallByItsShareOfTheView) {
  Screen::Set(40, 40);
  origin->camera->farDistance = 20;
  // The near face of the wall is at 10.5 - 0.5 = 10, half the far distance of 20, so fog of 0.8
  // grey covers half of it: a clear value of 0 would give 204 / 2 = 102.
  auto& wall = At<MeshRenderer>({0, 0, 10.5f});
  wall.GetTransform().SetLocalScale({100, 100, 1});
  wall.mesh = Assets::Load<Mesh>("meshes/Box");
  wall.OwnMaterial().shader = "Unlit";
  wall.OwnMaterial().colors["_Color"] = Color::black;
  world.Add<DeferredFogEffect>();  // not on the camera
  const int clear = View::TakePicture().pixels.front().r;
  EXPECT_LT(clear, 20);
  origin->camera->Owner().Add<DeferredFogEffect>();
  const Picture picture = View::TakePicture();
  // The four corners and a pixel by the middle of 40 by 40. The corners of the wall are farther
  // from the eye, so equal values show that depth along the view counts and not distance.
  for (const std::size_t pixel : {0, 39, 820, 1560, 1599}) {
    EXPECT_NEAR(picture.pixels[pixel].r, (clear + 0.8 * 255) / 2, 6) << pixel;
  }
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning), IsEmpty());
}

}  // namespace
}  // namespace zevrin::player::xr

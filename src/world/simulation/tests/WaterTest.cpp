/*
 * Tests the sea's height against what is drawn, and how rafts, boats and the things that follow
 * them behave on it. The fixture puts the water's object at height 1, so still water stands at 1.
 * The boat is the object that also carries the water manager; moving it leaves the sea alone,
 * since heights rest on the water's own object. Material numbers are set before the first frame,
 * because the manager reads them when it starts.
 */
#include "engine/input/TestDevices.h"
#include "engine/loop/Clock.h"
#include "engine/physics/BoxCollider.h"
#include "engine/platform/Screen.h"
#include "engine/ui/Camera.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/View.h"
#include "world/simulation/Boats.h"
#include "world/simulation/Followers.h"
#include "world/simulation/tests/SimulationTest.h"

namespace zevrin::world::simulation {
namespace {

struct WaterTest : SimulationTest {
  WaterTest() {
    water.oceanMat = &ocean;
    water.waterObject = &Put({0, 1, 0});
  }

  Floater& Raft() {
    SceneObject& raft = water.Owner();
    raft.Add<BoxCollider>();
    raft.Add<Rigidbody>().drag = 3;
    auto& floater = raft.Add<Floater>();
    for (const Vector3& corner : {Vector3{1, 0, 1}, {-1, 0, 1}, {1, 0, -1}, {-1, 0, -1}}) {
      floater.floaters.push_back(&Put(corner, &raft.GetTransform()));
    }
    return floater;
  }

  Material& ocean = Assets::Make<Material>("Ocean");
  WaterManager& water = world.Add<WaterManager>();
  Transform& boat = water.GetTransform();
};

TEST_F(WaterTest, TheWaterIsDrawnAsHighAsItIsComputed) {
  Assets::AddFolder(ASSETS);
  Screen::Set(100, 100);
  ocean.shader = "@shaders/Ocean";
  ocean.numbers = {{"_WaveAmplitude", 0.7f},  {"_WaveFrequency", 1},      {"_WaveHeight", 1},
                   {"_WaveAmplitudeB", 0.3f}, {"_WaveFrequencyB", 2},     {"_WaveHeightB", 0.5f},
                   {"_WaveAmplitudeC", 1},    {"_WaveCDirectionX", 0.6f}, {"_WaveHeightC", 0.4f},
                   {"_WaveAmplitudeD", 0.5f}, {"_WaveDDirectionZ", -1},   {"_WaveHeightD", 0.6f},
                   {"_CameraSize", 4},        {"_RippleHeight", -1}};
  auto& sea = water.waterObject->Owner().Add<MeshRenderer>();
  sea.mesh = Assets::Load<Mesh>("meshes/Grid");
  sea.mesh->vertices[0].y = 5;  // so that it counts as in sight where only a crest is
  sea.sharedMaterials = {&ocean};
  auto& data = Put({}).Owner();
  // WaterData reads its picture's size on creation, so the object stays inactive until the texture
  // is set.
  data.SetActive(false);
  data.Add<WaterData>().ripplesTexture = ocean.textures["_Ripples"] =
      &Texture::Make("Ripples", {2, 1, {{0, 0, 0, 255}, {0, 255, 0, 255}}});
  data.SetActive(true);
  // The observer sets the picture's middle at x = 1. With a size of 4 the three places below read
  // green as 0, 0.375 and 1, and the ripple height of -1 lowers the water by as much.
  Put({1, 0, 0}).Owner().Add<WaterRipplesObserver>().rippleCamera = &Put({});
  world.Seconds(1.3);

  // From above, a camera that sees only so far down.
  auto& camera = world.Add<Camera>();
  camera.orthographic = true;
  camera.clear = CameraClear::Color;
  camera.background = Color::black;
  for (const Vector3& place : {Vector3{-3, 10, 2}, {0.5f, 10, -1}, {4, 10, 4}}) {
    camera.GetTransform().SetPositionAndRotation(place, Quaternion::Euler(90, 0, 0));
    for (const float deeper : {-0.15f, 0.15f}) {
      // The view ends 15 centimetres above the reckoned surface, then 15 below it: the middle
      // pixel must be black first and blue after.
      camera.farDistance = 10 - water.WaterHeightAtPosition(place) + deeper;
      EXPECT_EQ(View::TakePicture().pixels[50 * 100 + 50].b > 0, deeper > 0) << ToText(place);
    }
  }
}

TEST_F(WaterTest, WhatTheRippleCameraDrawsRaisesTheWater) {
  ocean.numbers = {{"_CameraSize", 4}, {"_RippleHeight", 2}};
  auto& camera = world.Add<Camera>();
  camera.target = &Texture::Make("Ripples", 8, 8);
  camera.clear = CameraClear::Color;
  camera.background = Color::green;
  camera.Owner().SetActive(false);
  camera.Owner().Add<WaterData>().ripplesTexture = camera.target;
  camera.Owner().SetActive(true);
  world.Frames(3);
  // Nothing is drawn yet, so no green raises the water. Afterwards the picture is green throughout
  // and adds its full 2 metres, wherever its middle lies.
  EXPECT_EQ(water.WaterHeightAtPosition({}), 1);
  View::Draw(camera);
  world.Frames(3);
  EXPECT_EQ(water.WaterHeightAtPosition({}), 3);
}

TEST_F(WaterTest, ARaftSplashesDownAndRidesTheWave) {
  // Without an amplitude the wave is as high at every place, so the whole sea goes up and down as
  // sin(t / 2).
  ocean.numbers = {{"_WaveFrequency", 0.5f}, {"_WaveHeight", 1}};
  Floater& raft = Raft();
  raft.inOut = {Particles()};
  boat.SetPosition({0, 4, 0});
  ASSERT_TRUE(world.Until([&] { return raft.underwater; }));
  EXPECT_THAT(raft.inOut[0]->particles, testing::SizeIs(10));
  EXPECT_NEAR(raft.inOut[0]->color.a, 0.3, 0.05);
  world.Seconds(4);
  for (int i = 0; i < 10; ++i) {
    world.Seconds(1);
    const double wave = 1 + std::sin(Clock::Now() / 2);
    EXPECT_NEAR(boat.Position().y, wave - 9.81 / 60, 0.06);
  }
  // The manager keeps its last waves without a material, yet the raft must now sink.
  water.oceanMat = nullptr;
  world.Seconds(3);
  EXPECT_LT(boat.Position().y, -3);
}

TEST_F(WaterTest, ABoatSteersInTheWaterLeavesAWakeAndRightsItself) {
  TestDevices devices;
  Floater& raft = Raft();
  raft.moving = {Particles()};
  auto& controller = boat.Owner().Add<BoatController>();
  controller.speed = 30;
  controller.turnSpeed = 0.1f;
  controller.dragUnder = 3;
  controller.turnHelper = &boat;
  boat.SetPosition({0, 3, 0});
  devices.keyboard.Press(Key::W);
  // From 2 metres above the water half a second's fall is at most 1.23 metres, so the boat can't
  // be driven yet.
  world.Seconds(0.5);
  EXPECT_EQ(boat.Position().z, 0) << "in the air";
  world.Seconds(5);
  EXPECT_NEAR(controller.rb->Velocity().z, 3, 0.3);
  EXPECT_NEAR(controller.elapsedTime, 1, 0.02);
  EXPECT_TRUE(raft.moving[0]->IsPlaying());

  devices.keyboard.Release(Key::W);
  devices.keyboard.Press(Key::D);
  world.Seconds(1.2);
  EXPECT_GT(boat.Forward().x, 0.3);
  EXPECT_NEAR(controller.elapsedTime, 0, 0.02);
  EXPECT_FALSE(raft.moving[0]->IsPlaying());

  // High above the water and almost upside down, so the righting can't come from floating.
  boat.SetPositionAndRotation({0, 50, 0}, Quaternion::Euler(0, 0, 170));
  controller.rb->SetAngularVelocity({});
  world.Seconds(0.5);
  EXPECT_LT(Angle(boat.Up(), Vector3::up), 70);
}

TEST_F(WaterTest, CameraPivotAndWaterKeepUpWithABoat) {
  auto& camera = world.Add<FollowCamera>();
  camera.player = &boat;
  camera.TarargetPos = &Put({0, 0, -1}, &boat);
  camera.zoom = camera.aimSpeed = 5;
  camera.Damping = 0.1f;
  auto& pivot = world.Add<TurnHelper>();
  pivot.objectToTurn = &boat;
  water.waterObject->Owner().Add<MoveWater>().target = &boat;
  boat.SetPositionAndRotation({20, 3, 7}, Quaternion::Euler(0, 90, 30));
  world.Frames();
  EXPECT_LT(camera.GetTransform().Position().x, 1);
  world.Seconds(2);
  // The boat faces along x, which puts its mark at x = 19 and the camera 5 metres behind, at 14.
  EXPECT_THAT(camera.GetTransform().Position(), IsNear(Vector3{14, 3, 7}));
  // The camera takes the boat's yaw but not its roll of 30 degrees; the pivot takes both.
  EXPECT_THAT(camera.GetTransform().Right(), IsNear(Vector3{0, 0, -1}));
  EXPECT_THAT(pivot.GetTransform().Up(), IsNear(boat.Up()));
  EXPECT_THAT(water.waterObject->Position(), IsNear(Vector3{20, 1, 7}));
}

}  // namespace
}  // namespace zevrin::world::simulation

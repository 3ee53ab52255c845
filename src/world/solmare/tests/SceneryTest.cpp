/*
 * Checks the parts of this world apart from the drone: sound, walking, events, portals and lights.
 * Each test builds only the objects it needs in a world of its own, moves time on by frames or
 * seconds and compares the state with worked-out numbers. Several run with empty entries, shared
 * objects or settings that can't be met, to pin down what the components do then.
 */
#include <gmock/gmock.h>

#include "engine/input/InputTypes.h"
#include "engine/input/TestDevices.h"
#include "engine/math/Random.h"
#include "engine/physics/SphereCollider.h"
#include "engine/platform/Files.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"
#include "engine/view/MeshRenderer.h"
#include "world/solmare/AudioManager.h"
#include "world/solmare/Controls.h"
#include "world/solmare/GameEvents.h"
#include "world/solmare/NightLights.h"
#include "world/solmare/PortalWithUVRotation.h"
#include "world/solmare/SolmareTypes.h"

namespace zevrin::world::solmare {
namespace {

using namespace engine;

Transform& PlaceAt(const Vector3& position) {
  auto& place = SceneObject::Make("Place").GetTransform();
  place.SetPosition(position);
  return place;
}

TEST(AudioManager, IsAloneInItsSceneAndLeavesSomebodyHearing) {
  TestWorld world;
  auto& audio = world.Add<AudioManager>();
  // Held by a Ref, which turns empty when its object is destroyed; a plain reference would be left
  // dangling after the frame.
  const Ref second = &world.Add<AudioManager>();
  world.Frames();
  EXPECT_FALSE(second);
  // One listener has both roles here. If the switch turned the player's off after turning the
  // drone's on, nobody would hear anything.
  audio.playerAudioListener = audio.droneAudioListener = &world.Add<AudioListener>();
  AudioManager::Instance->SwitchToDroneAudio();
  EXPECT_TRUE(audio.playerAudioListener->IsEnabled());
}

TEST(PlayerController, WalksNoFasterDiagonallyAndLooksNoFurtherThanUp) {
  TestWorld world;
  RegisterInputTypes();
  TestDevices devices;
  auto& player = world.Add<PlayerController>();
  Transform& body = player.GetTransform();
  player.playerCamera = &SceneObject::Make("Eye", &body).Add<Camera>();
  for (const Key key : {Key::W, Key::D, Key::Space}) devices.keyboard.Press(key);
  world.Frames(60);
  // Two keys are down at once. Added up without a limit they would lead about 7.1 far, which is 5
  // times the root of 2.
  EXPECT_NEAR(Length(Vector2{body.Position().x, body.Position().z}), 5, 0.2);
  EXPECT_NEAR(body.Position().y, 2.5, 0.1);
  devices.mouse.MoveBy({0, 5000});
  world.Frames();
  // A full 1 means straight up. Had the view gone on past that point, it would lean backwards and
  // the value would drop again.
  EXPECT_NEAR(player.playerCamera->GetTransform().Forward().y, 1, 0.001);

  // The keys are still held down, so a body at rest proves that control is off.
  player.SetControlEnabled(false);
  const Vector3 place = body.Position();
  world.Frames(5);
  EXPECT_EQ(body.Position(), place);
}

TEST(GameEvent, ReachesItsListenersWhenASceneInvokesIt) {
  TestWorld world;
  RegisterSolmareTypes();
  auto& event = Assets::Make<GameEventBool>("Lights");
  auto& light = world.Add<Light>();
  event.RegisterListener(&light, &Light::SetEnabled);
  // Called by name, the way a scene does it, with the argument as a plain value.
  Types::Call(event, "Invoke", {false});
  event.UnregisterListener(&light, &Light::SetEnabled);
  // The light was taken off the list before this, so it has to keep the false from the first call.
  event.Invoke(true);
  EXPECT_FALSE(light.IsEnabled());

  RegisterSceneTypes();
  // The name of the file becomes the name of the asset, which the listener below refers to as
  // "@Bell".
  WriteFile(world.platform.folder + "/Bell.json", R"({"type": "GameEvent"})");
  Assets::AddFolder(world.platform.folder);
  Building building;
  BuildObjects(ParseJson(R"({"objects": [{"name": "Lamp", "components": [
      {"type": "SharedEventListener", "event": "@Bell",
       "OnRaised": [{"to": "Lamp", "call": "SetActive", "with": false}]}]}]})"),
               "Hall");
  building.Finish();
  Types::Call(*Assets::Load<GameEvent>("Bell"), "Invoke", {});
  // FindObject finds active objects only, so an empty result means that the listener has switched
  // the lamp off.
  EXPECT_FALSE(Scenes::FindObject("Lamp"));
}

TEST(PortalWithUVRotation, SpinsThenTakesThePlayerAndDoesNotSendHimBackAtOnce) {
  TestWorld world;
  auto &here = world.Add<PortalWithUVRotation>(), &there = world.Add<PortalWithUVRotation>();
  here.targetPortal = &there;
  there.targetPortal = &here;
  // A portal's point is where it sends people: "here" leads to x = 9, "there" leads back to x = 1.
  here.targetTeleportationPoint = &PlaceAt({9, 0, 0});
  there.targetTeleportationPoint = &PlaceAt({1, 0, 0});
  here.mainSettings.renderer = &world.Add<MeshRenderer>();
  auto& player = world.Add<PlayerController>().Owner().Add<SphereCollider>();
  player.Owner().tag = "Player";

  here.WhenTriggerEntered(player);
  world.Frames(30);
  // Half the wait is spent spinning; the player is moved only later.
  EXPECT_NEAR(here.mainSettings.renderer->OwnMaterial().numbers["_Rotation"], 56.25, 4);
  world.Seconds(1.6);
  // The player arrives inside the other portal, which sets off its trigger. That must not start a
  // trip back, so x is still 9 three seconds later. When he enters again after this time, he is
  // sent to 1.
  there.WhenTriggerEntered(player);
  world.Seconds(3);
  EXPECT_EQ(player.GetTransform().Position().x, 9);
  there.WhenTriggerEntered(player);
  world.Seconds(3);
  EXPECT_EQ(player.GetTransform().Position().x, 1);
}

TEST(ForestLights, KeepApartAndOutOfTheClearingAndWithinTheirBrightness) {
  TestWorld world;
  // A fixed seed makes the places the same in each run.
  Random::Seed(1);
  auto& forest = world.Add<ForestLightManager>();
  forest.numberOfLights = 6;
  forest.maxIntensity = 20;
  // Thirty seconds in all, so that the lights are judged after much flickering and not just as
  // they were made.
  world.Frames(150, 0.2);
  ASSERT_EQ(Light::All().size(), 6u);
  for (const Light* light : Light::All()) {
    const Vector3 place = light->GetTransform().Position();
    // The clearing is a square, so one coordinate outside is enough, and the larger one decides: x
    // = 8 with z = 1 passes, x = 7 with z = 7 doesn't.
    EXPECT_GE(std::max(std::abs(place.x), std::abs(place.z)), 7.5f);
    // Means 0.8 to 3.5 with a little room for rounding, although the manager's upper limit is set
    // to 20.
    EXPECT_NEAR(light->intensity, 2.15, 1.351);
    for (const Light* other : Light::All()) {
      EXPECT_TRUE(other == light || Distance(place, other->GetTransform().Position()) >= 5);
    }
  }
  world.Add<ForestLightManager>().exclusionZoneSize = {99, 0, 99};
  world.Frames();
  // The six lights from before and ten from the second manager. Its search for a free place has to
  // give up at some point instead of going on for ever.
  EXPECT_EQ(Light::All().size(), 16u) << "where no place is free, any will do";
}

TEST(NightLights, GlowInTheirOwnMaterials) {
  TestWorld world;
  auto& shared = Assets::Make<Material>("Glow");
  shared.colors["_EmissionColor"] = Color::green;
  auto &fly = world.Add<MeshRenderer>(), &sign = world.Add<MeshRenderer>();
  fly.sharedMaterials = sign.sharedMaterials = {&shared};
  fly.Owner().Add<FireflyFlicker>();
  world.Add<NeonGlow>().neonRenderer = &sign;
  auto& stars = world.Add<StarFieldWithBloom>();
  // The empty entry must be passed over, and the sign after it still be served.
  stars.starRenderers = {nullptr, &sign};
  stars.lightObjects = {&PlaceAt({2, 0, 0}), &PlaceAt({4, 2, 0})};

  // Sorted, so the first and last entries are the weakest and the strongest glow of the 120
  // frames.
  std::set<float> glows;
  for (int frame = 0; frame < 120; ++frame) {
    world.Frames();
    glows.insert(fly.OwnMaterial().colors["_EmissionColor"].g);
  }
  EXPECT_NEAR(*glows.begin(), 0.5, 0.2);
  EXPECT_NEAR(*glows.rbegin(), 10, 0.2);
  EXPECT_TRUE(fly.OwnMaterial().Has("_EMISSION") && sign.OwnMaterial().Has("_EMISSION"));
  EXPECT_EQ(sign.OwnMaterial().colors["_EmissionColor"].b, 4.5f);
  // The middle of the two lights: {2, 0, 0} and {4, 2, 0} give {3, 1, 0}.
  EXPECT_EQ(sign.OwnMaterial().vectors["_LightPosition"], (Vector4{3, 1, 0, 1}));
  // Writing to the shared material instead of the renderer's own would change the glow of
  // everything that uses it.
  EXPECT_EQ(shared.colors["_EmissionColor"], Color::green);
}

}  // namespace
}  // namespace zevrin::world::solmare

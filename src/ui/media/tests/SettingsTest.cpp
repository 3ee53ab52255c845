/*
 * Checks settings that reach beyond one object, such as frame rate, physics, full screen and
 * quality, and also the transitions of lights and materials, the version check and the build
 * label. Each test adds the component to the world, brings on its trigger, be it time, a touch,
 * the focus or a call, and reads the global state or the object.
 */
#include "engine/input/InputTypes.h"
#include "engine/input/TestDevices.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Types.h"
#include "engine/view/Light.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/SunShadow.h"
#include "engine/view/ViewSettings.h"
#include "ui/media/MediaTypes.h"
#include "ui/media/ScreenSettings.h"
#include "ui/media/Transitions.h"
#include "ui/media/Versions.h"
#include "ui/media/tests/MediaTest.h"

namespace zevrin::ui::media {
namespace {

using namespace engine;
using SettingsTest = MediaTest;

TEST_F(SettingsTest, SavesPowerUntilATouchAndThenGoesBackToItsFrameRate) {
  RegisterInputTypes();
  TestDevices devices;
  Application::SetFrameRate(90);
  auto& manager = world.Add<PowerManager>();
  const auto pace = [] {
    return std::pair(ViewSettings::RenderInterval(), Application::FrameRate());
  };
  // Saving sets in between 2.9 and 3.4 s without a touch. The touch then brings back the 90 that
  // was found before, as no targetFrameRate is set yet.
  world.Seconds(2.9);
  EXPECT_EQ(pace(), std::pair(1, 90.0));
  world.Seconds(0.5);
  EXPECT_EQ(pace(), std::pair(3, 60.0));
  devices.touchscreen.Begin(1, {5, 5});
  world.Frames();
  EXPECT_EQ(pace(), std::pair(1, 90.0));

  devices.touchscreen.End(1, {5, 5});
  // From here on the end of saving leads to 30, not to the earlier 90. VSync stays off during
  // saving even though it is enabled here.
  manager.targetFrameRate = 30;
  manager._enableVSync = true;
  world.Seconds(3.5);
  EXPECT_EQ(ViewSettings::VSyncCount(), 0);
  manager.DisablePowerSaving();
  EXPECT_EQ(pace(), std::pair(1, 30.0));
  EXPECT_EQ(ViewSettings::VSyncCount(), 1);
}

TEST_F(SettingsTest, PhysicsGoOnAfterTheSceneThatStoppedThem) {
  auto& manager = world.Add<PowerManager>();
  manager._disablePhysics = true;
  world.Frames();
  EXPECT_FALSE(Physics::IsRunning());
  // Whether physics run is global, so the component must start them again when it is destroyed, or
  // they would stand still in the next scene.
  DestroyNow(&manager.Owner());
  EXPECT_TRUE(Physics::IsRunning());
}

TEST_F(SettingsTest, TheScreenFollowsTheFocusOnlyOnChosenPlatforms) {
  world.Add<ScreenFullscreenBehaviour>();
  // Desktop comes first, while nothing has made the screen full yet.
  for (const Platform platform : {Platform::Desktop, Platform::Android}) {
    Device::SetProfile(platform);
    Application::SetFocus(false);
    Application::SetFocus(true);
    EXPECT_EQ(Screen::IsFullScreen(), platform == Platform::Android);
  }
  Application::SetFocus(false);
  EXPECT_FALSE(Screen::IsFullScreen());
}

TEST_F(SettingsTest, TheLowestQualityHasNoShadows) {
  world.Add<Light>();
  auto& setter = world.Add<QualitySettingsSetter>();
  // The order makes the shadows both go and come back, and -3 counts as the lowest level like 0.
  for (const int level : {-3, 1, 0, 9}) {
    setter.SetQualitySettings(level);
    EXPECT_EQ(SunShadow::Sun() != nullptr, level > 0);
  }
}

TEST_F(SettingsTest, ALightHasOneTransitionAtATime) {
  RegisterMediaTypes();
  auto& light = world.Add<Light>();
  auto& controller = light.Owner().Add<LightController>();
  controller.SetInstensity(0);
  world.Frames(1, 0.1);
  // Without a second argument the change takes one second. A frame of 0.1 s is counted within the
  // call, so 2 * 0.1 = 0.2, and four more frames make 1.
  Types::Call(controller, "SetIntensitySmoothly", {2});
  EXPECT_FLOAT_EQ(light.intensity, 0.2f);
  world.Frames(4, 0.1);
  EXPECT_FLOAT_EQ(light.intensity, 1);
  // Ends the change of intensity, which therefore stays at 1 and never reaches 2.
  controller.SetColorSmooth(Color::black, 0.35f);
  world.Frames(10, 0.1);
  EXPECT_FLOAT_EQ(light.intensity, 1);
  EXPECT_EQ(light.color, Color::black);
  Types::Call(controller, "SetRangeSmoothly", {3, 0});
  EXPECT_EQ(light.range, 3);

  // These controllers have no light or renderer beside them, and that must pass without a warning.
  world.Add<LightController>().SetRangeSmoothly(1);
  world.Add<MaterialController>().SetEmissionIntensitySmoothly(1);
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning), testing::IsEmpty());
}

TEST_F(SettingsTest, GlowCompoundsOnItsOwnMaterial) {
  auto& shared = Assets::Make<Material>("Shared");
  auto& renderer = world.Add<MeshRenderer>();
  auto& controller = renderer.Owner().Add<MaterialController>();
  controller.SetMaterial(&shared);
  controller.SetEmissionColor(Color::white);
  controller.SetEmissionIntensity(0.5f);
  // Each call multiplies the present colour: 1 * 0.5 * 0.5 = 0.25.
  controller.SetEmissionIntensitySmoothly(0.5f);
  world.Seconds(1.1);
  EXPECT_EQ(renderer.OwnMaterial().colors["_EmissionColor"], Color::white * 0.25f);
  EXPECT_TRUE(renderer.OwnMaterial().Has("_EMISSION"));
  EXPECT_TRUE(shared.colors.empty() && shared.keywords.empty());
}

TEST_F(SettingsTest, OnlyANewerVersionIsAnnounced) {
  Application::SetVersion("1.2.3");
  auto& checker = world.Add<VersionsChecker>();
  checker.NewVersionAvailable.Add(&heard, &Heard::Text);
  // Parts are compared as numbers, so 1.10.0 is newer than 1.2.3. The last three are passed over
  // although they begin higher. linkToApp repeats the version, so the text heard tells which one
  // was announced.
  for (const std::string version :
       {"1.2.4", "1.10.0", "2.0.0.7", "1.2.3", "1.1.9", "0.9.9", "3.0", "3.x.0", "99999.0.0"}) {
    checker.CheckVersion(R"({"data": {"Android": {"version": ")" + version +
                         R"(", "linkToApp": ")" + version + R"("}}})");
  }
  for (const char* nonsense : {"", "{", "[]", R"({"data": null})"}) checker.CheckVersion(nonsense);
  EXPECT_THAT(heard.texts, testing::ElementsAre("1.2.4", "1.10.0", "2.0.0.7"));
}

TEST_F(SettingsTest, TheBuildIsWrittenWithFurtherFactsFromTheChosenEdges) {
  RegisterMediaTypes();
  Application::SetVersion("1.2.3");
  auto& label = world.Add<BuildDateGUI>();
  BuildDateGUI::additionalInfo()["room"] = "Rooftop";
  BuildDateGUI::additionalInfo()["ping"] = "20ms";
  // The facts appear in the order they were added, not sorted by key: room before ping.
  EXPECT_THAT(label.Text(), testing::MatchesRegex("Application.version: 1.2.3 build "
                                                  "date:2[-0-9]{9} [:0-9]{5} Rooftop 20ms"));
  // A negative x counts from the right edge, so the label ends 10 short of it.
  label.rectPosition = {-10, 20};
  const Rect place = label.Place();
  EXPECT_FLOAT_EQ(place.x + place.width, static_cast<float>(Screen::Width() - 10));
  EXPECT_EQ(place.y, 20);
}

}  // namespace
}  // namespace zevrin::ui::media

/*
 * Checks what effects, lights and cameras do to the finished picture, mostly by taking one with
 * View::TakePicture() and reading single pixels or counting black ones. Several tests take a plain
 * picture first and compare a second with it after one change, so the order of the steps matters.
 * Others need no picture and read the blended volume, the light or the camera directly. Camera
 * distances and sizes are chosen so that the expected values can be worked out by hand.
 */
#include "engine/math/Random.h"
#include "engine/scene/SceneFile.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/ViewSettings.h"
#include "world/effects/FullscreenEffects.h"
#include "world/effects/Lights.h"
#include "world/effects/SceneCameras.h"
#include "world/effects/WashiLightController.h"
#include "world/effects/tests/EffectsTest.h"

namespace zevrin::world::effects {
namespace {

// Finds the pixel by projecting the place through the first camera and counting row by row: y *
// width + x. The place has to be in that camera's view, since an index outside the picture makes
// at() throw.
Color Seen(const Picture& picture, const Vector3& place) {
  const Vector3 at = Camera::All().front()->WorldToScreen(place);
  return Color(picture.pixels.at(int(at.y) * picture.width + int(at.x)));
}

int BlackPixels(const Picture& picture) {
  return std::ranges::count(picture.pixels, Color32{0, 0, 0, 255});
}

TEST_F(EffectsTest, FogAndOutlinesAreDrawnWhereAVolumeAsksForThem) {
  OpenScene("scenes/Valley");
  world.Frames(3);
  const Picture plain = View::TakePicture();
  // The valley itself has no pure black, so black pixels counted later come from the effects.
  EXPECT_EQ(BlackPixels(plain), 0);

  // The scene's last root is switched on only now, after the plain picture, to bring in the
  // effects.
  Scenes::Active().Roots().back()->SetActive(true);
  const Picture evening = View::TakePicture();
  // Foot and top are equally far away and differ in height alone, while the third place is low but
  // close to the origin. Reddening just the foot shows that the fog needs both distance and low
  // ground.
  const Vector3 foot{0, 1, 54}, top{0, 27, 54}, near{2, 0, -2};
  const auto reddened = [&](const Vector3& at) { return Seen(evening, at).r - Seen(plain, at).r; };
  EXPECT_GT(reddened(foot), 0.4);
  EXPECT_LT(reddened(top), 0.1);
  EXPECT_LT(reddened(near), 0.1);
  EXPECT_THAT(BlackPixels(evening), testing::AllOf(testing::Gt(600), testing::Lt(4000)));
  EXPECT_GT(evening.pixels[200].g, 100) << "the picture's own edge is none";
  EXPECT_THAT(world.lines.Texts(), testing::IsEmpty());

  OpenScene("scenes/Valley");
  world.Frames(3);
  // Nobody has switched on the last root of the reopened scene, so the equal picture must come
  // from the volume activated before.
  EXPECT_EQ(View::TakePicture().pixels, evening.pixels) << "the global volume stays";
  ViewSettings::SetQualityLevel(ViewSettings::kPlain);
  // The plain quality may shift some outline pixels but must not lose the outlines.
  EXPECT_NEAR(BlackPixels(View::TakePicture()), BlackPixels(evening), 200);
}

TEST_F(EffectsTest, VolumesBlendWhatTheySetByPriorityAndDistance) {
  auto& thin = Assets::Make<ZererFogVolumeComponent>("Thin");
  // A negative density counts as 0 before the blending. Half way to 0.05 that gives 0.025, where
  // the raw -1 would give -0.475.
  thin.Density = -1;
  auto& cave = world.Add<Volume>();
  cave.sharedProfile = &Assets::Make<VolumeProfile>("Cave");
  cave.sharedProfile->components = {&thin};
  cave.isGlobal = false;
  cave.blendDistance = 2;
  // Above the other volume, so the cave's density wins inside it and fades out over the blend
  // distance.
  cave.priority = 1;
  world.Add<Volume>().sharedProfile = Assets::Load<VolumeProfile>("volumes/Evening");
  for (const auto& [x, density] : {std::pair{0.f, 0.f}, {1.5f, 0.025f}, {3.f, 0.05f}}) {
    const auto fog = Volume::BlendedAt<ZererFogVolumeComponent>({x, 0, 0});
    EXPECT_NEAR(fog.Density, density, 1e-6);
    // The cave sets only the density. The other values come from the evening profile even where
    // the cave has full weight.
    EXPECT_EQ(fog.StartDistance, 4);
    EXPECT_EQ(fog.SunScatteringIntensity, 2);
  }
}

TEST_F(EffectsTest, EffectsWithoutAMaterialDrawNothing) {
  world.Add<Camera>();
  world.Add<Camera>();
  const Picture plain = View::TakePicture();
  world.Add<Volume>().sharedProfile = Assets::Load<VolumeProfile>("volumes/Evening");
  world.Add<FullscreenQuad>();
  world.Add<ZererFog>();
  world.Add<OutlineEffect>();
  EXPECT_EQ(View::TakePicture().pixels, plain.pixels);
  // The lines show that the effects were reached, so the equal pictures don't come from their
  // never having run.
  EXPECT_THAT(world.lines.Texts(), testing::ElementsAre("injecting pass", "injecting pass"));
}

TEST_F(EffectsTest, ALightFadesWithTheDistanceOfTheCamera) {
  auto& camera = world.Add<Camera>();
  auto& light = world.Add<Light>();
  light.intensity = 2;
  auto& controller = light.Owner().Add<DynamicLightController>();
  const auto from = [&](float distance) {
    camera.GetTransform().SetPosition({0, 0, distance});
    world.Frames();
    // A light that is off reads as -1, to tell it from one that is on with intensity 0.
    return light.IsEnabled() ? light.intensity : -1;
  };
  EXPECT_EQ(from(50), -1);
  EXPECT_EQ(from(44), 2);
  // Lies in the middle of a fade from 45 to 50, so half of 2 is left. The range is halved along
  // with it, from 10 to 5.
  EXPECT_EQ(from(47.5f), 1);
  EXPECT_EQ(light.range, 5);
  DynamicLightsManager::ResetAllLights();
  // Comes back at once, without a frame in between.
  EXPECT_EQ(light.range, 10);
  controller.attenuationDistance = 0;
  // With no distance to fade over, the light is at full strength right up to its limit.
  EXPECT_EQ(from(49.9f), 2);
  DestroyNow(&controller);
  // Past the limit the light stays on, since nothing steers it any more.
  EXPECT_EQ(from(60), 2);
}

TEST_F(EffectsTest, DistanceDimsAFlickeringLightFromItsFullBrightness) {
  world.Add<Camera>().GetTransform().SetPosition({0, 0, 47.5f});
  auto& light = world.Add<Light>();
  auto& flicker = light.Owner().Add<LightFlicker>();
  flicker.m_IntensityJitterScale = 0.1f;
  flicker.m_Timescale = 3;
  // Kept off for the first frame so that the controller has already dimmed the light when the
  // flicker begins.
  flicker.SetEnabled(false);
  light.Owner().Add<DynamicLightController>();
  world.Frames();
  flicker.SetEnabled(true);
  world.Frames();
  const float first = light.intensity;
  world.Frames(10);
  EXPECT_NE(light.intensity, first);
  // The flicker swings round the full 1, and the halving for 47.5 comes after it. An offset of 0.1
  // gives 0.55; starting from the dimmed 0.5 would give 0.3, and halving anew in each frame would
  // soon leave nothing.
  EXPECT_FLOAT_EQ(light.intensity, (1 + flicker.flickerIntensityOffset()) / 2);
}

TEST_F(EffectsTest, ALanternShowsItsPatternOverItsBox) {
  auto& camera = world.Add<Camera>();
  camera.GetTransform().SetPosition({10, 0, -4});
  auto& paper = world.Add<MeshRenderer>();
  paper.mesh = Assets::Load<Mesh>("meshes/Quad");
  paper.GetTransform().SetPosition({10, 0, 0});
  paper.GetTransform().SetLocalScale({4, 2, 1});
  auto& lantern = Place({10, 0, 0}).Owner().Add<WashiLightController>();
  // The negative width must not mirror the pattern: the texture's right half still lights the
  // paper's right side.
  lantern.size = {-4, 2, 1};
  lantern.referenceMaterial = &Assets::Make<Material>("Paper");
  lantern.referenceMaterial->shader = "@shaders/WashiLight";
  lantern.texture = &Texture::Make("Halves", {2, 1, {{255, 0, 0, 255}, {0, 255, 0, 255}}});
  // In green the left half is 0 and the right half 1. Reading red would turn the result round.
  lantern.channelIndex = ChannelIndex::g;
  lantern.renderers = {&paper};
  lantern.minIntensity = lantern.presenceAmount = 1;
  world.Frames();
  // The paper gets a material of its own, named after the lantern's object and the reference.
  EXPECT_EQ(paper.sharedMaterials[0]->name, "Place Paper");
  const Picture picture = View::TakePicture();
  EXPECT_LT(Seen(picture, {8.5f, 0, 0}).r, 0.7);
  EXPECT_EQ(Seen(picture, {11.5f, 0, 0}).r, 1);
  lantern.presenceAmount = 0;
  world.Frames();
  // Without presence the renderer is switched off, not drawn dark.
  EXPECT_FALSE(paper.IsEnabled());
}

TEST_F(EffectsTest, SecondCamerasFollowTheMainOneAndGetTheirOwnTexture) {
  auto& main = world.Add<Camera>();
  main.fieldOfView = 35;
  main.GetTransform().SetPositionAndRotation({1, 0, 0}, Quaternion::Euler(0, 90, 0));
  auto& second = world.Add<Camera>();
  auto& offset = second.Owner().Add<OffsetCamera>();
  offset.m_MainCamera = &main;
  offset.SetOffset({0, 0, 5});
  offset.ToggleOffset();
  offset.UpdateWithOffset();
  // The offset is subtracted along the world's axes: z goes from 0 to -5. Turned with the camera,
  // it would have changed x instead.
  EXPECT_THAT(second.GetTransform().Position(), IsAt(1, 0, -5));
  EXPECT_THAT(second.GetTransform().Forward(), IsAt(1, 0, 0));
  EXPECT_EQ(second.fieldOfView, 35);

  auto& screen = second.Owner().Add<ScreenCamera>();
  Screen::Set(1001, 500);
  screen.m_RenderTextureScale = 0.3f;
  screen.UpdateTarget();
  // The second call meets a target that exists already and must leave a usable one.
  screen.UpdateTarget();
  // 1001 * 0.3 is 300.3, and the fraction is dropped.
  EXPECT_EQ(second.PixelSize(), (Vector2{300, 150}));
  EXPECT_EQ(second.target->Format(), TextureFormat::RgbaHalf);
}

TEST_F(EffectsTest, AFlickeringLightLeavesChanceAsItIs) {
  Random::Seed(4711);
  const float drawn[] = {Random::Value(), Random::Value(), Random::Value(), Random::Value()};
  Random::Seed(4711);
  world.Add<Light>().Owner().Add<LightFlicker>();
  world.Frames();
  // Adding the flicker and running a frame take three draws together, so the fourth value of the
  // same seed comes next.
  EXPECT_EQ(Random::Value(), drawn[3]);
}

TEST_F(EffectsTest, TheLightFromAllSidesCanBeOfOneColour) {
  world.Add<Camera>().GetTransform().SetPosition({0, 0, -3});
  world.Add<Atmosphere>().flatAmbient = Color::red;
  auto& box = world.Add<MeshRenderer>();
  box.mesh = Assets::Load<Mesh>("meshes/Box");
  box.OwnMaterial().colors["_Color"] = Color::white;
  // Blue light on the white box shows that the red ambient colour isn't in use yet.
  EXPECT_GT(Seen(View::TakePicture(), {}).b, 0.3f);
  // Built switched off, so that the first picture's light holds until the fixer is enabled here.
  BuildObjects(ParseJson(R"({"objects": [{"name": "Fixer", "components": [
      {"type": "EnvironmentLightingFixer", "mode": "Flat", "enabled": false}]}]})"),
               "Fixer")[0]
      ->Get<EnvironmentLightingFixer>()
      ->SetEnabled(true);
  EXPECT_LT(Seen(View::TakePicture(), {}).b, 0.1f);
}

}  // namespace
}  // namespace zevrin::world::effects

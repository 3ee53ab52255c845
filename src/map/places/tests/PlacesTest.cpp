/*
 * Plays scenes of map points, portals, campaign buoys and particle seas, and checks what a visitor
 * gets to see. A test gives its own objects to `Open`, which adds them to the small city of
 * `CityTest`, and then drives mouse, finger or hand ray through the simulated devices, or calls a
 * component itself. What points do is gathered as text by a listener in the world, so an expected
 * list fixes the order of events as well as their number. Time passes just when a test lets frames
 * or seconds go by, and the steps within a test build on each other.
 */
#include "commerce/KeltHandler.h"
#include "content/ContentTypes.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/input/InputAsset.h"
#include "engine/loop/Clock.h"
#include "engine/ui/RayPointer.h"
#include "map/places/FloatingPoints.h"
#include "map/places/MapPOIPopUpUI.h"
#include "map/places/ParticleSea.h"
#include "map/places/PlacesTypes.h"
#include "map/places/Portals.h"
#include "map/tests/CityTest.h"
#include "player/touch/TouchTypes.h"
#include "ui/media/MediaTypes.h"
#include "ui/motion/MotionTypes.h"

namespace zevrin::map::places {
namespace {

using namespace std::chrono_literals;
using engine::Label, engine::Vector3;
using testing::Contains, testing::ElementsAre;

// Turns events into lines that can be compared: `+` and the object's name for a point that opens,
// `-` and the name for one that closes. It has to be added to the listened events by the test
// itself.
class Log : public session::Heard {
 public:
  void Opened(engine::Ref<ColliderPoint> point) { Hear('+' + point->Owner().name); }
  void Closed(engine::Ref<ColliderPoint> point) { Hear('-' + point->Owner().name); }
  void Batteries() { Hear("batteries"); }
};

// The scene text names components by type, so their registration has to come before `Open`. The
// constructor does it, after that of `CityTest` has registered the map's own types.
struct PlacesTest : CityTest {
  PlacesTest() {
    engine::RegisterAnimationTypes();
    ui::media::RegisterMediaTypes();
    ui::motion::RegisterMotionTypes();
    content::RegisterContentTypes();
    RegisterPlacesTypes();
    player::touch::RegisterTouchTypes();
  }
};

TEST_F(PlacesTest, APointShowsItsCardButOneOpensTheBatteries) {
  // All three text fields of the card refer to the one Label on it.
  Open(R"({"name": "Card", "components": [{"type": "Label"}, {"type": "CanvasGroup"},
    {"type": "RawImage"}, {"type": "RawImageDownloader", "rawImage": "."},
    {"type": "MapPOIPopUpUI", "zevMapManager": "Map", "mapPointTitleText": ".",
     "mapPointDescriptionText": ".", "mapPointBrandOwnerText": ".", "rawImageDownloader": "."}]})");
  auto& log = world.Add<Log>();
  // Point 24 is the one that raises `keltOpen` in place of showing the card, so the panel has to
  // stay off after the next call.
  world.Add<commerce::KeltHandler>().keltOpen.Add(&log, &Log::Batteries);
  ZevMapManager::instance()->ShowPOIDescription({.id = 24});
  EXPECT_FALSE(Find<MapPOIPopUpUI>("Card").IsPanelEnabled());
  // A reference to the field itself, so it shows what the next point makes of the texture.
  auto& picture = Find<engine::RawImage>("Card").texture;
  picture = &engine::Texture::Make("Of the point before", 1, 1);
  // This point has no picture of its own, so the one left by the point before has to go.
  ZevMapManager::instance()->ShowPOIDescription({.id = 3, .brand = "Tea", .owner = "Ann"});
  EXPECT_FALSE(picture);
  EXPECT_TRUE(Find<MapPOIPopUpUI>("Card").IsPanelEnabled());
  // Brand and owner are joined without anything between them.
  EXPECT_EQ(Find<Label>("Card").text, "TeaAnn");
  EXPECT_THAT(log.lines, ElementsAre("batteries"));
}

TEST_F(PlacesTest, EachListOfSpacesBringsItsOwnPortals) {
  Open(R"(
    {"name": "Old", "components": [{"type": "RoomPortal", "portalId": "Hall"}]},
    {"name": "Twin", "components": [{"type": "RoomPortal", "portalId": "Hall"}]},
    {"name": "Portals", "position": [0, 7, 0], "components": [{"type": "RoomPortalsCollection"},
      {"type": "PortalsCreator", "_portalTemplate": "Portal"}],
     "children": [{"name": "Portal", "active": false, "components": [
       {"type": "Label"}, {"type": "Button"}, {"type": "CachedTextureDownloader"},
       {"type": "AddressableSceneLoader"},
       {"type": "RoomPortal", "portalText": ".", "button": ".", "cachedTextureDownloader": ".",
        "addressableSceneLoader": "."}]}]})");
  auto& all = *RoomPortalsCollection::Instance;
  // Two portals of the scene claim `Hall`. The first one keeps the name, and the second costs a
  // single error line.
  EXPECT_EQ(all.Find("Hall")->Owner().name, "Old");
  EXPECT_EQ(world.lines.Texts(engine::LogLevel::Error).size(), 1u);

  // Nothing can be downloaded from here on, so the portals have to come about without their
  // images.
  web.Answer("/*", 404);
  auto& creator = Find<PortalsCreator>("Portals");
  creator.Setup(R"({"data": [{"id": 1, "position": {"x": 1}}, {"id": 2, "position": {"y": 1}}]})");
  // The second list replaces the first: 1 is no longer in it, 3 has no position and gets no
  // portal, and 2 gets a new one in place of its earlier one.
  creator.Setup(R"({"data": [{"id": 3, "engine_name": "Nowhere"},
    {"id": 2, "engine_name": "Far", "position": {"x": 3000, "y": 4},
     "image_url": "https://a.test/wide", "portal_image_url": "https://a.test/round"}]})");
  // The replaced portals are counted only after these frames, which give their removal time to
  // take effect.
  world.Frames(2);
  // The template, which is the first child, and the portal of space 2.
  EXPECT_EQ(Find("Portals").Children().size(), 2u);
  EXPECT_FALSE(all.IsExists("1") || all.IsExists("3"));
  const engine::Ref portal = all.Find("2");
  // Positions in the list are doubled, as for the plots: 3000 becomes 6000 and 4 becomes 8. The
  // land reaches only to 1000, so there is no ground below this place and the height is the
  // creator's own, 7.
  EXPECT_EQ(portal->GetTransform().Position(), (Vector3{6000, 7, 8}));
  EXPECT_EQ(portal->portalText->text, "Far");
  // Of the two images it is the portal's that gets asked for, not the wide one.
  EXPECT_EQ(Asked("round") - Asked("wide"), 1);
  portal->button->OnClick.Raise();
  EXPECT_THAT(world.lines.Texts(), Contains("[AddressableSceneLoader] LoadSceneAsync 'Far'"));
}

// Three points in a row, 50 units apart and with a radius of 9, so a click at 0, 50 or 100 hits
// exactly one and a click at 200 hits none. They differ in their flags. The text ends with a
// comma, so another object has to follow it.
constexpr char kBuoys[] = R"(
  {"name": "A", "tag": "Point", "position": [0, 0, 0], "components": [
    {"type": "SphereCollider", "radius": 9},
    {"type": "ColliderPoint", "IsExitOnMapCameraInteraction": true}]},
  {"name": "B", "tag": "Point", "position": [50, 0, 0], "components": [
    {"type": "SphereCollider", "radius": 9},
    {"type": "ColliderPoint", "IsMultipleTapAllowed": true}]},
  {"name": "C", "tag": "Point", "position": [100, 0, 0], "components": [
    {"type": "SphereCollider", "radius": 9}, {"type": "ColliderPoint"}]},)";

TEST_F(PlacesTest, PointsOpenAtATapAndCloseWithTheMap) {
  // The camera component is disabled, but it is still the `Instance` and its events can be raised
  // by hand.
  Open(std::string(kBuoys) + R"({"name": "Input", "components": [
    {"type": "ZevMapCamera", "enabled": false},
    {"type": "ColliderPointsInput", "tag": "Point", "zevMapCamera": "."}]})");
  auto& log = world.Add<Log>();
  for (const char* name : {"A", "B", "C"}) {
    Find<ColliderPoint>(name).onPointAction.Add(&log, &Log::Opened);
    Find<ColliderPoint>(name).onPointActionFinish.Add(&log, &Log::Closed);
  }
  auto& camera = *ZevMapCamera::Instance;
  // The second tap on A adds nothing, as A is open already, while B allows more taps and opens
  // twice. The tap on C leaves no line.
  for (const float x : {0, 0, 50, 50, 100}) Click(x, 0);
  // The mouse still rests at 100, over C, so this click of the map closes nothing.
  camera.OnMapClicked.Raise();  // on a point
  EXPECT_THAT(log.lines, ElementsAre("+A", "+B", "+B"));
  // After the zoom both open points get closed, B before A, and the tap at 0 can open A afresh. It
  // is closed again once the map is clicked with the mouse at 200, away from the points.
  camera.AddZoomLevel(1);
  Click(0, 0);
  Click(200, 0);
  camera.OnMapClicked.Raise();
  EXPECT_THAT(log.lines, ElementsAre("+A", "+B", "+B", "-B", "-A", "+A", "-A"));

  // As in a space.
  auto& input = Find<ColliderPointsInput>("Input");
  // The camera is taken away while the input is off, so that it starts again without one. Then the
  // tap at 200 is enough to close both points, with no `OnMapClicked`.
  input.SetEnabled(false);
  input.zevMapCamera = nullptr;
  input.SetEnabled(true);
  log.lines.clear();
  for (const float x : {0, 50, 200}) Click(x, 0);
  EXPECT_THAT(log.lines, ElementsAre("+A", "+B", "-B", "-A"));
}

TEST_F(PlacesTest, BelowSticksAFingerOpensOnlyWhatItTaps) {
  Open(std::string(kBuoys) + R"(
    {"name": "Before B", "tag": "Point", "position": [50, 20, 0], "components": [
      {"type": "SphereCollider", "radius": 9},
      {"type": "ColliderPoint", "IsMultipleTapAllowed": true},
      {"type": "Button", "OnClick": [{"to": "Before B", "call": "SetActive", "with": false}]}]},
    {"name": "Shell", "position": [50, 30, 0], "components": [
      {"type": "SphereCollider", "radius": 9},
      {"type": "Button", "OnClick": [{"to": "Shell", "call": "SetActive", "with": false}]}]},
    {"name": "Screen", "components": [{"type": "Canvas"}], "children": [
      {"name": "Sticks", "components": [
        {"type": "RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]},
        {"type": "Image"}, {"type": "OnScreenStickPanel", "controlPath": "<Gamepad>/rightStick",
         "stickBackgroundGraphics": "Stick", "stickGraphics": "Stick"}]},
      {"name": "Others, partly over them", "components": [
        {"type": "RectTransform", "anchorMin": [0.6, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]},
        {"type": "Image"}, {"type": "OnScreenStickPanel", "controlPath": "<Gamepad>/leftStick",
         "stickBackgroundGraphics": "Stick", "stickGraphics": "Stick"}]},
      {"name": "Stick", "components": [{"type": "RectTransform"}]},
      {"name": "Shop", "components": [
        {"type": "RectTransform", "sizeDelta": [900, 500]}, {"type": "Image"},
        {"type": "Button", "OnClick": [{"to": "Shop", "call": "SetActive", "with": false}]}]},
      {"name": "Line", "components": [
        {"type": "RectTransform"}, {"type": "InputField", "isTypedInAtOnce": true}]}]},
    {"name": "Input", "components": [{"type": "ColliderPointsInput", "tag": "Point"}]},
    {"name": "Campaign", "components": [
      {"type": "FloatingPointsHandler", "points": ["B"], "canvasUI": "Card", "scaleBeh": "Card"}],
     "children": [{"name": "Card", "active": false, "components": [
       {"type": "LeanTweenScaleBehaviour", "tweenTime": 0.1}]}]})");
  // This campaign gets no dates, so it is told to show its point regardless of them.
  Find<FloatingPointsHandler>("Campaign").SetForceShow(true);
  auto& log = world.Add<Log>();
  for (const char* name : {"B", "Before B"}) {
    Find<ColliderPoint>(name).onPointAction.Add(&log, &Log::Opened);
    Find<ColliderPoint>(name).onPointActionFinish.Add(&log, &Log::Closed);
  }
  engine::SceneObject &shop = Find("Shop").Owner(), &line = Find("Line").Owner(),
                      &beforeB = Find("Before B").Owner(), &shell = Find("Shell").Owner();
  // They are looked up first and switched off afterwards, because a search by name passes over
  // inactive objects.
  for (auto* object : {&shop, &line, &beforeB, &shell}) object->SetActive(false);

  // One finger's way: down at `from`, over to `over`, and up at `from` again. With the eye at x 10
  // in the middle of 1000 pixels, 50 lies at pixel 540, below the first stick panel alone, and 150
  // at 640, where the second one, which begins at 600, lies over it too. The rows share one scene,
  // so their order matters: B is closed by the second and, as it allows more taps, an empty list
  // later on is due to the gesture.
  const struct {
    const char* what;
    float from, over;  // and back
    std::vector<std::string> expected;
    engine::SceneObject* before = nullptr;  // comes before the finger does
    engine::SceneObject* during = nullptr;  // or while it is there
  } gestures[] = {
      {"a tap", 50, 50, {"+B"}},
      {"a tap elsewhere", 150, 150, {"-B"}},
      {"a look around", 50, 150, {}},
      {"a tap that takes away what lies before it", 50, 50, {}, &shell},
      {"a tap that ends his writing", 50, 50, {}, &line},
      {"a tap below which a point comes", 50, 50, {}, nullptr, &beforeB},
      {"a tap on that, which goes by it", 50, 50, {"+Before B"}, &beforeB},
      {"a tap that closes what lies over it", 50, 50, {}, &shop},
      {"an impatient one after that", 50, 50, {}},
  };
  for (const auto& gesture : gestures) {
    SCOPED_TRACE(gesture.what);
    log.lines.clear();
    // Two frames let the object settle before the finger comes, so that the touch begins on it.
    if (gesture.before) gesture.before->SetActive(true);
    world.Frames(2);
    devices.touchscreen.Begin(1, OnScreen(gesture.from, 0));
    world.Frames();
    if (gesture.during) gesture.during->SetActive(true);
    devices.touchscreen.Move(1, OnScreen(gesture.over, 0));
    world.Frames();
    devices.touchscreen.End(1, OnScreen(gesture.from, 0));
    // Longer than the card's tween of 0.1 seconds, so the card has finished opening or closing
    // when it is looked for.
    world.Seconds(0.2);
    EXPECT_EQ(log.lines, gesture.expected);
    // The card belongs to B alone, so it is there after the first gesture and gone from the second
    // on. The point before B doesn't bring it.
    EXPECT_EQ(IsSeen("Card"), log.lines == std::vector<std::string>{"+B"});
  }
  // Their buttons did get the taps that were kept from B.
  EXPECT_FALSE(shop.IsActive() || shell.IsActive());
}

TEST_F(PlacesTest, AHandOpensOnlyWhatItPointsAt) {
  Open(std::string(kBuoys) +
       R"({"name": "Input", "components": [{"type": "ColliderPointsInput", "tag": "Point"}]})");
  auto& log = world.Add<Log>();
  for (const char* name : {"A", "B"}) {
    Find<ColliderPoint>(name).onPointAction.Add(&log, &Log::Opened);
  }
  // The key E stands in for the trigger of the hand. The action has to be enabled before it takes
  // any presses.
  auto& actions = engine::InputAsset::Make(engine::ParseJson(R"({"version": 1, "name": "Hands",
    "maps": [{"name": "Right", "actions": [{"name": "Pull", "type": "Button"}],
              "bindings": [{"path": "<Keyboard>/e", "action": "Pull"}]}]})"));
  auto& hand = world.Add<engine::RayPointer>();
  hand.press = actions.FindAction("Pull");
  hand.press->Enable();
  const Vector3 up{0, 200, 0};
  hand.GetTransform().SetPosition({0, 100, 0});
  // Between the two points the hand aims straight up, where nothing is. A press there has to open
  // nothing, not even the point it aimed at last.
  for (const Vector3& place : {Vector3{50, 0, 0}, up, Vector3{0, 0, 0}, up}) {
    hand.GetTransform().SetRotation(
        engine::Quaternion::LookRotation(place - hand.GetTransform().Position()));
    world.Frames(2);
    devices.keyboard.Press(engine::Key::E);
    world.Frames(2);
    devices.keyboard.Release(engine::Key::E);
    world.Frames(2);
  }
  EXPECT_THAT(log.lines, ElementsAre("+B", "+A"));
}

TEST_F(PlacesTest, BuoysAreThereBetweenTheirDatesAndTheirCardCountsDown) {
  Open(std::string(kBuoys) + R"(
    {"name": "Panel", "components": [{"type": "Canvas"}], "children": [{"name": "Sheet",
      "components": [{"type": "RectTransform", "sizeDelta": [900, 500]}, {"type": "Image"}]}]},
    {"name": "Campaign", "components": [
    {"type": "FloatingPointsHandler", "points": ["A", "B"], "canvasUI": "Card", "scaleBeh": "Card",
     "_isUtc": true, "isUseTimer": true}],
    "children": [{"name": "Card", "active": false, "components": [
      {"type": "Label"}, {"type": "LeanTweenScaleBehaviour", "tweenTime": 0.1},
      {"type": "FloatingPointsUI", "handler": "Campaign", "timerText": "."}]}]})");
  auto& handler = Find<FloatingPointsHandler>("Campaign");
  // The start is 2027-01-15 08:00 in UTC, and 49 hours later it is the 17th, 09:00, which is the
  // text given as end date below. `_isUtc` makes the handler take both as UTC.
  const auto start = std::chrono::system_clock::from_time_t(1'800'000'000), end = start + 49h;
  engine::FrameClock::SetUtc(start - 1s);
  handler.SetStartDate(engine::DateTime(start));
  engine::Types::Call(handler, "SetEndDate", {"2027-01-17 09:00:00"});  // as a scene gives it
  EXPECT_FALSE(IsSeen("A"));
  // From a second before the start to just after it, which brings the buoys.
  world.Seconds(1.1);

  Click(50, 0);
  EXPECT_FALSE(IsSeen("Card")) << "a panel is in front of it";
  Find("Panel").Owner().SetActive(false);
  Click(100, 0);
  EXPECT_FALSE(IsSeen("Card")) << "it is none of them";
  Click(50, 0);
  // Days, hours, minutes and seconds. Less than a second of the 49 hours has gone by, so 2 days, 0
  // hours, 59 minutes and 59 seconds are left.
  EXPECT_EQ(Find<Label>("Card").text, "02:00:59:59");
  // The whole campaign moves to the point that was tapped, and the card with it.
  EXPECT_EQ(Find("Campaign").Position().x, 50);
  Click(200, 0);
  world.Seconds(1.2);
  EXPECT_FALSE(IsSeen("Card"));

  Click(50, 0);
  Click(0, 0);
  // Long enough for the card to have vanished, had the change from B to A closed it.
  world.Seconds(2);
  EXPECT_EQ(Find("Campaign").Position().x, 0);
  EXPECT_EQ(Find("Card").LocalScale().x, 1) << "leaving the first doesn't close it";
  // At the end date itself the campaign is over already: the buoys go, the timer stops, and the
  // card closes without a tap elsewhere.
  engine::FrameClock::SetUtc(end);
  world.Seconds(0.3);
  EXPECT_FALSE(IsSeen("A") || handler.IsTimerActive());
  EXPECT_FALSE(IsSeen("Card")) << "though it was tapped twice";
}

TEST_F(PlacesTest, ASeaKeepsItsParticlesInASquareOfWaves) {
  Open(R"({"name": "Sea", "position": [100, 0, 0], "components": [{"type": "ParticleSystem"},
    {"type": "ParticleSea", "particleSystem": ".", "seaResolution": 3, "heightScale": 4}]})");
  // A reference, so the later checks see the particles as they are then. The height before is
  // copied.
  const auto& particles = Find<engine::ParticleSystem>("Sea").particles;
  const float before = particles.at(5).position.y;
  world.Seconds(6);
  ASSERT_EQ(particles.size(), 9u);
  // Three rows of three, half a unit apart: particle 5 is at row 1 and column 2, so x is 100 + 0.5
  // and z is 1.
  EXPECT_EQ(particles[5].position.x, 100.5);
  EXPECT_EQ(particles[5].position.z, 1);
  EXPECT_NE(particles[5].position.y, before);
  EXPECT_FALSE(world.Add<ZevParticleSea>().IsEnabled()) << "without particles";
}

}  // namespace
}  // namespace zevrin::map::places

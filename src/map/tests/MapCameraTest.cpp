#include "engine/ui/EventSystem.h"
#include "map/CameraLerpBehaviour.h"
#include "map/ZevMapCamera.h"
#include "map/tests/CityTest.h"

namespace zevrin::map {
namespace {

using engine::Key, engine::MouseButton;
using engine::Vector2, engine::Vector3;
using testing::ElementsAre;

class Log : public session::Heard {
 public:
  void Drag() { Hear("drag"); }
  void Press() { Hear("press"); }
  void Zoom(int level) { Hear("zoom " + std::to_string(level)); }
};

struct MapCameraTest : CityTest {
  void SetUp() override {
    Open(R"({"name": "Needle", "components": [{"type": "ZevCompass"}]})");
    eye = &Find<engine::Camera>("Eye");
    eye->GetTransform().SetPositionAndRotation({0, 300, -300}, engine::Quaternion::Euler(45, 0, 0));
    camera = &eye->Owner().Add<ZevMapCamera>();
    camera->distanceMin = 500;
    camera->distanceMax = 800;
    camera->SetZoomLevelValue(7);
    log = &world.Add<Log>();
    camera->OnMapDragStarted.Add(log, &Log::Drag);
    camera->OnMapClicked.Add(log, &Log::Press);
    camera->OnMapZoomChanged.Add(log, &Log::Zoom);
    world.Seconds(2);
  }
  void DragTo(Vector2 place) {
    devices.mouse.MoveTo(place);
    world.Frames();
  }
  float Heading() const { return eye->GetTransform().Angles().y; }

  engine::Camera* eye = nullptr;
  ZevMapCamera* camera = nullptr;
  Log* log = nullptr;
};

TEST_F(MapCameraTest, TheGroundStaysUnderThePointerAndDriftsOnAfterwards) {
  const Vector2 start = OnScreen(40, 60);
  devices.mouse.Press(MouseButton::Left);
  DragTo(start);
  DragTo(start + Vector2{50, 20});
  EXPECT_LT(Distance(OnScreen(40, 60), start + Vector2{50, 20}), 1);
  EXPECT_THAT(log->lines, ElementsAre("press"));
  DragTo(start + Vector2{80, 20});
  EXPECT_THAT(log->lines, ElementsAre("press", "drag"));
  devices.mouse.Release(MouseButton::Left);
  EXPECT_TRUE(world.Until([this] { return !camera->IsDragMoving(); }));
  EXPECT_GT(OnScreen(40, 60).x, start.x + 100);
}

TEST_F(MapCameraTest, TheWheelZoomsTwoLevelsAndAKeyOne) {
  devices.mouse.Turn({0, 1});
  world.Seconds(2);
  EXPECT_NEAR(eye->orthographicSize, 50, 0.1);
  EXPECT_NEAR(Length(eye->GetTransform().Position()), 550, 0.5);
  devices.keyboard.Press(Key::NumpadMinus);
  world.Frames(2);
  devices.mouse.Turn({0, -1});
  world.Frames();
  camera->AddZoomLevel(1);
  EXPECT_THAT(log->lines, ElementsAre("zoom 0", "zoom 1", "zoom 2"));

  eye->orthographic = false;
  devices.keyboard.Press(Key::NumpadPlus);
  world.Seconds(2);
  EXPECT_EQ(camera->GetZoomLevel(), 2);
  EXPECT_NEAR(Length(eye->GetTransform().Position()), 500, 0.5);
}

TEST_F(MapCameraTest, TwoFingersTurnTheMapUntilTheyHaveZoomed) {
  const auto second = [this](float x, float y) {
    devices.touchscreen.Move(2, {x, y});
    world.Seconds(1);
  };
  devices.touchscreen.Begin(1, {300, 300});
  devices.touchscreen.Begin(2, {400, 300});
  world.Frames();
  second(300, 450);
  EXPECT_NEAR(Heading(), 90, 0.1);
  EXPECT_NEAR(Find("Needle").Angles().z, 90, 0.1);
  EXPECT_EQ(camera->GetZoomLevel(), 2);
  second(300, 520);
  EXPECT_EQ(camera->GetZoomLevel(), 0);
  second(520, 300);
  EXPECT_NEAR(Heading(), 90, 0.1);
  EXPECT_NEAR(eye->GetTransform().Angles().x, 45, 0.01);
}

TEST_F(MapCameraTest, GlidesToPlacesAndPlots) {
  camera->DeactivateMapInput();
  camera->MoveTo("100,-200,0");
  camera->MoveTo("here,there");
  camera->MoveToParcelID("three");
  camera->MoveToParcelID("9");
  world.Seconds(1);
  EXPECT_LT(Distance(camera->Pivot(), {100, 0, -200}), 10);
  EXPECT_THAT(Warnings(),
              testing::IsSupersetOf({"Couldn't parse parcelID", "Parcel with id 9 was not found"}));
  camera->MoveToParcelID("3");
  world.Seconds(1.1);
  EXPECT_LT(Distance(camera->Pivot(), {50, 0, 10}), 10);
  EXPECT_EQ(camera->GetZoomLevel(), 1);
}

TEST_F(MapCameraTest, APanelStopsItUnlessTheMapIsBeingDragged) {
  auto& blocker = world.Add<MapInputBlocker>();
  devices.mouse.Press(MouseButton::Left);
  DragTo({100, 100});
  DragTo({200, 100});
  blocker.OnPointerEnter({});
  EXPECT_TRUE(camera->IsEnabled());
  devices.mouse.Release(MouseButton::Left);
  world.Frames();
  blocker.OnPointerMove({});
  EXPECT_FALSE(camera->IsEnabled());
  blocker.SetEnabled(false);
  EXPECT_TRUE(camera->IsEnabled());
}

TEST_F(MapCameraTest, StandsStillWhileAPanelIsUsedButIsDraggedByASignOnTheMap) {
  engine::Building building;
  engine::BuildObjects(engine::ParseJson(R"({"objects": [
    {"name": "Screen", "components": [{"type": "Canvas"}], "children": [{"name": "Panel",
      "components": [{"type": "RectTransform", "anchoredPosition": [-350, 0],
                      "sizeDelta": [300, 300]}, {"type": "Image"}]}]},
    {"name": "Sign", "components": [{"type": "RectTransform", "sizeDelta": [300, 300]},
      {"type": "Canvas", "renderMode": "World"}, {"type": "Image"}]}]})"),
                       "map");
  building.Finish();
  world.Frames();
  const auto wayOfADrag = [this](Vector2 start) {
    const Vector3 before = camera->Pivot();
    devices.touchscreen.Begin(1, start);
    world.Frames();
    EXPECT_TRUE(engine::EventSystem::IsPointerOver(devices.touchscreen.Touches()[0].id));
    for (const float way : {70, 140, 210}) {  // at last beyond it
      devices.touchscreen.Move(1, start + Vector2{0, way});
      world.Frames();
    }
    devices.touchscreen.End(1, start + Vector2{0, 210});
    world.Frames();
    return Distance(camera->Pivot(), before);
  };
  EXPECT_EQ(wayOfADrag({150, 300}), 0);
  devices.mouse.MoveTo({150, 300});
  devices.mouse.Turn({0, 1});
  world.Frames(2);
  EXPECT_EQ(camera->GetZoomLevel(), 2);
  EXPECT_GT(wayOfADrag({500, 360}), 100);
}

TEST_F(MapCameraTest, BlendsIntoAnotherViewAndBack) {
  camera->SetEnabled(false);
  const Vector3 start = eye->GetTransform().Position();
  auto& other = world.Add<engine::Camera>();
  auto& blend = world.Add<CameraLerpBehaviour>();
  blend.mainCamera = eye;
  blend.lerpSpeed = 1;
  engine::Types::Call(blend, "ToggleCameraMatrixLerp", {&other});
  world.Frames(8);
  EXPECT_NEAR(eye->GetTransform().Position().y, start.y * (1 - blend.mixFactor), 0.1);
  EXPECT_NEAR(eye->Projection()(3, 2), -blend.mixFactor, 0.001);
  world.Seconds(1);
  EXPECT_FALSE(eye->orthographic);
  engine::Types::Call(blend, "ToggleCameraMatrixLerp", {2.0f});
  world.Seconds(1);
  EXPECT_TRUE(eye->orthographic);
  EXPECT_EQ(eye->GetTransform().Position(), start);
}

}  // namespace
}  // namespace zevrin::map

/*
 * Builds the small city that the map's tests share and gives them hands to use it with. The
 * constructor sets the screen, the component types and the backend's answers, all of which must be
 * there before `Open` loads the scene. After that a test finds objects by name and aims at places
 * of the world, which are turned into pixels by the main camera.
 */
#pragma once
#include "engine/input/TestDevices.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/Camera.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/ViewTypes.h"
#include "map/MapTypes.h"
#include "session/tests/SessionTest.h"

namespace zevrin::map {

/// A small map seen from straight above, a pixel for each unit, and devices to use it with. The
/// plots 1, 2 and 3 lie in a row from (10, 10) eastwards, 4 south of 1; all but 3 are free.
struct CityTest : session::SessionTest {
  // The backend's coordinates are doubled on the map: a plot at 5, 5 has its middle at 10, 10 and
  // is 20 wide. The land's top lies at height 0 and reaches 1000 to each side.
  static constexpr char kCity[] = R"(
    {"name": "Pointer", "components": [{"type": "EventSystem"}]},
    {"name": "Map", "scale": [20, 20, 20], "components": [{"type": "ZevMapManager"}]},
    {"name": "District", "scale": [20, 20, 20],
     "components": [{"type": "DistrictBehaviour", "regionN": 1}],
     "children": [{"name": "Land", "components": [
       {"type": "BoxCollider", "size": [100, 1, 100], "center": [0, -0.5, 0]},
       {"type": "DistrictSubregionBehaviour"}]}]},
    {"name": "Eye", "tag": "MainCamera", "position": [10, 300, 10], "rotation": [89, 0, 0],
     "components": [{"type": "Camera", "orthographic": true, "orthographicSize": 300}]})";

  CityTest() {
    // 600 pixels high for a view of twice 300 units, which makes a pixel a unit.
    engine::Screen::Set(1000, 600);
    engine::RegisterPhysicsTypes();
    engine::RegisterUiTypes();
    engine::RegisterViewTypes();
    RegisterMapTypes();
    web.Answer("/api/v1/maps/statuses/parcels", R"({"data": [{"id": 1, "status": "free"}]})");
    web.Answer("/api/v1/maps/tags", R"({"data": []})");
    web.Answer("/api/v1/maps/magic-points", R"({"data": []})");
    web.Answer("/api/v1/maps/districts/*/parcels", R"({"data": [
      {"id": 1, "x": 5, "y": 5, "status_id": 1}, {"id": 2, "x": 15, "y": 5, "status_id": 1},
      {"id": 3, "x": 25, "y": 5, "status_id": 3}, {"id": 4, "x": 5, "y": -5, "status_id": 1}]})");
  }

  /// With more objects, as a scene file lists them.
  void Open(const std::string& objects) {
    // The comma joins the objects to those of the city, so `objects` must not be empty.
    const auto json = engine::ParseJson(R"({"objects": [)" + (kCity + (',' + objects)) + "]}");
    engine::Scenes::Load("Map", [json] { BuildObjects(json, "map"); });
    world.Frames(10);
    // A warning that names a place in the object list means that the scene text is wrong, and
    // fails the test.
    EXPECT_THAT(Warnings(), testing::Each(testing::Not(testing::HasSubstr("objects["))));
  }
  std::vector<std::string> Warnings() const { return world.lines.Texts(engine::LogLevel::Warning); }

  // Inactive objects count as not seen.
  static bool IsSeen(const std::string& name) { return engine::Scenes::FindObject(name); }
  template <class T = engine::Transform>
  static T& Find(const std::string& name) {
    // The object has to be active and have a `T`. Without a type given, it is its transform.
    const engine::Ref<engine::SceneObject> object = engine::Scenes::FindObject(name);
    return *engine::Ref<T>(object->Get<T>());
  }

  static engine::Vector2 OnScreen(float x, float z) {
    return static_cast<engine::Vector2>(engine::Camera::Main()->WorldToScreen({x, 0, z}));
  }
  void Click(float x, float z) {
    devices.mouse.MoveTo(OnScreen(x, z));
    devices.mouse.Press(engine::MouseButton::Left);
    // Press and release need a frame between them to be noticed as two events.
    world.Frames();
    devices.mouse.Release(engine::MouseButton::Left);
    world.Seconds(0.2);
  }

  engine::TestDevices devices;
};

}  // namespace zevrin::map

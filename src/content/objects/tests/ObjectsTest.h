#pragma once
#include <gmock/gmock.h>

#include "content/objects/ObjectsTypes.h"
#include "engine/content/Content.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "engine/testing/TestWorld.h"
#include "engine/view/ViewTypes.h"
#include "engine/web/FakeWeb.h"
#include "local/content/ServedSpaces.h"

namespace zevrin::content::objects {

constexpr char kLamp[] = "spaces/Shop/templates/Lamp";
constexpr char kGuest[] = "spaces/Shop/templates/Guest";

/// A world that knows the catalog of the space "Shop" and has fetched nothing of it.
struct ObjectsTest : testing::Test {
  ObjectsTest() {
    engine::RegisterSceneTypes();
    engine::RegisterViewTypes();
    RegisterObjectsTypes();
    web.Answer("http://content.test/1/**", local::ServedSpaces(TEST_ASSETS));
    engine::Content::LoadCatalog("http://content.test/1/spaces/Shop/catalog.json").Await();
  }

  /// An object as a scene file has it.
  static engine::SceneObject& Build(const std::string& object) {
    engine::Building building;
    const auto roots =
        engine::BuildObjects(engine::ParseJson(R"({"objects": [)" + object + "]}"), "");
    building.Finish();
    return *roots.front();
  }
  static long AtTheTop(const std::string& name) {
    return std::ranges::count(engine::Scenes::Active().Roots(), name, &engine::SceneObject::name);
  }
  /// The warnings and errors since the last call.
  std::vector<std::string> Complaints() {
    const auto all = world.lines.Texts(engine::LogLevel::Warning);
    return {all.begin() + std::exchange(complaints, all.size()), all.end()};
  }

  engine::TestWorld world;
  engine::FakeWeb web;
  std::size_t complaints = 0;
};

}  // namespace zevrin::content::objects

/*
 * Gives the media tests a world to run in, with canned web answers in place of a network. The
 * constructor registers the component types and the answers before a test body runs. Tests then
 * add components directly or build objects from JSON, and look them up by name.
 */
#pragma once
#include <gmock/gmock.h>
#include <thread>

#include "engine/media/MediaTypes.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/Renderer.h"
#include "engine/view/ViewTypes.h"
#include "engine/web/FakeWeb.h"
#include "world/media/MediaTypes.h"

namespace zevrin::world::media {

// A component, so that it can be a listener of engine events; tests hook Add to an event and read
// times.
struct Count : engine::Component {
  int times = 0;
  void Add() { ++times; }
};

struct MediaTest : testing::Test {
  MediaTest() {
    engine::Assets::AddFolder(ASSETS);
    engine::RegisterSceneTypes();
    engine::RegisterMediaTypes();
    engine::RegisterUiTypes();
    engine::RegisterViewTypes();
    RegisterMediaTypes();
    web.Answer("https://media.test/bell", engine::Assets::ReadFile(ASSETS "/sounds/bell.ogg"));
    web.Answer("https://media.test/wide",
               engine::WritePng({16, 9, std::vector<engine::Color32>(16 * 9)}));
  }

  // Takes the objects as JSON separated by commas, without the brackets around them, which are
  // added here.
  void Build(const std::string& objects) {
    engine::Building building;
    engine::BuildObjects(engine::ParseJson("{\"objects\": [" + objects + "]}"), "Test");
    building.Finish();
  }
  template <class T>
  static T& Find(const std::string& name) {
    const engine::Ref<engine::SceneObject> object = engine::Scenes::FindObject(name);
    return *engine::Ref<T>(object->Get<T>());
  }
  static bool IsSeen(const std::string& name) { return engine::Scenes::FindObject(name); }
  static engine::Texture* PictureOn(const std::string& name) {
    return Find<engine::Renderer>(name).OwnMaterial().FindTexture("_MainTex");
  }
  /// For what is read on another thread, however busy the machine is.
  void Await(const std::function<bool()>& condition) {
    // Each round runs a frame and then yields, so the other thread gets time to finish. There is
    // no limit: a condition that stays false keeps the test here.
    for (; !condition(); std::this_thread::yield()) world.Frames();
  }

  engine::FakeWeb web;  // outlives the players, which call off their downloads
  engine::TestWorld world;
  // Has to be declared after world, since members are initialised in the order of declaration and
  // this one is made in it.
  Count& count = world.Add<Count>();
};

}  // namespace zevrin::world::media

/*
 * Gives the headset tests a fixture that registers the types and adds both asset folders before a
 * test begins.
 */
#pragma once
#include "engine/xr/tests/XRTest.h"
#include "player/tests/Heard.h"
#include "player/xr/HeadsetTypes.h"

namespace zevrin::player::xr {

using namespace engine;  // a test's own header
using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::IsEmpty;

struct HeadsetTest : XRTest {
  HeadsetTest() {
    RegisterHeadsetTypes();
    Assets::AddFolder(ASSETS);
    Assets::AddFolder(TEST_ASSETS);
  }

  /// A component whose callbacks begin when its fields are set.
  template <class T, class Fill>
  T& AddTo(SceneObject& object, Fill fill) {
    // On an active object the callbacks could run before fill has. The object ends up active even
    // if it was not so before.
    object.SetActive(false);
    T& component = object.Add<T>();
    fill(component);
    object.SetActive(true);
    return component;
  }

  Transform& Point(const Vector3& position) {
    Transform& point = SceneObject::Make("Point").GetTransform();
    point.SetPosition(position);
    return point;
  }
};

}  // namespace zevrin::player::xr

/*
 * Common ground for the tests of the effects: before each one it registers the types of the
 * engine's parts and of the effects, adds the asset folders and sets a small screen.
 */
#pragma once
#include <gmock/gmock.h>

#include "engine/animation/AnimationTypes.h"
#include "engine/media/MediaTypes.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Asset.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Camera.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/View.h"
#include "engine/view/ViewTypes.h"
#include "world/effects/EffectsTypes.h"

namespace zevrin::world::effects {

using namespace engine;

// Measures the whole distance, not each axis: 0.015 off on two axes makes about 0.021 and fails.
// The casts let tests write whole numbers.
MATCHER_P3(IsAt, x, y, z, "") {
  *result_listener << ToText(arg);
  return Distance(arg, Vector3{float(x), float(y), float(z)}) < 0.02f;
}

struct EffectsTest : ::testing::Test {
  EffectsTest() {
    RegisterAnimationTypes();
    RegisterMediaTypes();
    RegisterUiTypes();
    RegisterViewTypes();
    RegisterEffectsTypes();
    Assets::AddFolder(ASSETS);
    Assets::AddFolder(TEST_ASSETS);
    Screen::Set(320, 180);
  }

  Transform& Place(const Vector3& position, Transform* parent = nullptr) {
    Transform& transform = SceneObject::Make("Place", parent).GetTransform();
    transform.SetLocalPosition(position);
    return transform;
  }

  // As a member it exists before the constructor's body runs.
  TestWorld world;
};

}  // namespace zevrin::world::effects

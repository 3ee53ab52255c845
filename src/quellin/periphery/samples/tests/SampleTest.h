/*
 * Registers the component types that the sample templates need before a test copies one, and finds
 * the templates in the test assets. A derived fixture can rely on this in its own constructor,
 * because the base is constructed first.
 */
#pragma once
#include <gmock/gmock.h>

#include "engine/animation/AnimationTypes.h"
#include "engine/input/InputTypes.h"
#include "engine/input/TestDevices.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/ViewTypes.h"
#include "quellin/periphery/samples/SampleTypes.h"

namespace quellin::periphery::samples {

/// All that the templates of the samples are made of.
struct SampleTest : ::testing::Test {
  SampleTest() {
    engine::Assets::AddFolder(TEST_ASSETS);
    engine::RegisterInputTypes();
    engine::RegisterAnimationTypes();
    engine::RegisterPhysicsTypes();
    engine::RegisterUiTypes();
    engine::RegisterViewTypes();
    RegisterSampleTypes();
  }

  // Make("Dialog") copies "templates/Dialog" to the given place, unrotated.
  static engine::SceneObject& Make(const std::string& name, const engine::Vector3& place = {}) {
    return engine::Copy(*engine::Template("templates/" + name), place,
                        engine::Quaternion::identity);
  }
};

}  // namespace quellin::periphery::samples

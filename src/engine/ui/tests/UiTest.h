#pragma once
#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "engine/ui/UiTypes.h"

namespace engine {

/// A world that knows the types of this room.
struct UiTest : ::testing::Test {
  UiTest() { RegisterUiTypes(); }
  TestWorld world;
};

}  // namespace engine

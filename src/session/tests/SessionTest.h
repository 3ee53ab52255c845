#pragma once
#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "engine/web/FakeWeb.h"
#include "session/SessionTypes.h"

namespace zevrin::session {

/// A world without a network, whose backend is a table: web.Answer("GET /api/v1/profile", "{...}").
struct SessionTest : testing::Test {
  SessionTest() { RegisterSessionTypes(); }

  engine::TestWorld world;
  engine::FakeWeb web;
};

}  // namespace zevrin::session

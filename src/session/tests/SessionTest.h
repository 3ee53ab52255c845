#pragma once
#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "engine/web/FakeWeb.h"
#include "session/SessionTypes.h"

namespace zevrin::session {

/// A world without a network, whose backend is a table: web.Answer("GET /api/v1/profile", "{...}").
struct SessionTest : testing::Test {
  SessionTest() { RegisterSessionTypes(); }

  /// How often something was asked for whose address ends so.
  int Asked(const std::string& ending) const {
    return static_cast<int>(std::ranges::count_if(
        web.Requests(), [&](const auto& request) { return request.address.ends_with(ending); }));
  }

  engine::TestWorld world;
  engine::FakeWeb web;
};

/// Writes down what events say.
class Heard : public engine::Component {
 public:
  std::vector<std::string> lines;
  void Hear(std::string line) { lines.push_back(std::move(line)); }
  void HearFlag(bool flag) { Hear(engine::ToText(flag)); }
};

}  // namespace zevrin::session

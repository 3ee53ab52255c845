#pragma once
#include <gmock/gmock.h>

#include "assistant/AssistantTypes.h"
#include "assistant/ZevAIBehaviour.h"
#include "assistant/tests/ScriptedService.h"
#include "engine/media/MediaTypes.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/Format.h"

namespace zevrin::assistant {

enum class Brush { Broad, Fine };
BOOST_DESCRIBE_ENUM(Brush, Broad, Fine)

/// What the assistant may use.
class Painter : public engine::Component {
 public:
  std::string Paint(int coats, float size, bool glossy, const std::string& colour, Brush brush,
                    std::int64_t layer) {
    return engine::Format("{0} of {1}, {2}, {3}, {4}, {5}", coats, size, glossy, colour, brush,
                          layer);
  }
  void Rest() { hasRested = true; }
  void Fail() { throw std::runtime_error("The paint is dry"); }

  bool hasRested = false;
};

/// A session, a component with tools for it, and the time that the network takes.
struct AssistantTest : testing::Test {
  AssistantTest() {
    engine::RegisterMediaTypes();
    RegisterAssistantTypes();
    engine::Types::Add<Painter>()
        .Method<&Painter::Paint>("Paint", {"coats", "size", "glossy", "colour", "brush", "layer"},
                                 {std::int64_t{7}})
        .Method<&Painter::Rest>("Rest")
        .Method<&Painter::Fail>("Fail");
  }

  /// Lives frames until something has come over the network.
  template <class Condition>
  bool Until(Condition condition, int mostFrames = 10'000) {
    return UntilNetwork(world, condition, mostFrames);
  }

  engine::TestWorld world;
  Painter& painter = world.Add<Painter>("Painter");
  ZevAIBehaviour& session = world.Add<ZevAIBehaviour>("Assistant");
};

}  // namespace zevrin::assistant

/*
 * Gives the media tests a world, a fake web and a listener whose methods can be added to events. A
 * test has Serve answer an address, starts a download, and runs Await until Heard has noted the
 * outcome.
 */
#pragma once
#include <gmock/gmock.h>

#include "engine/media/Texture.h"
#include "engine/testing/TestWorld.h"
#include "engine/web/FakeWeb.h"

namespace zevrin::ui::media {

/// Notes what events say.
struct Heard : engine::Component {
  std::vector<engine::Ref<engine::Texture>> textures;
  std::vector<std::string> texts;
  int count = 0;

  void Picture(engine::Ref<engine::Texture> texture) { textures.push_back(texture); }
  void Text(std::string text) { texts.push_back(text); }
  void Count() { ++count; }
};

class MediaTest : public testing::Test {
 protected:
  /// For what is read on another thread, however busy the machine is.
  template <class Condition>
  void Await(Condition condition) {
    // There is no limit on time, so a condition that never comes true hangs the test.
    while (!condition()) {
      world.Frames();
      std::this_thread::yield();
    }
  }

  bool WasLogged(const std::string& text) const {
    return testing::Value(world.lines.Texts(), testing::Contains(testing::HasSubstr(text)));
  }

  /// Returns its address.
  std::string Serve(int width, int height) {
    // The size makes the address, so two pictures of one size share it.
    const auto url =
        "https://pictures.test/" + std::to_string(width) + "x" + std::to_string(height);
    const std::vector pixels(std::size_t(width) * height, engine::Color32{200, 100, 50, 255});
    web.Answer(url, engine::WritePng({width, height, pixels}));
    return url;
  }

  // Declared first because heard and members of derived fixtures are added to it.
  engine::TestWorld world;
  engine::FakeWeb web;
  Heard& heard = world.Add<Heard>();
};

}  // namespace zevrin::ui::media

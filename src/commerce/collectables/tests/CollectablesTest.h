/*
 * Gives the tests of this folder the component types that their JSON scenes name, and short ways
 * to set answers, press buttons and look at labels. The types are registered in the constructor,
 * so a derived test can build its scene in its own.
 */
#pragma once
#include <thread>

#include "commerce/collectables/CollectablesTypes.h"
#include "commerce/tests/CommerceTest.h"
#include "engine/media/MediaTypes.h"
#include "engine/media/Picture.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/text/Format.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/view/ViewTypes.h"
#include "ui/media/MediaTypes.h"
#include "ui/widgets/WidgetTypes.h"

namespace zevrin::commerce::collectables {

struct CollectablesTest : CommerceTest {
  CollectablesTest() {
    engine::RegisterMediaTypes();
    engine::RegisterPhysicsTypes();
    engine::RegisterViewTypes();
    ui::media::RegisterMediaTypes();
    ui::widgets::RegisterWidgetTypes();
    RegisterCollectablesTypes();
  }

  // The data is put in as it is and must already be JSON: "[]" makes the answer {"data": []}.
  void Data(const std::string& pattern, const std::string& data) {
    web.Answer(pattern, R"({"data": )" + data + '}');
  }
  // A PNG needs a colour for each pixel, so 4 by 2 takes eight; all have the default colour.
  void Picture(const std::string& pattern, int width, int height) {
    web.Answer(pattern,
               engine::WritePng({width, height, std::vector<engine::Color32>(width * height)}));
  }

  // An object that is there but inactive does not count as seen.
  static bool IsSeen(const std::string& name) { return engine::Scenes::FindObject(name); }
  static std::string& Text(const std::string& name) { return Find<engine::Label>(name).text; }
  // Presses the button directly, without a pointer, so nothing lying over it gets in the way.
  static void Click(const std::string& name) { Find<engine::Button>(name).OnSubmit(); }

  /// Pictures are read in the background, which takes real time.
  bool Until(const std::function<bool()>& condition) {
    // Gives up after 20,000 rounds of at least a millisecond each, so a condition that never comes
    // true costs 20 seconds or more. One that already holds costs no wait.
    for (int i = 0; i < 20'000 && !condition(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      world.Frames();
    }
    return condition();
  }
};

}  // namespace zevrin::commerce::collectables

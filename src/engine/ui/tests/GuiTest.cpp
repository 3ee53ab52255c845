/*
 * Checks the interface that is described anew by code in each frame. A listener of Gui::OnDraw()
 * runs the function a test has put into the panel, and the test then reads the labels this has
 * left on the canvases. Places given to Gui count downwards from the top of the screen, those of
 * the mouse upwards from the bottom.
 */
#include "engine/ui/Gui.h"

#include "engine/ui/Label.h"
#include "engine/ui/tests/UiTest.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

struct Panel : Component {
  // Must be set before the first frame, as calling an empty std::function throws.
  std::function<void()> draw;
  void Draw() { draw(); }
};

struct GuiTest : UiTest {
  GuiTest() { Gui::OnDraw().Add(&panel, &Panel::Draw); }

  /// The texts that are seen, in the order of drawing.
  std::vector<std::string> Texts() const {
    std::vector<std::string> texts;
    for (const Canvas* each : Canvas::All()) {
      for (const auto& shown : each->Graphics()) {
        const auto* label = dynamic_cast<Label*>(shown.graphic);
        if (label && !label->text.empty()) texts.push_back(label->text);
      }
    }
    return texts;
  }

  Panel& panel = world.Add<Panel>();
};

TEST_F(GuiTest, AWindowHoldsWhatIsDescribedAnewInEachFrame) {
  Rect window{100, 50, 100, 20};
  int users = 1, clicks = 0;
  panel.draw = [&] {
    // The window returns its rectangle, which has to be handed in again in the next frame; that is
    // how growing and moving last.
    window = Gui::Window(1, window, "Rooms", [&] {
      Gui::Row([&] {
        Gui::Space(10);
        Gui::Text(std::to_string(users) + " users");
      });
      if (Gui::Button("Leave")) ++clicks;
    });
  };
  world.Frames();
  EXPECT_THAT(Texts(), ElementsAre("Rooms", "1 users", "Leave"));
  EXPECT_GT(window.height, 50) << "it has grown with its content";
  EXPECT_EQ(window.width, 100);
  users = 2;
  // Turns the window's lower edge into a mouse position 10 pixels above it. An edge at 120 would
  // give 500 - 120 + 10 = 390.
  const Vector2 button{150, 500 - window.Max().y + 10};
  Click(button);
  EXPECT_EQ(clicks, 1);
  EXPECT_TRUE(EventSystem::IsPointerOver());
  EXPECT_THAT(Texts(), ElementsAre("Rooms", "2 users", "Leave"));

  Press({150, 10});
  DragTo(button);
  Release();
  EXPECT_EQ(clicks, 1) << "the press was elsewhere";
  panel.draw = [] {};
  world.Frames();
  EXPECT_THAT(Texts(), IsEmpty());
}

TEST_F(GuiTest, AWindowIsMovedByItsHandle) {
  Rect window{100, 50, 200, 100};
  panel.draw = [&] {
    window = Gui::Window(1, window, "", [] { Gui::DragWindow({0, 0, 200, 30}); });
  };
  world.Frames();
  // The window's top is at mouse height 450 and its handle reaches down to 420. Moving by (10,
  // -20) shifts the window 10 right and 20 down.
  Press({150, 440});
  DragTo({160, 420});
  EXPECT_EQ(window, (Rect{110, 70, 200, 100}));
  Release();
  // This is 80 below the window's new top, past the 30 of the handle.
  Press({150, 350});
  DragTo({160, 340});
  EXPECT_EQ(window, (Rect{110, 70, 200, 100}));
}

TEST_F(GuiTest, AScrollViewShowsTheLinesThatFit) {
  float scrolled = 0;
  panel.draw = [&] {
    Gui::Area({0, 0, 100, 100}, [&] {
      scrolled = Gui::ScrollView(scrolled, {100, 45}, [] {
        for (int i = 0; i < 5; ++i) Gui::Text(std::to_string(i));
      });
    });
  };
  devices.mouse.MoveTo({50, 480});
  world.Frames();
  EXPECT_THAT(Texts(), ElementsAre("0", "1"));
  // Far more than there is to scroll, so it stops at the last two lines.
  devices.mouse.Turn({0, -10});
  world.Frames(2);
  EXPECT_THAT(Texts(), ElementsAre("3", "4"));
}

}  // namespace
}  // namespace engine

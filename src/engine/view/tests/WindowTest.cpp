/*
 * Opens a real window on SDL's offscreen driver and reads back what it shows. Frames are run with
 * world.Frames(), since it is these that draw to the window.
 */
#include "engine/view/Window.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>

#include "engine/view/tests/ViewTest.h"

namespace engine {
namespace {

// With SDL's own stand-in for a display that can draw.
TEST_F(ViewTest, AWindowFollowsTheScreenAndShowsEachFrame) {
  // Set before the window opens, as SDL picks its driver when video starts.
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  setenv("DISPLAY", "stand-in", 1);
  setenv("DBUS_SESSION_BUS_ADDRESS", "none", 1);
  Window::Open("Test");
  ASSERT_TRUE(Window::IsOpen());
  Put("meshes/Box", {}, Color::red);
  world.Frames(2);
  Color32 shown;
  // Framebuffer 0 is the window's own.
  glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
  glReadPixels(100, 50, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &shown);
  EXPECT_THAT(shown, IsColor(Color::red));
  EXPECT_TRUE(world.lines.Texts().empty());

  SDL_HideWindow(SDL_GetWindowFromID(1));
  // Nearer than the red box, so it would cover it if the hidden window were still drawn to.
  Put("meshes/Box", {0, 0, -1}, Color::green);
  world.Frames(2);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
  glReadPixels(100, 50, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &shown);
  EXPECT_THAT(shown, IsColor(Color::red)) << "nobody sees it";
  SDL_ShowWindow(SDL_GetWindowFromID(1));

  Screen::Set(300, 200);
  int width, height;
  SDL_GetWindowSize(SDL_GetWindowFromID(1), &width, &height);
  EXPECT_EQ(width, 300);
  EXPECT_EQ(height, 200);
}

}  // namespace
}  // namespace engine

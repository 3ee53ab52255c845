#pragma once
#include <boost/describe/class.hpp>
#include <functional>
#include <string>

#include "engine/media/Texture.h"
#include "engine/scene/Event.h"
#include "engine/ui/TextLayout.h"

namespace engine {

struct GuiStyle {
  float fontSize = 13;
  bool bold = false;
  Color color = Color::white;
  Alignment alignment = Alignment::UpperLeft;
};
BOOST_DESCRIBE_STRUCT(GuiStyle, (), (fontSize, bold, color, alignment))

/// Panels for developers, over everything else. Whoever has one describes it anew in each frame, in
/// a listener of OnDraw:
///   window = Gui::Window(1, window, "Rooms", [&] {
///     Gui::Text(ToText(count) + " rooms");
///     if (Gui::Button("Leave")) Leave();
///   });
/// Places are pixels from the upper left corner of the screen, or of the window or area around; y
/// grows downwards. What comes later lies over what came before.
class Gui {
 public:
  static Event<>& OnDraw();

  /// Texts and pictures that follow are tinted with this.
  static void SetColor(const Color& color);

  // In a given place.
  static void Box(const Rect& place, const std::string& text = "");
  static void Text(const Rect& place, const std::string& text, const GuiStyle& style = {});
  static bool Button(const Rect& place, const std::string& text);  // it was clicked
  static void Picture(const Rect& place, Texture& texture, bool mirrored = false);
  static Vector2 TextSize(const std::string& text, const GuiStyle& style = {});

  // One below the other; in a row, side by side.
  static void Text(const std::string& text, const GuiStyle& style = {});
  static bool Button(const std::string& text,
                     const GuiStyle& style = {.alignment = Alignment::MiddleCenter});
  static void Space(float pixels);
  static void Row(const std::function<void()>& content);

  /// Grows with its content. Returns where it is now; hand that over in the next frame.
  static Rect Window(int id, const Rect& place, const std::string& title,
                     const std::function<void()>& content);
  /// Within a window: the part of it by which it can be moved.
  static void DragWindow(const Rect& handle);
  static void Area(const Rect& place, const std::function<void()>& content);
  /// Returns how far it is scrolled; hand that over in the next frame. What doesn't fit in whole is
  /// not seen.
  static float ScrollView(float scrolled, Vector2 size, const std::function<void()>& content);

  /// Asks everybody to draw. The frame calls this.
  static void DrawAll();
};

}  // namespace engine

/*
 * Lays out a label's text when somebody asks and keeps the result until text, style or room
 * differ. Sizes and links are read from these layouts.
 */
#include "engine/ui/Label.h"

#include "engine/ui/ScreenPoint.h"

namespace engine {

// The reference holds until a call with the same store finds a difference. The unbroken layout has
// its own store, so that asking for the width doesn't drive out the other.
const TextLayout& Label::LaidOut(std::optional<Known>& known, bool wrapped,
                                 const Rect& room) const {
  const Font* chosen = font.Get();
  const TextStyle style{
      chosen ? chosen : &Font::Default(), fontSize, bold, alignment, wrapped, hasMarkup};
  if (!known || known->text != text || known->style != style || known->room != room) {
    known = Known{text, style, room, LayOutText(text, style, room)};
  }
  return known->layout;
}

const TextLayout& Label::Layout() const {
  return LaidOut(known_, wraps, GetRect().LocalRect());
}

Color Label::ColorOf(const std::optional<Color>& own) const {
  if (!own) return color;
  // Fades with the label: 0.5 of its own at 0.5 gives 0.25.
  return {own->r, own->g, own->b, own->a * color.a};
}

float Label::PreferredWidth() const {
  return LaidOut(knownInOneLine_, false, {}).size.x;
}

float Label::PreferredHeight() const {
  return Layout().size.y;
}

std::optional<std::string> Label::LinkAt(Vector2 screenPoint, const Camera* camera) const {
  const auto point = ToLocalPoint(GetRect(), screenPoint, camera);
  const std::string* link = point ? Layout().LinkAt(*point) : nullptr;
  return link ? std::optional(*link) : std::nullopt;
}

void WorldLabel::WhenCreated() {
  if (text.empty() || GetRect().Size() != RectTransform::kUsualSize) return;
  // Otherwise the height would be that of lines broken at the old width.
  wraps = false;
  GetRect().SetSize({PreferredWidth(), PreferredHeight()});
}

}  // namespace engine

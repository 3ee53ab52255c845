#include "engine/ui/Label.h"

#include "engine/ui/ScreenPoint.h"

namespace engine {
namespace {

std::vector<WorldLabel*>& EnabledInWorld() {
  static auto* labels = new std::vector<WorldLabel*>;
  return *labels;
}

}  // namespace

TextStyle Label::Style() const {
  const Font* chosen = font.Get();
  return {chosen ? chosen : &Font::Default(), fontSize, bold, alignment, wraps, hasMarkup};
}

const TextLayout& Label::Layout() const {
  const TextStyle style = Style();
  const Rect& room = GetRect().LocalRect();
  if (!known_ || known_->text != text || known_->style != style || known_->room != room) {
    known_ = Known{text, style, room, LayOutText(text, style, room)};
  }
  return known_->layout;
}

Color Label::ColorOf(const std::optional<Color>& own) const {
  if (!own) return color;
  return {own->r, own->g, own->b, own->a * color.a};
}

float Label::PreferredWidth() const {
  TextStyle style = Style();
  style.wraps = false;
  return LayOutText(text, style, {}).size.x;
}

float Label::PreferredHeight() const {
  return Layout().size.y;
}

std::optional<std::string> Label::LinkAt(Vector2 screenPoint, const Camera* camera) const {
  const auto point = ToLocalPoint(GetRect(), screenPoint, camera);
  const std::string* link = point ? Layout().LinkAt(*point) : nullptr;
  return link ? std::optional(*link) : std::nullopt;
}

const std::vector<WorldLabel*>& WorldLabel::All() {
  return EnabledInWorld();
}
void WorldLabel::WhenEnabled() {
  EnabledInWorld().push_back(this);
}
void WorldLabel::WhenDisabled() {
  std::erase(EnabledInWorld(), this);
}

}  // namespace engine

#pragma once
#include "engine/scene/Listed.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/TextLayout.h"

namespace engine {

class Camera;

/// A text on a canvas.
class Label : public Graphic {
 public:
  std::string text;
  Ref<Font> font;  // none: Font::Default()
  float fontSize = 14;
  bool bold = false;
  Alignment alignment = Alignment::UpperLeft;
  bool wraps = true;      // breaks lines that are wider than its rectangle
  bool hasMarkup = true;  // see TextStyle

  /// Areas behind the text: what is selected in it, and the caret.
  std::vector<TextLayout::Stroke> highlights;

  /// The text in its rectangle, whose space the places are in.
  const TextLayout& Layout() const;
  /// What a glyph or stroke is drawn in.
  Color ColorOf(const std::optional<Color>& own) const;

  /// Without a break that the text doesn't ask for; with those of its present width.
  float PreferredWidth() const;
  float PreferredHeight() const;

  /// The id of the link under a point on the screen; none if there is none. An overlay needs no
  /// camera.
  std::optional<std::string> LinkAt(Vector2 screenPoint, const Camera* camera = nullptr) const;

 private:
  struct Known {
    std::string text;
    TextStyle style;
    Rect room;
    TextLayout layout;
  };
  const TextLayout& LaidOut(std::optional<Known>& known, bool wrapped, const Rect& room) const;

  mutable std::optional<Known> known_, knownInOneLine_;
};
BOOST_DESCRIBE_STRUCT(Label, (Graphic), (text, font, fontSize, bold, alignment, wraps, hasMarkup))

/// A text that stands in the world without a canvas. Its sizes are metres. Unless somebody has said
/// how large its rectangle is, the first text fills it.
class WorldLabel : public Listed<WorldLabel, Label> {
 public:
  bool facesCamera = false;  // each that sees it, however its object is turned

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(WorldLabel, (Label), (facesCamera))

}  // namespace engine

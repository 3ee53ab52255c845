/*
 * Shows a chat line and lets it vanish: Say fills the label and notes the time, from which
 * EachFrame works out the opacity.
 */
#include "avatar/ZevChatBubble.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Texts.h"

namespace zevrin::avatar {

using engine::Clock;

namespace {

/// With a margin.
engine::Rect PlaceOfText(const engine::Label& label) {
  // A font size of 16 gives a margin of 4: the rectangle grows by 4 at the left and right, but
  // only by 2 above and below.
  const float margin = label.fontSize / 4;
  const engine::Rect room = label.GetRect().LocalRect();
  const engine::Vector2 size = label.Layout().size;
  const engine::Vector2 low =
      room.Min() + Scale(room.Size() - size, engine::ShareOf(label.alignment));
  return {low.x - margin, low.y - margin / 2, size.x + 2 * margin, size.y + margin};
}

}  // namespace

void ZevChatBubble::ShowBubble() {
  shownAt_ = Clock::Now();
}

void ZevChatBubble::Say(const std::string& line) {
  // A negative limit counts as 0; the cast alone would make a huge number of it.
  const auto most = static_cast<std::size_t>(std::max(mostCharacters, 0));
  // The ellipsis is added on top: with a limit of 120, a line of 121 units becomes 120 and the
  // ellipsis.
  const bool isLong = engine::LengthInUnits(line) > most;
  auto& label = Owner().Need<engine::Label>();
  label.text = isLong ? engine::PartInUnits(line, 0, most) + "…" : line;
  label.highlights.clear();
  // Measured after the text is set, since the place comes from the label's layout.
  if (ground.a > 0 && !label.text.empty()) label.highlights = {{PlaceOfText(label), ground}};
  ShowBubble();
}

void ZevChatBubble::WhenStarted() {
  text_ = Owner().Get<engine::Label>();
  text_->alpha = 0;
}

void ZevChatBubble::EachFrame() {
  // With a duration of 2, the opacity is 1 for the first second, 0.5 after 1.5 seconds and 0 from
  // 2 on.
  const double left = showDuration - (Clock::Now() - shownAt_);
  text_->alpha = engine::Clamp01(static_cast<float>(left));
}

}  // namespace zevrin::avatar

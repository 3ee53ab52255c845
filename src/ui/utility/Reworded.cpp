/*
 * Rewords the label's text late in each frame.
 */
#include "ui/utility/Reworded.h"

#include "engine/text/Texts.h"
#include "engine/ui/Label.h"

namespace zevrin::ui::utility {

void Reworded::EachFrameLate() {
  auto& text = Owner().Need<engine::Label>().text;
  // Its own result is skipped, or a pair such as "a" to "aa" would lengthen the text each frame.
  if (text == written_) return;
  for (const auto& [from, to] : words) text = engine::Replace(text, from, to);
  written_ = text;
}

}  // namespace zevrin::ui::utility

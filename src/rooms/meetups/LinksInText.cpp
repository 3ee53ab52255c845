/*
 * Finds the meetup links in a label's laid-out text and lays a copy of a button over each. The
 * work is done late in the frame, and only when the text or the label's rectangle differs from
 * what the present buttons were made for; then the old ones are destroyed and all are made anew. A
 * click offers the link to MeetupLinkField first and raises OnChosen after that, so a listener can
 * open the field at once.
 */
#include "rooms/meetups/LinksInText.h"

#include <algorithm>

#include "engine/text/Texts.h"
#include "rooms/MeetupLink.h"
#include "rooms/meetups/MeetupCreation.h"
#include "ui/ClickRelay.h"

namespace zevrin::rooms::meetups {
namespace {

/// What stands around a link isn't one of these.
bool IsInLink(char32_t character) {
  return character < 0x80 && character > ' ' && character != '<' && character != '>' &&
         character != '"';
}

}  // namespace

std::vector<LinksInText::Link> LinksInText::FindLinks(const engine::TextLayout& layout) {
  std::vector<Link> links;
  const auto& glyphs = layout.glyphs;
  for (std::size_t end, first = 0; first < glyphs.size(); first = end + 1) {
    std::string word;
    for (end = first; end < glyphs.size() && IsInLink(glyphs[end].character); ++end) {
      word += static_cast<char>(glyphs[end].character);
    }
    // Each character let in is below 0x80 and adds one char, so word.size() also counts glyphs. If
    // nothing but sentence ends is there, npos + 1 gives 0 and the word becomes empty.
    word.resize(word.find_last_not_of(kSentenceEnds) + 1);
    const bool isLink = word.starts_with("http") && word.find("?room=") != word.npos;
    if (isLink) links.push_back({word, first, first + word.size()});
  }
  return links;
}

void LinksInText::EachFrameLate() {
  const auto& label = Owner().Need<engine::Label>();
  const engine::Rect room = label.GetRect().LocalRect();
  if (text_ == label.text && room_ == room) return;
  text_ = label.text;
  room_ = room;
  for (const auto& old : std::exchange(made_, {})) engine::Destroy(old.Get());
  const engine::TextLayout& layout = label.Layout();
  for (const Link& link : FindLinks(layout)) Cover(layout, link);
}

void LinksInText::Cover(const engine::TextLayout& layout, const Link& link) {
  for (const auto& line : layout.lines) {
    // A link that wraps gets a button on each line: glyphs 10 to 30 with a break at 20 give [10,
    // 20) and [20, 30).
    const std::size_t first = std::max(line.first, link.first), end = std::min(line.end, link.end);
    if (first >= end) continue;
    const auto& from = layout.glyphs[first];
    const auto& to = layout.glyphs[end - 1];
    const float left = std::min(from.pen.x, to.pen.x);
    const float right = std::max(from.pen.x + from.advance, to.pen.x + to.advance);
    auto& made = engine::Copy(button->Owner(), &GetTransform());
    made_.emplace_back(&made);
    auto& place = made.Need<engine::RectTransform>();
    place.SetSize({right - left, line.top - line.bottom});
    place.SetLocalPosition({(left + right) / 2, (line.bottom + line.top) / 2, 0});
    made.SetActive(true);
    ui::ClickRelay::Add(made.Need<engine::Button>(), this, [this, text = link.text] {
      MeetupLinkField::Offer(text);
      OnChosen.Raise();
    });
  }
}

}  // namespace zevrin::rooms::meetups

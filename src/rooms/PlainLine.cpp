#include "rooms/PlainLine.h"

#include <algorithm>
#include <utility>

#include "engine/text/Texts.h"

namespace zevrin::rooms {
namespace {

/// Nothing is seen of it.
bool IsBlank(char16_t unit) {
  constexpr std::pair<char16_t, char16_t> kRanges[] = {
      {0, 0x20},        {0x7F, 0xA0},     {0xAD, 0xAD},     {0x61C, 0x61C},    // an Arabic mark
      {0x115F, 0x1160}, {0x1680, 0x1680}, {0x180E, 0x180E},                    // fillers
      {0x2000, 0x200B}, {0x200E, 0x200F}, {0x2028, 0x202F},                    // embeddings
      {0x205F, 0x206F}, {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164},  // isolates
      {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0},
  };
  return std::ranges::any_of(
      kRanges, [=](const auto& range) { return unit >= range.first && unit <= range.second; });
}

/// Nothing is seen of it by itself, but words and signs of some scripts need it.
bool IsJoiner(char32_t character) {
  constexpr std::pair<char32_t, char32_t> kRanges[] = {
      {0x34F, 0x34F},   {0x17B4, 0x17B5}, {0x180B, 0x180F},   {0x200C, 0x200D},
      {0xFE00, 0xFE0F}, {0xFFF9, 0xFFFB}, {0x1D173, 0x1D17A}, {0xE0000, 0xE0FFF},
  };
  return std::ranges::any_of(kRanges, [=](const auto& range) {
    return character >= range.first && character <= range.second;
  });
}

bool IsSeen(std::string_view line) {
  return !std::ranges::all_of(engine::ToUtf32(line),
                              [](char32_t each) { return each == U' ' || IsJoiner(each); });
}

}  // namespace

std::string PlainLine(std::string_view text, std::size_t mostUnits) {
  // Of what is much too long only the beginning is looked at: it may come in each frame.
  constexpr std::size_t kMostOctets = 4;  // a unit
  if (text.size() / kMostOctets > mostUnits) text = text.substr(0, mostUnits * kMostOctets);
  std::u16string line;
  for (const char16_t unit : engine::ToUtf16(text)) {
    if (!IsBlank(unit)) {
      line += unit;
    } else if (!line.empty() && line.back() != u' ') {
      line += u' ';
    }
  }
  if (line.ends_with(u' ')) line.pop_back();
  const std::string plain = engine::PartInUnits(engine::ToUtf8(line), 0, mostUnits);
  return IsSeen(plain) ? plain : "";
}

}  // namespace zevrin::rooms

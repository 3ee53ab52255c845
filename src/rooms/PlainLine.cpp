#include "rooms/PlainLine.h"

#include <algorithm>

#include "engine/text/Texts.h"

namespace zevrin::rooms {
namespace {

bool IsControl(char16_t unit) {
  constexpr std::pair<char16_t, char16_t> kRanges[] = {
      {0, 0x1F},        {0x7F, 0x9F},     {0x61C, 0x61C},  // an Arabic mark
      {0x200E, 0x200F}, {0x2028, 0x202E},                  // marks, line ends, embeddings
      {0x2066, 0x206F}, {0xFEFF, 0xFEFF},                  // isolates
  };
  return std::ranges::any_of(
      kRanges, [=](const auto& range) { return unit >= range.first && unit <= range.second; });
}

}  // namespace

std::string PlainLine(std::string_view text, std::size_t mostUnits) {
  std::u16string units = engine::ToUtf16(text);
  std::ranges::replace_if(units, IsControl, u' ');
  return engine::PartInUnits(engine::ToUtf8(units), 0, mostUnits);
}

}  // namespace zevrin::rooms

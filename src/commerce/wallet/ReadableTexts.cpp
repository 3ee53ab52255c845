/*
 * Rewrites the sum in a label in the form of the current language. Late in each frame the label is
 * compared with the text written last: if they differ, the label has got a new raw sum. That raw
 * sum is kept, so a change of language formats it afresh instead of parsing formatted text.
 */
#include "commerce/wallet/ReadableTexts.h"

#include "engine/text/Culture.h"
#include "engine/text/Texts.h"
#include "ui/ShownNumber.h"

namespace zevrin::commerce::wallet {

namespace {

constexpr std::string_view kOldPrice = "<s>", kNewPrice = "</s></color>";

/// Of a price that was lowered, the old one stands before it: where the one that counts begins.
std::size_t StartOfSum(const std::string& text) {
  const auto end = text.find(kNewPrice);
  // 0 can only mean that there is no old price, as a closing tag puts the start at 12 or later.
  return end == text.npos ? 0 : end + kNewPrice.size();
}

}  // namespace

std::string SumText::Read(const std::string& sum, const std::string& unit) {
  if (const auto start = StartOfSum(sum)) {
    // In "<s>20</s></color>15" the new price starts at 17 and the old one at 3, which leaves 17 -
    // 12 - 3 = 2 characters for the old sum.
    const auto old = std::min(sum.find(kOldPrice), start - kNewPrice.size()) + kOldPrice.size();
    return sum.substr(0, old) + Read(sum.substr(old, start - kNewPrice.size() - old), "") +
           std::string(kNewPrice) + "  " + Read(sum.substr(start), unit);
  }
  const auto number = ui::ReadNumber(sum);
  if (!number) return sum;
  std::string text = ui::WriteSum(*number);
  if (sum.find("<b>") != sum.npos) {
    // Without a decimal point find returns npos, and min makes the whole number bold.
    const auto point = std::min(text.find(engine::Culture::Current().point), text.size());
    text = "<b>" + text.substr(0, point) + "</b>" + text.substr(point);
  }
  const bool isAbout = sum.starts_with("≈");
  return (isAbout ? "≈ " : "") + text + (unit.empty() ? "" : ' ' + unit);
}

void SumText::EachFrameLate() {
  auto& label = Owner().Need<engine::Label>();
  const std::string& point = engine::Culture::Current().point;
  const bool isNew = label.text != written_;
  if (!isNew && point == point_) return;
  if (isNew) sum_ = label.text;
  point_ = point;
  written_ = Read(sum_, sign && sign->IsActive() ? "" : unit);
  const auto number = ui::ReadNumber(sum_.substr(StartOfSum(sum_)));
  if (number) ui::ShownNumber::Show(label, *number, written_);
}

}  // namespace zevrin::commerce::wallet

/*
 * Writes sums for people and reads numbers back out of text. WriteSum groups by spaces; ReadNumber
 * accepts that, commas, bold tags and words around the number, while ReadWhole is for typed
 * integers. ShownNumber keeps the exact number beside a label, so In parses only when the kept
 * text no longer fits.
 */
#include "ui/ShownNumber.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Culture.h"
#include "engine/text/Texts.h"

namespace zevrin::ui {

using engine::Decimal;

std::string WriteSum(const Decimal& sum) {
  const bool isLess = sum < 0;
  const auto parts = engine::Split(ToText(isLess ? -sum : sum), ".");
  std::string whole = parts[0];
  // Going from the right keeps the positions still to come valid: 1234567 becomes "1234 567", then
  // "1 234 567".
  for (auto i = static_cast<int>(whole.size()) - 3; i > 0; i -= 3) {
    whole.insert(static_cast<std::size_t>(i), " ");
  }
  std::string cents = parts.size() > 1 ? parts[1] : "";
  // Pads or cuts to two places without rounding: "5" becomes "50", "129" becomes "12".
  cents.resize(2, '0');
  return (isLess ? "-" : "") + whole +
         (cents == "00" ? "" : engine::Culture::Current().point + cents);
}

namespace {

/// Where its decimal places begin; npos if it has none. The program marks thousands by spaces, the
/// backend by commas.
std::size_t FindPoint(const std::string& number) {
  constexpr std::size_t kGroup = 3;
  const auto mark = number.find_last_of(".,");
  // A mark that occurs twice can only part thousands, as in "1,234,567".
  if (mark == number.npos || number.find(number[mark]) != mark) return number.npos;
  // In "1.234,5" the earlier point makes the comma decimal. "1,234" alone is 1234, unless the
  // culture's own point is a comma.
  const bool isPoint = number[mark] == '.' || number.find('.') != number.npos ||
                       engine::Culture::Current().point == "," ||
                       number.size() - mark - 1 != kGroup;
  return isPoint ? mark : number.npos;
}

}  // namespace

std::optional<Decimal> ReadNumber(std::string_view text) {
  constexpr auto kDigits = "0123456789";
  std::string plain(text);
  for (const char* mark : {"<b>", "</b>"}) plain = engine::Replace(plain, mark, "");
  const auto first = plain.find_first_of(kDigits);
  if (first == plain.npos) return std::nullopt;
  // The minus counts only when it stands right before the first digit.
  const bool isLess = plain.substr(0, first).ends_with('-');
  plain = plain.substr(first, plain.find_first_not_of("0123456789., ", first) - first);
  // Drops marks that belong to the sentence: "1 200.50, " ends after the last 0.
  plain.resize(plain.find_last_of(kDigits) + 1);
  const auto point = FindPoint(plain);
  std::string digits;
  for (std::size_t i = 0; i < plain.size(); ++i) {
    if (i == point) digits += '.';
    if (plain[i] >= '0' && plain[i] <= '9') digits += plain[i];
  }
  const auto number = Decimal::Parse(digits);
  return number && isLess ? -*number : number;
}

std::optional<int> ReadWhole(std::string_view typed) {
  const auto number = engine::ParseNumber<int>(engine::Replace(typed, " ", ""));
  // Spaces are accepted only where WriteSum puts them: "1 234" passes, "12 34" goes on to be
  // parsed as typed.
  if (number && WriteSum(*number) == engine::Trim(typed)) return number;
  return engine::ParseNumber<int>(typed);
}

void ShownNumber::Show(engine::Label& label, const Decimal& number, const std::string& text) {
  auto* kept = label.Owner().Get<ShownNumber>();
  if (!kept) kept = &label.Owner().Add<ShownNumber>();
  kept->number_ = number;
  label.text = kept->text_ = text;
}

std::optional<Decimal> ShownNumber::In(const engine::Label& label) {
  const auto* kept = label.Owner().Get<ShownNumber>();
  // A different text means that the label was written by other means since Show, so the kept
  // number no longer counts.
  const bool isKept = kept && !label.text.empty() && kept->text_ == label.text;
  return isKept ? kept->number_ : ReadNumber(label.text);
}

}  // namespace zevrin::ui

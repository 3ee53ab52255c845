#include "commerce/wallet/ReadableTexts.h"

#include "engine/text/Culture.h"
#include "engine/text/Texts.h"
#include "engine/ui/Label.h"

namespace zevrin::commerce::wallet {

std::string SumText::Read(const std::string& sum, const std::string& unit) {
  const std::string plain = engine::Replace(engine::Replace(sum, "<b>", ""), "</b>", "");
  const auto first = plain.find_first_of("0123456789");
  if (first == plain.npos) return sum;
  // The backend's sums have a point, the program's own what the person's language has.
  const std::string& ownPoint = engine::Culture::Current().point;
  auto point = plain.find('.', first);
  if (point == plain.npos) point = std::min(plain.find(ownPoint, first), plain.size());
  std::string whole;
  for (std::size_t i = first; i < point; ++i) {
    if (plain[i] >= '0' && plain[i] <= '9') whole += plain[i];
  }
  for (auto i = static_cast<int>(whole.size()) - 3; i > 0; i -= 3) {
    whole.insert(static_cast<std::size_t>(i), " ");
  }
  std::string cents = plain.substr(point, 3);  // never more than there is
  const bool isWhole = cents.find_first_of("123456789") == cents.npos;
  cents = isWhole ? "" : ownPoint + cents.substr(1);
  const bool isAbout = plain.starts_with("≈"), isLess = plain.substr(0, first).ends_with('-');
  const std::string number = (isLess ? "-" : "") + whole;
  return (isAbout ? "≈ " : "") + (sum == plain ? number : "<b>" + number + "</b>") + cents +
         (unit.empty() ? "" : ' ' + unit);
}

void SumText::EachFrameLate() {
  auto& text = Owner().Need<engine::Label>().text;
  if (text == written_) return;
  text = written_ = Read(text, sign && sign->IsActive() ? "" : unit);
}

}  // namespace zevrin::commerce::wallet

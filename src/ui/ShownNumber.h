#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/scene/Types.h"
#include "engine/text/Decimal.h"
#include "engine/ui/Label.h"

namespace zevrin::ui {

/// The way in which all sums are read: "1 250.50", in German "1 250,50". Never more than it is.
std::string WriteSum(const engine::Decimal& sum);

/// A whole number that somebody types: "1250", or "1 250", as the program writes it.
std::optional<int> ReadWhole(std::string_view typed);

/// The first number in a text that people read, whoever has written it: "<b>1 250</b>,50 ZVN".
std::optional<engine::Decimal> ReadNumber(std::string_view text);

/// Keeps the number that the label on its object shows, for whoever reckons with it: the label
/// leaves out some of it, and each language writes it otherwise.
class ShownNumber : public engine::Component {
 public:
  static void Show(engine::Label& label, const engine::Decimal& number, const std::string& text);
  /// None if the label shows none. What a scene has written into it is read.
  static std::optional<engine::Decimal> In(const engine::Label& label);

 private:
  engine::Decimal number_;
  std::string text_;
};
BOOST_DESCRIBE_STRUCT(ShownNumber, (), ())

}  // namespace zevrin::ui

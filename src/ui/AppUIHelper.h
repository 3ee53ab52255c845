#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "engine/text/Culture.h"
#include "engine/text/Decimal.h"

namespace engine {
class ContentSizeFitter;
class LayoutPart;
class RectTransform;
}  // namespace engine

namespace zevrin::ui {

/// How the program shows things to this person.
class AppUIHelper {
 public:
  /// The code of the chosen language, "de". Its place among engine::Locales::All() is kept; empty
  /// when it names none.
  static std::string GetLocaleByEnum();

  /// Numbers of map::ParcelStatus: only what is free.
  static constexpr std::array CartAllowedParcelStatuses{1};
  static bool IsParcelStatusAllowedInCart(int status);

  /// Markup for a label: the old price struck through, then the new one.
  static std::string CreateUSDTPriceTMProUGUI_Bold(const std::string& price,
                                                   const std::string& salePrice);
  static std::string CreateUSDTPriceTMProUGUI_Regular(const std::string& price,
                                                      const std::string& salePrice);

  static constexpr auto CurrencyFormat = "N8";
  static const engine::Culture& CurrencyCulture() { return engine::Culture::Invariant(); }
  /// An amount as the backend writes it, "1,500.25". None for one with a sign or a blank.
  static std::optional<engine::Decimal> ParseCurrency(std::string_view text);
  /// "1 500.25000000".
  static std::string DecimalToCurrencyText(const engine::Decimal& value);
  /// Markup with what stands before the point in bold.
  static std::string BoldCurrencyText(std::string_view text);

  static constexpr auto DateFormat = "dd MMM yyyy, HH:mm";
  static constexpr auto DateFormatYears = "yyyy-MM-dd HH:mm:ss";
  /// A date of the backend, UTC in one of these forms, in the person's own time and language. None
  /// when it has another form.
  static std::optional<std::string> LocalDateText(std::string_view utc, std::string_view form);

  /// Switches a fitter or a layout group off and on, so that it does its work now.
  static void ForceRefresh(engine::LayoutPart& part);
  /// Lays the rectangle out now, if both are there and its object is switched on.
  static void RefreshContentFitter(engine::RectTransform* rectTransform,
                                   const engine::ContentSizeFitter* contentSizeFitter);
};

}  // namespace zevrin::ui

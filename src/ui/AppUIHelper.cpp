/*
 * Turns settings, prices and dates into text or markup for labels, and makes layouts refresh.
 * Nothing is kept between calls: the language is read from the preferences each time, so
 * LocalDateText follows a change of it at its next call.
 */
#include "ui/AppUIHelper.h"

#include <algorithm>

#include "engine/platform/Locales.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/DateFormat.h"
#include "engine/text/NumberFormat.h"
#include "engine/text/Texts.h"
#include "engine/ui/LayoutPart.h"

namespace zevrin::ui {

std::string AppUIHelper::GetLocaleByEnum() {
  const auto& all = engine::Locales::All();
  // A negative number, say -1, becomes a huge one in this cast, so the size check alone turns it
  // away.
  const auto chosen = static_cast<std::size_t>(engine::Preferences::Int("LocalKey"));
  return chosen < all.size() ? all[chosen].code : "";
}

bool AppUIHelper::IsParcelStatusAllowedInCart(int status) {
  return std::ranges::count(CartAllowedParcelStatuses, status) > 0;
}

std::string AppUIHelper::CreateUSDTPriceTMProUGUI_Bold(const std::string& price,
                                                       const std::string& salePrice) {
  const std::string bold = "<b>" + salePrice + "</b>";
  // Equal prices must stay equal once bold: "5" and "5" both go on in bold, so the other method
  // gives one price and strikes nothing through.
  return CreateUSDTPriceTMProUGUI_Regular(price == salePrice ? bold : price, bold);
}

std::string AppUIHelper::CreateUSDTPriceTMProUGUI_Regular(const std::string& price,
                                                          const std::string& salePrice) {
  if (price == salePrice) return salePrice + " USDT";
  return "<color=#f86132><s>" + price + "</s></color>  " + salePrice + " USDT";
}

// Commas are dropped wherever they stand, so "1,5" is read as 15, not as one and a half.
std::optional<engine::Decimal> AppUIHelper::ParseCurrency(std::string_view text) {
  return engine::Decimal::Parse(engine::Replace(text, ",", ""));
}

std::string AppUIHelper::DecimalToCurrencyText(const engine::Decimal& value) {
  return engine::Replace(engine::FormatNumber(value, CurrencyFormat, CurrencyCulture()), ",", " ");
}

// "1 500.25" gives a bold "1 500" and a plain ".25"; text without a point is bold throughout.
std::string AppUIHelper::BoldCurrencyText(std::string_view text) {
  const auto parts = engine::Split(text, ".");
  return "<b>" + parts[0] + "</b>" + (parts.size() > 1 ? '.' + parts[1] : "");
}

std::optional<std::string> AppUIHelper::LocalDateText(std::string_view utc, std::string_view form) {
  const auto date = engine::ParseDate(utc, form);
  if (!date) return std::nullopt;
  return engine::FormatDate(date->ToLocal(), DateFormat, engine::Culture::Of(GetLocaleByEnum()));
}

void AppUIHelper::ForceRefresh(engine::LayoutPart& part) {
  part.SetEnabled(false);
  part.SetEnabled(true);
}

void AppUIHelper::RefreshContentFitter(engine::RectTransform* rectTransform,
                                       const engine::ContentSizeFitter* contentSizeFitter) {
  if (rectTransform && rectTransform->Owner().IsActive() && contentSizeFitter) {
    engine::RebuildLayout(*rectTransform);
  }
}

}  // namespace zevrin::ui

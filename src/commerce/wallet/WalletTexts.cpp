/*
 * Formats amounts for labels and gives the wallet's screens one form of log line. LogFailure words
 * the error and hands it to LogOutcome, which puts the class in front.
 */
#include "commerce/wallet/WalletTexts.h"

#include "engine/core/Console.h"
#include "engine/scene/Types.h"
#include "engine/text/Format.h"
#include "ui/AppUIHelper.h"

namespace zevrin::commerce::wallet {

using ui::AppUIHelper;

std::string CurrencyText(std::string_view amount) {
  const auto value = AppUIHelper::ParseCurrency(amount);
  if (!value) return std::string(amount);
  return AppUIHelper::BoldCurrencyText(AppUIHelper::DecimalToCurrencyText(*value));
}

void LogOutcome(engine::Component& who, const std::string& what) {
  // typeid of a reference to a polymorphic object gives its actual class, so the line names the
  // derived screen and not Component.
  engine::LogInfo(engine::Format("[{0}]: {1}", engine::NameOf(typeid(who)), what), &who);
}

void LogFailure(engine::Component& who, const char* what, engine::WebResult result,
                const std::string& error) {
  LogOutcome(who, engine::Format("{0} Error type:{1}! message:{2}", what, result, error));
}

}  // namespace zevrin::commerce::wallet

/*
 * Registers the requests and components of the wallet with engine::Types. RegisterWalletTypes is
 * the way in: it runs four groups, split by subject, and then adds two more types while a
 * ForSpaces object lives. A new component needs its declaration included here and an Add in one of
 * these places.
 */
#include "commerce/wallet/WalletTypes.h"

#include "commerce/wallet/BscProfileUI.h"
#include "commerce/wallet/DoubleAuthScreens.h"
#include "commerce/wallet/ExchangeRates.h"
#include "commerce/wallet/KeltUI.h"
#include "commerce/wallet/LangProfileUI.h"
#include "commerce/wallet/ProfileBalanceUI.h"
#include "commerce/wallet/ProfileButtons.h"
#include "commerce/wallet/ProfileUI.h"
#include "commerce/wallet/ReadableTexts.h"
#include "commerce/wallet/StackingScreens.h"
#include "commerce/wallet/Withdrawal.h"
#include "engine/scene/ForSpaces.h"

namespace zevrin::commerce::wallet {

using engine::Types;

namespace {

void RegisterAmounts() {
  Types::Add<InputFeeHandler>();
  Types::Add<InputFieldSizeInvoker>();
  Types::Add<GetZVNToUSDRatioRequest>();
  Types::Add<GetUSDToRubRatioRequest>();
  Types::Add<ZVNRatioController>();
  Types::Add<ZevRubUsd>();
  Types::Add<ZVNWithdrowalApiRequest>();
  Types::Add<ZevZVNWithdrowal>();
}

void RegisterProfile() {
  Types::Add<ZevDoubleAuthInit>();
  Types::Add<ZevDoubleAuthOff>();
  Types::Add<AboutTabDoubleAuthCheck>();
  Types::Add<BscGetApiRequest>();
  Types::Add<BscPostApiRequest>();
  Types::Add<BscProfileUI>();
  Types::Add<SwitchGroupButton>();
  Types::Add<AppLangProfileUI>();
  Types::Add<EmailLangProfileUI>();
  Types::Add<AvatarPostApiRequest>();
  Types::Add<ProfileUI>();
  Types::Add<MapPanelButtonUI>();
  Types::Add<CopyTextButton>();
  Types::Add<PasteTextButton>();
}

void RegisterBalance() {
  // This class, like SwitchGroupButton, has no include of its own above and comes in through
  // another header, so removing an include can break a line that seems unrelated.
  Types::Add<TransactionsGetApiRequest>();
  Types::Add<HeaderUI>();
  Types::Add<BalanceStatisticsLabelUI>();
  Types::Add<BalanceStatisticsUI>();
  Types::Add<TransactionLabelUI>();
  Types::Add<BalanceTransactionsUI>();
  Types::Add<ProfileBalanceUI>();
}

void RegisterEarnings() {
  // Requests are registered beside the screens because these refer to them as objects:
  // ZevHarvestCollect, for one, has a described Ref to BalanceStackingCollectRequest.
  Types::Add<GetBalanceStacking>();
  Types::Add<BalanceStackingCollectRequest>();
  Types::Add<GetGeneratorsRequest>();
  Types::Add<HarvestStackingUI>();
  Types::Add<ZevHarvestCollect>();
  Types::Add<GeneratorWithFillUI>();
  Types::Add<GeneratorTemplateUI>();
  Types::Add<GeneratorsUI>();
  Types::Add<ActivatedBatteryUI>();
  Types::Add<BatteryInfoUI>();
  Types::Add<InactiveBattery>();
  Types::Add<KeltScheduleUI>();
  Types::Add<KeltUI>();
}

}  // namespace

void RegisterWalletTypes() {
  RegisterAmounts();
  RegisterProfile();
  RegisterBalance();
  RegisterEarnings();

  // Never used by name, but it lives until the function ends and so spans the two registrations
  // below. An unnamed temporary would be gone before them.
  const engine::ForSpaces rest;
  Types::Add<InputZVNHandler>();
  // SumText asks its own object for a Label with Need in each late frame, hence the requirement.
  Types::Add<SumText>().Requires<engine::Label>();
}

}  // namespace zevrin::commerce::wallet

/*
 * Puts the answers about stacking on the screen. The harvest panel goes back to its state before a
 * harvest with each answer, while ZevHarvestCollect follows the harvest request as long as it is
 * enabled. The list of plots is rebuilt as a whole: each plot gets a row, and the row adds a fill
 * bar for each generator it shows.
 */
#include "commerce/wallet/StackingScreens.h"

#include <ranges>

#include "commerce/Rows.h"
#include "commerce/wallet/WalletTexts.h"
#include "engine/scene/Listen.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "ui/AppUIHelper.h"
#include "ui/ShownNumber.h"

namespace zevrin::commerce::wallet {

void HarvestStackingUI::Setup(const StackingGetResponse& response) {
  const auto& [my, other, profit] = response.data;
  const auto earned = ui::AppUIHelper::ParseCurrency(profit);
  // Judged by the text of the sum: the button can't be pressed when the profit is unreadable or
  // would be written as "0".
  harvestButton->interactable = earned && ui::WriteSum(*earned) != "0";
  ZVNEarned->SetActive(true);
  harvestButton->Owner().SetActive(true);
  GoToBalanceButton->SetActive(false);
  ZVNTransfered->SetActive(false);
  zVNAmountProfit->text = CurrencyText(profit);

  myZVN->text = CurrencyText(my.balance);
  myUsd->text = my.balance_usd;
  myProfit->text = CurrencyText(my.profit);
  myProfitUsd->text = my.profit_usd;
  otherZVN->text = CurrencyText(other.balance);
  otherUsd->text = other.balance_usd;
  otherProfit->text = CurrencyText(other.profit);
  otherProfitUsd->text = other.profit_usd;
}

void ZevHarvestCollect::ListenToRequest(bool listens) {
  engine::Listen(listens, balanceStackingCollectRequest, this, &ZevHarvestCollect::OnHarvest,
                 &ZevHarvestCollect::OnError);
}

void ZevHarvestCollect::OnHarvest() {
  LogOutcome(*this, "Harvest Stacking success with result: True");
  balanceStackingCollectRequest->TellOfSuccess();
}

void ZevHarvestCollect::OnError(engine::WebResult result, const std::string& error) {
  LogOutcome(*this,
             engine::Format("Harvest Stacking Error type: {0}! message: {1}", result, error));
}

void GeneratorWithFillUI::Setup(const std::string& fullness) {
  idText->text = fullness;
  // "45 %" becomes "45" and fills 0.45 of the image; a text that is no number leaves it empty.
  const auto percent = engine::ParseNumber<float>(engine::Replace(fullness, " %", ""));
  fillImage->SetFillAmount(percent.value_or(0) / 100);
}

void GeneratorTemplateUI::Setup(const GeneratorsData& plot) {
  idText->text = engine::ToText(plot.id);
  amountText->text = CurrencyText(engine::ToText(plot.amount_stacked));
  // Bars are added here and none are removed, so this is meant for a fresh row, as
  // GeneratorsUI::Setup makes it.
  for (const auto& generator : plot.generators | std::views::take(5)) {
    AddRow(generatorFillTemplate, *holder).Setup(generator.fullness);
  }
}

void GeneratorsUI::Setup(const GetGeneratorsResponse& response) {
  // The old rows go first, or a second answer would be listed below the first.
  Clear();
  NothingHolder->SetActive(response.data.empty());
  for (const auto& plot : response.data) {
    auto& row = AddRow(generatorTemplate, *holder);
    row.Setup(plot);
    generators_.emplace_back(&row);
  }
}

void GeneratorsUI::Clear() {
  RemoveRows(generators_);
}

}  // namespace zevrin::commerce::wallet

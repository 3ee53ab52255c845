/*
 * Fills the balance screen: the sums at the top, the statistics by kind and the list of
 * transactions. An answer with the balance goes to ProfileBalanceUI, which passes it on to the
 * statistics. Transactions come by pages, whose number moves on only when one has arrived.
 * Whenever a list or its button changes, the part asks the screen to lay itself out anew, so each
 * part is given the screen by Setup().
 */
#include "commerce/wallet/ProfileBalanceUI.h"

#include "commerce/Rows.h"
#include "commerce/wallet/WalletTexts.h"
#include "engine/scene/Listen.h"
#include "engine/ui/LayoutPart.h"
#include "ui/AppConstants.h"
#include "ui/AppUIHelper.h"

namespace zevrin::commerce::wallet {

using ui::AppConstants, ui::AppUIHelper;

namespace {

// Found anywhere in the text and in any case, so "Energy sale" counts too.
bool IsAboutEnergy(const std::string& text) {
  return engine::ToLower(text).find("energy") != std::string::npos;
}

/// What is longer than `longest` loses all but one less than that.
std::string Shortened(const std::string& text, std::size_t longest) {
  return engine::LengthInUnits(text) > longest ? engine::PartInUnits(text, 0, longest - 1) : text;
}

}  // namespace

void BalanceStatisticsLabelUI::Setup(const std::string& name, const std::string& amount) {
  const bool isEnergy = IsAboutEnergy(name);
  nameText->text = name;
  _stringEvent->SetEntry(isEnergy ? AppConstants::EnergyUnits : "");
  valueText->text = CurrencyText(amount);
  energyUnitIcon->SetActive(isEnergy);
}

void BalanceStatisticsUI::Setup(engine::Ref<ProfileBalanceUI> screen,
                                const session::BalanceData& data) {
  // Both are kept, because the list is drawn again each time the panel is enabled.
  screen_ = screen;
  data_ = data;
  Draw();
}

void BalanceStatisticsUI::Draw() {
  // Without this each drawing would add to the one before.
  RemoveRowsOf(*holder);
  AddSection(AppConstants::Income, data_.income);
  AddSection(AppConstants::Expense, data_.expenses);
  engine::LogInfo("BalanceStatisticsUI setup", this);
  // There is no screen yet if the panel is enabled before Setup().
  if (screen_) screen_->RefreshContentFitter();
}

void BalanceStatisticsUI::AddSection(const char* key,
                                     const std::vector<session::Turnover>& entries) {
  AddRow(headerTemplate, *holder).SetEvent(key);
  for (const auto& entry : entries) AddRow(labelTemplate, *holder).Setup(entry.name, entry.amount);
}

void TransactionLabelUI::Setup(const TransactionInfo& info) {
  idText->text = "#" + info.id;
  // A description of 30 units keeps 27, while one of 28 stays whole.
  nameText->text = Shortened(info.description, 28);
  // A date that can't be turned into local time is shown as it came.
  dateText->text =
      AppUIHelper::LocalDateText(info.done_at, AppUIHelper::DateFormat).value_or(info.done_at);
  // Commas go first, so that they don't count towards the 16: "1,250.50" becomes "1250.50" before
  // it is measured and written as a sum.
  valueText->text = CurrencyText(Shortened(engine::Replace(info.amount, ",", ""), 16));
  // Anything but 1 is painted as an expense.
  valueText->color = info.type.is_income == 1 ? incomeColor : expenseColor;
  energyUnitIcon->SetActive(IsAboutEnergy(info.description));
}

void BalanceTransactionsUI::WhenCreated() {
  moreButton->OnClick.Add(this, &BalanceTransactionsUI::MoreButtonListener);
  sortAllButton->Setup(this, [this] { SetSort(TransactionsGroupType::All); });
  sortIncomeButton->Setup(this, [this] { SetSort(TransactionsGroupType::Income); });
  sortExpenseButton->Setup(this, [this] { SetSort(TransactionsGroupType::Expense); });
  // With no rows and a total of 0 this hides the button for more.
  ResetPanel();
}

void BalanceTransactionsUI::ListenToRequest(bool listens) {
  if (!transactionsApiRequest) return;
  // The button is hidden while a page is under way. An error brings it back if more is to come; a
  // page that arrives does so through OnTransactionsReceived().
  engine::Listen(listens, transactionsApiRequest->onSend, this,
                 &BalanceTransactionsUI::HideMoreButton);
  engine::Listen(listens, transactionsApiRequest->onError, this,
                 &BalanceTransactionsUI::UpdateMoreButton);
}

void BalanceTransactionsUI::ResetPanel() {
  RemoveRows(loadedLabels_);
  totalCount_ = 0;
  pageIndexToLoad_ = 1;
  UpdateMoreButton();
}

// Page and type are set just before sending, so a press after an error asks for the same page
// again.
void BalanceTransactionsUI::MoreButtonListener() {
  transactionsApiRequest->Page = pageIndexToLoad_;
  transactionsApiRequest->Type = group_;
  transactionsApiRequest->Send();
}

void BalanceTransactionsUI::SetSort(TransactionsGroupType group) {
  transactionsApiRequest->ForceStop();  // a page that is under way belongs to the old list
  // Rows of the old group must be gone before the first page of the new one is added.
  RemoveRows(loadedLabels_);
  group_ = group;
  pageIndexToLoad_ = 1;
  sortAllButton->Paint(group == TransactionsGroupType::All, selectedColor, unselectedColor);
  sortIncomeButton->Paint(group == TransactionsGroupType::Income, selectedColor, unselectedColor);
  sortExpenseButton->Paint(group == TransactionsGroupType::Expense, selectedColor, unselectedColor);
  UpdateMoreButton();
  // Asks at once, after the group and the page number have been set.
  MoreButtonListener();
}

void BalanceTransactionsUI::OnTransactionsReceived(const TransactionsResponse& response) {
  totalCount_ = response.meta.total;
  for (const auto& transaction : response.data) {
    auto& row = AddRow(labelTemplate, *holder);
    row.Setup(transaction);
    // Remembered for removal and for the count that UpdateMoreButton() compares with the total.
    loadedLabels_.emplace_back(&row);
  }
  ++pageIndexToLoad_;
  moreButton->interactable = true;
  // With a total of 45 and pages of 20 the button is there after 20 and 40 rows and gone after 45.
  UpdateMoreButton();
}

void BalanceTransactionsUI::LabelsSetActive(const Rows& rows, bool active) {
  for (const auto& row : rows) row->Owner().SetActive(active);
}

void BalanceTransactionsUI::ShowMoreButton(bool shown) {
  moreButtonRect->Owner().SetActive(shown);
  if (const auto* list = moreButtonRect->Parent()) {
    // New rows are added at the end, so the button is moved behind them again.
    moreButtonRect->SetSiblingIndex(list->Children().size() - 1);
  }
  // The button can be updated before the screen has introduced itself, as in WhenCreated().
  if (screen_) screen_->RefreshContentFitter();
}

void ProfileBalanceUI::WhenCreated() {
  balanceText->text.clear();
  balanceNearText->text.clear();
  // From here on changes in the list reach RefreshContentFitter().
  transactionsUI->Setup(this);
}

void ProfileBalanceUI::OnBalanceResponse(const session::BalanceResponse& response) {
  balanceText->text = CurrencyText(response.data.balance.balance);
  balanceNearText->text = "≈ $" + response.data.balance.balance_usd;
  statisticsUI->Setup(this, response.data);
}

void ProfileBalanceUI::RefreshContentFitter() {
  // A hidden screen isn't laid out.
  if (rectTransform && rectTransform->Owner().IsActive()) engine::RebuildLayout(*rectTransform);
}

}  // namespace zevrin::commerce::wallet

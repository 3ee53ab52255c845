/*
 * Declares the balance screen and its parts: headings, rows of statistics, rows of transactions
 * and the two lists that make them from templates. ProfileBalanceUI owns no rows; it hands data or
 * itself to the lists, and they call back RefreshContentFitter() when their height may have
 * changed. The statistics are redrawn whole from a kept copy, while transactions are added page by
 * page and counted against the total of the last answer.
 */
#pragma once
#include "commerce/wallet/SwitchGroupButton.h"
#include "commerce/wallet/TransactionsGetApiRequest.h"
#include "engine/ui/LocalizedText.h"
#include "session/BalanceResponse.h"
#include "ui/BasePanelUI.h"

// The screen of the balance, with its statistics and transactions. The scene leads the answers of
// the requests here.
namespace zevrin::commerce::wallet {

// Named ahead, since the lists hold a Ref to the screen and the screen holds Refs to them.
class ProfileBalanceUI;

/// A heading in a list.
class HeaderUI : public engine::Component {
 public:
  engine::Ref<engine::LocalizedText> _stringEvent;

  void SetEvent(const std::string& key) { _stringEvent->SetEntry(key); }
};
// Boost.Describe makes only the members named here known to reflection, so a new one has to be
// added to the list too.
BOOST_DESCRIBE_STRUCT(HeaderUI, (), (_stringEvent, SetEvent))

/// What one kind of income or expense has come to.
class BalanceStatisticsLabelUI : public engine::Component {
 public:
  // Seen only if the name has "energy" in it.
  engine::Ref<engine::SceneObject> energyUnitIcon;
  engine::Ref<engine::Label> nameText, valueText;
  engine::Ref<engine::LocalizedText> _stringEvent;  // writes the name, for energy

  void Setup(const std::string& name, const std::string& amount);
};
BOOST_DESCRIBE_STRUCT(BalanceStatisticsLabelUI, (),
                      (energyUnitIcon, nameText, valueText, _stringEvent))

/// Lists the kinds of income, then those of expense.
class BalanceStatisticsUI : public ui::BasePanelUI {
 public:
  engine::Ref<HeaderUI> headerTemplate;
  engine::Ref<BalanceStatisticsLabelUI> labelTemplate;
  engine::Ref<engine::Transform> holder;

  // Keeps the data and draws at once.
  void Setup(engine::Ref<ProfileBalanceUI> screen, const session::BalanceData& data);

 protected:
  // Before the first Setup() this draws the two headings alone.
  void WhenEnabled() override { Draw(); }

 private:
  void Draw();
  // The heading is added even if there are no entries.
  void AddSection(const char* key, const std::vector<session::Turnover>& entries);

  engine::Ref<ProfileBalanceUI> screen_;
  // A copy, so that Draw() doesn't depend on the life of the answer.
  session::BalanceData data_;
};
BOOST_DESCRIBE_STRUCT(BalanceStatisticsUI, (ui::BasePanelUI),
                      (headerTemplate, labelTemplate, holder))

class TransactionLabelUI : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> energyUnitIcon;
  engine::Ref<engine::Label> idText, dateText, nameText, valueText;
  // Chosen by the type of the transaction, not by the sign of the amount.
  engine::Color incomeColor, expenseColor;

  void Setup(const TransactionInfo& info);
};
BOOST_DESCRIBE_STRUCT(TransactionLabelUI, (),
                      (energyUnitIcon, idText, dateText, nameText, valueText, incomeColor,
                       expenseColor))

/// Lists transactions, a page more for each press of a button.
class BalanceTransactionsUI : public ui::BasePanelUI {
 public:
  using Rows = std::vector<engine::Ref<TransactionLabelUI>>;

  // ListenToRequest() does without it, but MoreButtonListener() and SetSort() need it.
  engine::Ref<TransactionsGetApiRequest> transactionsApiRequest;
  engine::Ref<engine::Transform> holder;
  engine::Ref<TransactionLabelUI> labelTemplate;
  // The place of the button in the list, which is moved to the end after each page.
  engine::Ref<engine::RectTransform> moreButtonRect;
  engine::Ref<engine::Button> moreButton;
  // SetSort() paints the one whose group is listed and unpaints the other two.
  engine::Ref<SwitchGroupButton> sortAllButton, sortIncomeButton, sortExpenseButton;
  engine::Color selectedColor, unselectedColor;

  void Setup(engine::Ref<ProfileBalanceUI> screen) { screen_ = screen; }
  // Empties the list and goes back to page 1. It keeps the group and sends nothing, so the next
  // request is up to the caller.
  void ResetPanel();
  void MoreButtonListener();
  /// Starts over with the first page of these.
  void SetSort(TransactionsGroupType group);
  // Adds to the rows that are there. The page number moves on here and nowhere else, so each page
  // must be handed over once.
  void OnTransactionsReceived(const TransactionsResponse& response);
  static void LabelsSetActive(const Rows& rows, bool active);

 protected:
  void WhenCreated() override;
  // Paired with WhenDisabled(), so that a hidden panel doesn't react to sending or errors.
  void WhenEnabled() override { ListenToRequest(true); }
  void WhenDisabled() override { ListenToRequest(false); }

 private:
  void ListenToRequest(bool listens);
  void ShowMoreButton(bool shown);
  void HideMoreButton() { ShowMoreButton(false); }
  // 20 rows of 45 show the button, 45 of 45 hide it. The signed size can be compared with the int.
  void UpdateMoreButton() { ShowMoreButton(std::ssize(loadedLabels_) < totalCount_); }

  engine::Ref<ProfileBalanceUI> screen_;
  // Only rows made from transactions. They are removed through this list, so that other things
  // under the holder stay.
  Rows loadedLabels_;
  // Zero until the first answer, and replaced by each later one.
  int totalCount_ = 0;
  // Counted from 1. It is the page to ask for next, not the last one shown.
  int pageIndexToLoad_ = 1;
  // Sent with each request, so pages after the first stay within the chosen group.
  TransactionsGroupType group_ = TransactionsGroupType::All;
};
BOOST_DESCRIBE_STRUCT(BalanceTransactionsUI, (ui::BasePanelUI),
                      (transactionsApiRequest, holder, labelTemplate, moreButtonRect, moreButton,
                       sortAllButton, sortIncomeButton, sortExpenseButton, selectedColor,
                       unselectedColor, ResetPanel, MoreButtonListener, SetSort,
                       OnTransactionsReceived))

class ProfileBalanceUI : public ui::BasePanelUI {
 public:
  engine::Ref<engine::Label> balanceText;
  engine::Ref<engine::Label> balanceNearText;  // in dollars
  engine::Ref<BalanceStatisticsUI> statisticsUI;
  engine::Ref<BalanceTransactionsUI> transactionsUI;
  engine::Ref<engine::RectTransform> rectTransform;  // is laid out anew when a list has changed

  // Writes the two sums and passes the whole answer on to the statistics. The transactions have a
  // request of their own.
  void OnBalanceResponse(const session::BalanceResponse& response);
  // May be called at any time: it does nothing while the screen is hidden or has no rectTransform.
  void RefreshContentFitter();

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(ProfileBalanceUI, (ui::BasePanelUI),
                      (balanceText, balanceNearText, statisticsUI, transactionsUI, rectTransform,
                       OnBalanceResponse, RefreshContentFitter))

}  // namespace zevrin::commerce::wallet

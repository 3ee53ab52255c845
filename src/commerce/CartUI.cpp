/*
 * Rebuilds the cart's rows from each answer of the backend and decides whether the cart can be
 * bought. The start of a request clears the rows, and its end clears again before adding new ones,
 * so rows are replaced and not updated. A group of one plot becomes a single row, a larger one a
 * foldable row that makes its own lines. A fold goes back to the cart through a callback, for the
 * outer layout depends on the height of its rows.
 */
#include "commerce/CartUI.h"

#include <cmath>

#include "commerce/Rows.h"
#include "engine/text/Format.h"
#include "ui/AppUIHelper.h"

namespace zevrin::commerce {

using engine::ToText;
using ui::AppUIHelper;

namespace {

// One test serves both the notice on a row and the purchase button, so the two can't disagree
// about a plot.
bool IsForSale(const map::Parcel& parcel) {
  return AppUIHelper::IsParcelStatusAllowedInCart(parcel.status_id);
}

}  // namespace

void SingleParcelCartLabel::Setup(const map::Parcel& parcel, engine::Ref<CartHandler> handler,
                                  bool isBold) {
  // Delete() sends this copy later, so the row doesn't need the answer it was made from to live
  // on.
  parcel_ = parcel;
  cartHandler_ = handler;
  const auto write = isBold ? AppUIHelper::CreateUSDTPriceTMProUGUI_Bold
                            : AppUIHelper::CreateUSDTPriceTMProUGUI_Regular;
  idText->text = "#" + ToText(parcel.id);
  priceText->text = write(ToText(parcel.price), ToText(parcel.price_sale));
  noLongerAvailable->SetActive(!IsForSale(parcel));
}

void GroupParcelCartLabel::WhenCreated() {
  revealButton->OnClick.Add(this, &GroupParcelCartLabel::Toggle);
  SetRevealed(true);
}

// The group's own layout is refreshed before the callback runs, because the cart measures the new
// height. The callback may still be empty when WhenCreated() calls this.
void GroupParcelCartLabel::SetRevealed(bool revealed) {
  isRevealed_ = revealed;
  elementsHolder->Owner().SetActive(revealed);
  arrowIcon->GetTransform().SetLocalRotation(engine::Quaternion::Euler(revealed ? 0 : 180, 0, 0));
  AppUIHelper::ForceRefresh(*layoutGroup);
  if (onRevealChanged_) onRevealChanged_();
}

void GroupParcelCartLabel::Setup(const CartListGroup& group, engine::Ref<CartHandler> handler,
                                 std::function<void()> onRevealChanged) {
  // Setup() may run again on the same row; without this the old lines would stay above the new
  // ones.
  RemoveRows(elements_);
  onRevealChanged_ = std::move(onRevealChanged);
  for (const auto& parcel : group.parcels) {
    auto& line = AddRow(singleLabelTemplate, *elementsHolder);
    line.Setup(parcel, handler, false);
    elements_.emplace_back(&line);
  }
  parcelsCountText->text = ToText(group.parcels.size());
  localizeStringEvent->SetArguments({ToText(group.parcels.size())});
  headerPriceText->text =
      AppUIHelper::CreateUSDTPriceTMProUGUI_Bold(ToText(group.total), ToText(group.total_sale));
  AppUIHelper::ForceRefresh(*layoutGroup);
}

void CartUI::SetPanel(bool isActive) {
  BasePanelUI::SetPanel(isActive);
  if (!isActive) notifElement->SetActive(false);
}

void CartUI::Clear() {
  RemoveRowsOf(*elementsHolder);
  hasParcels_ = false;
  elementsHolder->Owner().SetActive(false);
  EnablePurchase(false);
  totalText->text.clear();
}

void CartUI::OnCartListRequestFinished(const CartListResponse& response) {
  Clear();
  double total = 0, totalSale = 0;
  for (const auto& group : response.data) {
    // Each group is rounded down before it is added: 10.7 and 5.6 give 15, while rounding the sum
    // would give 16.
    total += std::floor(group.total);
    totalSale += std::floor(group.total_sale);
    AddLines(group);
  }
  engine::LogInfo("[CartUI] - refresh!", this);

  AppUIHelper::ForceRefresh(*layoutGroup);
  elementsHolder->Owner().SetActive(true);
  totalText->Owner().SetActive(hasParcels_);
  if (hasParcels_) {
    totalText->text = AppUIHelper::CreateUSDTPriceTMProUGUI_Bold(ToText(total), ToText(totalSale));
  }
  const bool isFilled = !response.data.empty();
  // all_of() is true for an empty list, so an answer without groups has to be ruled out
  // separately.
  EnablePurchase(isFilled && std::ranges::all_of(response.GetAllParcels(), IsForSale));
  notifElement->SetActive(isFilled && !IsPanelEnabled());
}

void CartUI::AddLines(const CartListGroup& group) {
  // A group without plots gets no row and leaves hasParcels_ as it is, which also decides whether
  // the total is shown.
  if (group.parcels.empty()) return;
  hasParcels_ = true;
  if (group.parcels.size() == 1) {
    AddRow(singleParcelLabelTemplate, *elementsHolder).Setup(group.parcels[0], cartHandler, true);
    return;
  }
  AddRow(groupParcelLabelTemplate, *elementsHolder)
      .Setup(group, cartHandler, [self = engine::Ref<CartUI>(this)] {
        if (self) self->RefreshContentFitter();
      });
}

void CartUI::EnablePurchase(bool enabled) {
  mainActionButton->interactable = enabled;
  purchasesElementsGroup->interactable = enabled;
}

void CartUI::RefreshContentFitter() {
  // A hidden cart is skipped.
  if (Owner().IsActiveInHierarchy()) engine::RebuildLayout(*elementsHolder);
}

}  // namespace zevrin::commerce

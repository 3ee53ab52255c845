/*
 * Builds the list of a person's orders and fills the panel with the details of one.
 * PurchaseTab::Setup() replaces all rows, and each OrderLabelUI keeps its order and refreshes the
 * details if the panel already shows that id. OrderItemUI fills the panel in steps: status, type,
 * then a line for each item. Both take status key, date and price from the same helpers, so list
 * and details agree.
 */
#include "commerce/PurchaseTab.h"

#include "commerce/Rows.h"
#include "engine/text/Format.h"
#include "engine/text/NumberFormat.h"
#include "engine/text/Texts.h"
#include "session/Constants.h"
#include "ui/AppConstants.h"
#include "ui/AppUIHelper.h"

namespace zevrin::commerce {

using engine::Format, engine::ToText;
using session::Constants;
using ui::AppConstants, ui::AppUIHelper;

namespace {

bool IsCancelled(const Order& order) {
  return order.status_id == Constants::ORDER_STATUS_EXPIRED ||
         order.status_id == Constants::ORDER_STATUS_PAID_CONFLICT;
}

/// Of the text that says how it stands; none for a status that isn't known.
const char* StatusKey(const Order& order) {
  // Has to be tested before IsCancelled(), which is true for this status as well.
  if (order.status_id == Constants::ORDER_STATUS_PAID_CONFLICT) return "paidinvain";
  if (IsCancelled(order)) return AppConstants::StatusCancelled;
  if (order.status_id == Constants::ORDER_STATUS_CREATED) return AppConstants::StatusCreated;
  return order.status_id == Constants::ORDER_STATUS_PAID ? AppConstants::StatusPaid : nullptr;
}

std::string DateOf(const Order& order) {
  // A date that can't be converted is shown as the backend sent it.
  return AppUIHelper::LocalDateText(order.created_at, AppUIHelper::DateFormatYears)
      .value_or(order.created_at);
}

const std::string& NameOf(const OrderItem& item, const Order& order) {
  // A product's name lies in the nested record, that of other things in the item itself.
  return order.type == "product" ? item.product.name : item.name;
}

std::string PriceOf(const Order& order) {
  return engine::FormatNumber(order.amount, "0.##");
}

/// "3 x " and the name of the first.
std::string CountedItems(const Order& order) {
  auto name = order.items.empty() ? "" : NameOf(order.items[0], order);
  // A name of 20 units stays whole, while one of 21 is cut to its first 19.
  if (engine::LengthInUnits(name) > 20) name = engine::PartInUnits(name, 0, 19);
  return Format("{0} x {1}", order.items.size(), name);
}

}  // namespace

void OrderItemListUI::Setup(const std::string& label, const std::string& price,
                            const std::string& measureKey, bool isParcel) {
  _parcelText->SetActive(isParcel);
  _label->text = label;
  _price->text = price;
  // A plot shows _parcelText in place of the measure.
  _measureText->Owner().SetActive(!isParcel);
  _stringEvent->SetEntry(measureKey);
  Owner().SetActive(true);
}

void OrderItemUI::Setup(const Order& order) {
  id_ = order.id;
  _orderId->text = ToText(order.id);
  // The panel is used again for each order, so the lines of the one before have to go first.
  RemoveRows(lines_);
  ShowStatus(order);
  _dateTime->text = DateOf(order);
  ShowType(order);
  for (const auto& item : order.items) AddLine(order, item);
  // ShowType() hides the lower part for a top-up, and without items it stays hidden. With items it
  // is shown, whatever the type, and gets the total.
  if (order.items.empty()) return;
  _lower->SetActive(true);
  _total->text = PriceOf(order);
}

void OrderItemUI::ShowStatus(const Order& order) {
  // Raised ahead of the return below, so an unknown status still reports false.
  OnPayable.Raise(order.status_id == Constants::ORDER_STATUS_CREATED);
  const char* key = StatusKey(order);
  if (!key) return;
  _stringEventStatus->SetEntry(key);
  _statusExpired->SetActive(IsCancelled(order));
}

void OrderItemUI::ShowType(const Order& order) {
  const bool isTopUp = order.type == "top-up";
  if (isTopUp) {
    _stringEventOrderName->SetEntry(AppConstants::Amount);
    _zvnTypeAmountText->text = ToText(order.zvn_amount);
  } else if (order.type == "parcel") {
    _stringEventOrderName->SetEntry(AppConstants::Parcels);
  } else if (order.type == "product") {
    _stringEventOrderName->SetEntry(AppConstants::Product);
  } else if (order.type == "nft") {
    _stringEventOrderName->SetEntry("");  // or the last order's name would come back
    _type->text = "NFTs";
  } else {
    return;
  }
  _zvnTypeAmount->SetActive(isTopUp);
  _lower->SetActive(!isTopUp);
}

void OrderItemUI::AddLine(const Order& order, const OrderItem& item) {
  // The new line goes under the template's own parent, beside it.
  auto& line = AddRow(_labelTemplate, *engine::Ref(_labelTemplate->GetTransform().Parent()));
  lines_.emplace_back(&line);
  // Only plots have a price in their line; other items show their amount, counted in pieces. Plot
  // 12 becomes "#12" with its price and sale price.
  if (order.type != "parcel") {
    return line.Setup(NameOf(item, order), ToText(item.amount), AppConstants::Pcs, false);
  }
  const auto price =
      AppUIHelper::CreateUSDTPriceTMProUGUI_Bold(ToText(item.price), ToText(item.price_sale));
  line.Setup("#" + ToText(item.parcel_id), price, "", true);
}

void OrderLabelUI::Setup(const Order& order) {
  order_ = order;
  if (_orderItemUI && _orderItemUI->Id() == order.id) ShowDetails();  // he may be reading them
  // An expired order, or one paid in vain, takes _expenseColor. A top-up keeps _incomeColor even
  // then.
  const bool isInVain = IsCancelled(order) && order.type != "top-up";
  for (const auto& label :
       {_idText, _dateText, _nameText, _cntXText, _cntXParcelText, _valueText, _valueTypeText}) {
    label->color = isInVain ? _expenseColor : _incomeColor;
  }
  const char* status = StatusKey(order);
  // A row can do without this text; the rest is filled all the same.
  if (_status) _status->SetEntry(status ? status : "");
  _idText->text = "#" + ToText(order.id);
  _dateText->text = DateOf(order);
  // For an unknown type, number, date, status and colour are set by now, but no price is written.
  if (!ShowWhat(order)) return;
  _valueText->text = PriceOf(order);
  _valueTypeText->text = "USDT";
}

// Answers whether the type is known. "ZVN" and "NFT" are written straight into _nameText with the
// localized text switched off, while plots and products switch it on.
bool OrderLabelUI::ShowWhat(const Order& order) {
  if (order.type == "top-up") {
    ShowFixedName("ZVN");
    _cntXText->text = Format("{0} x ZVN", order.zvn_amount);
  } else if (order.type == "nft") {
    ShowFixedName("NFT");
    _cntXText->text = CountedItems(order);
  } else if (order.type == "parcel") {
    // Sets no entry, unlike the branch for products, so the text keeps the one it has.
    _parcelEvent->SetEnabled(true);
    _cntXText->text = Format("{0} x ", order.items.size());
    // With three plots, _cntXText reads "3 x " and this text gets "3" as its argument.
    _cntXParcel->SetArguments({ToText(order.items.size())});
    _cntXParcel->Owner().SetActive(true);
  } else if (order.type == "product") {
    _parcelEvent->SetEnabled(true);
    _parcelEvent->SetEntry(AppConstants::Product);
    _cntXText->text = CountedItems(order);
  } else {
    return false;
  }
  return true;
}

void OrderLabelUI::ShowFixedName(const std::string& name) {
  _parcelEvent->SetEnabled(false);
  _nameText->text = name;
  _cntXParcel->Owner().SetActive(false);
}

void PurchaseTab::Setup(const OrdersResponse& response) {
  RemoveRows(elements_);
  for (const auto& order : response.data) {
    engine::LogInfo(Format("PurchaseTab: items:{0}", order.items.size()), this);
    // A top-up has an amount instead of items, so it alone gets a row without any.
    if (order.items.empty() && order.type != "top-up") continue;
    auto& label = AddRow(labelTemplate, *elementsHolder);
    label.Setup(order);
    engine::LogInfo(Format("PurchaseTab: create label for order:{0}", order.id), this);
    elements_.emplace_back(&label);
  }
  // Counts rows, not orders: two orders that were both skipped above still raise true.
  OnEmpty.Raise(elements_.empty());
}

}  // namespace zevrin::commerce

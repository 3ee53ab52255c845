#pragma once
#include "commerce/ZevOrdersRequest.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/LocalizedText.h"
#include "ui/BasePanelUI.h"

// The list of a person's orders, and the details of one.
namespace zevrin::commerce {

/// One thing that was ordered: a plot with its price, or something else with its number.
class OrderItemListUI : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> _parcelText;
  engine::Ref<engine::Label> _label, _price, _measureText;
  engine::Ref<engine::LocalizedText> _stringEvent;  // of the measure

  void Setup(const std::string& label, const std::string& price, const std::string& measureKey,
             bool isParcel);
};
BOOST_DESCRIBE_STRUCT(OrderItemListUI, (),
                      (_parcelText, _label, _price, _measureText, _stringEvent))

/// The details of an order.
class OrderItemUI : public engine::Component {
 public:
  engine::Ref<engine::Label> _orderId, _dateTime, _type, _zvnTypeAmountText, _total;
  engine::Ref<engine::SceneObject> _statusExpired, _zvnTypeAmount;
  engine::Ref<OrderItemListUI> _labelTemplate;  // its copies stand beside it
  engine::Ref<engine::SceneObject> _lower;      // holds the total
  engine::Ref<engine::LocalizedText> _stringEventStatus, _stringEventOrderName;
  engine::Event<bool> OnPayable;  // whether it is still to be paid
  engine::Event<int> OnPay;       // its id

  void Setup(const Order& order);
  int Id() const { return id_; }  // of the order that it shows
  void Pay() { OnPay.Raise(id_); }

 private:
  void ShowStatus(const Order& order);
  void ShowType(const Order& order);
  void AddLine(const Order& order, const OrderItem& item);

  std::vector<engine::Ref<OrderItemListUI>> lines_;
  int id_ = 0;
};
BOOST_DESCRIBE_STRUCT(OrderItemUI, (),
                      (_orderId, _dateTime, _type, _zvnTypeAmountText, _total, _statusExpired,
                       _zvnTypeAmount, _labelTemplate, _lower, _stringEventStatus,
                       _stringEventOrderName, OnPayable, OnPay, Pay))

/// An order in the list. Its button fills in the details.
class OrderLabelUI : public engine::Component {
 public:
  engine::Ref<engine::Label> _idText, _dateText, _nameText, _cntXText, _cntXParcelText, _valueText,
      _valueTypeText;
  engine::Ref<engine::LocalizedText> _parcelEvent;  // writes the name, for plots and products
  engine::Ref<engine::LocalizedText> _cntXParcel;   // is told how many plots
  engine::Ref<engine::LocalizedText> _status;       // may be missing
  engine::Ref<engine::Button> _button;
  engine::Ref<OrderItemUI> _orderItemUI;
  engine::Color _incomeColor, _expenseColor;  // the latter for what has come to nothing

  void Setup(const Order& order);

 protected:
  void WhenCreated() override { _button->OnClick.Add(this, &OrderLabelUI::ShowDetails); }

 private:
  /// Answers whether it knows that type of order.
  bool ShowWhat(const Order& order);
  void ShowFixedName(const std::string& name);
  void ShowDetails() { _orderItemUI->Setup(order_); }

  Order order_;
};
BOOST_DESCRIBE_STRUCT(OrderLabelUI, (),
                      (_idText, _dateText, _nameText, _cntXText, _cntXParcelText, _valueText,
                       _valueTypeText, _parcelEvent, _cntXParcel, _status, _button, _orderItemUI,
                       _incomeColor, _expenseColor))

/// Lists top-ups, and all other orders that have something in them.
class PurchaseTab : public ui::BasePanelUI {
 public:
  engine::Ref<engine::Transform> elementsHolder;
  engine::Ref<OrderLabelUI> labelTemplate;
  engine::Event<bool> OnEmpty;  // whether there is nothing to list

  void Setup(const OrdersResponse& response);

 private:
  std::vector<engine::Ref<OrderLabelUI>> elements_;
};
BOOST_DESCRIBE_STRUCT(PurchaseTab, (ui::BasePanelUI),
                      (elementsHolder, labelTemplate, OnEmpty, Setup))

}  // namespace zevrin::commerce

/*
 * A tap first moves the highlight within the button's group, then hands the way to pay to the
 * handler, and may start the purchase at once. Group and handler are both optional for a tap and
 * come from separate calls, in either order.
 */
#include "commerce/ZevPaymentButton.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::commerce {

void ZevPaymentButton::Setup(BasePaymentHandler& handler, PaymentType type) {
  if (type != PaymentType::BankCard) paymentType = type;
  handler_ = &handler;
  Listen();
}

void ZevPaymentButton::SetGroup(ZevPaymentButtonGroup& group) {
  group_ = &group;
  Listen();
}

/// Once: a tap must not buy twice.
void ZevPaymentButton::Listen() {
  actionButton->OnClick.Remove(this, &ZevPaymentButton::OnTap);
  actionButton->OnClick.Add(this, &ZevPaymentButton::OnTap);
}

void ZevPaymentButton::OnTap() {
  if (group_) group_->Choose(*this);
  if (!handler_) return;
  handler_->SetPaymentType(paymentType);
  if (IsBuyOnAction) handler_->RequestPayment();
}

void ZevPaymentButton::SetPaymentActive(bool active) {
  if (activeObjectsHolder) activeObjectsHolder->SetActive(active);
  if (inactiveObjectsHolder) inactiveObjectsHolder->SetActive(!active);
  if (colorChangeImage) colorChangeImage->color = active ? activeColor : inactiveColor;
}

void ZevPaymentButtonGroup::WhenCreated() {
  for (const auto& button : paymentButtons) {
    // Marks the handler's present choice before anyone taps; buttons that share its type light up
    // together.
    button->SetPaymentActive(button->paymentType == paymentHandler->paymentType);
    button->SetGroup(*this);
  }
}

void ZevPaymentButtonGroup::Choose(const ZevPaymentButton& chosen) {
  // Compares the buttons themselves, not their types, so the others go dark even if they share the
  // type.
  for (const auto& button : paymentButtons) button->SetPaymentActive(button == &chosen);
}

}  // namespace zevrin::commerce

#pragma once
#include "commerce/BasePaymentHandler.h"
#include "engine/ui/Button.h"

namespace zevrin::commerce {

class ZevPaymentButtonGroup;

/// Chooses a way to pay, and buys at once if it should.
class ZevPaymentButton : public engine::Component {
 public:
  PaymentType paymentType = PaymentType::BankCard;
  engine::Ref<engine::Button> actionButton;
  bool IsBuyOnAction = false;
  // Seen while its way is the chosen one, and while it isn't.
  engine::Ref<engine::SceneObject> activeObjectsHolder, inactiveObjectsHolder;
  engine::Ref<engine::Image> colorChangeImage;
  engine::Color activeColor, inactiveColor;

  /// Who hears of a tap. BankCard leaves the button's own way to pay.
  void Setup(BasePaymentHandler& handler, PaymentType type = PaymentType::BankCard);
  void SetGroup(ZevPaymentButtonGroup& group);
  void SetPaymentActive(bool active);

 private:
  void Listen();
  void OnTap();

  engine::Ref<BasePaymentHandler> handler_;
  engine::Ref<ZevPaymentButtonGroup> group_;
};
BOOST_DESCRIBE_STRUCT(ZevPaymentButton, (),
                      (actionButton, IsBuyOnAction, activeObjectsHolder, inactiveObjectsHolder,
                       colorChangeImage, activeColor, inactiveColor, SetPaymentActive))

/// Shows which one of several buttons was chosen.
class ZevPaymentButtonGroup : public engine::Component {
 public:
  std::vector<engine::Ref<ZevPaymentButton>> paymentButtons;
  engine::Ref<BasePaymentHandler> paymentHandler;

  void Choose(const ZevPaymentButton& chosen);

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(ZevPaymentButtonGroup, (), (paymentButtons, paymentHandler))

}  // namespace zevrin::commerce

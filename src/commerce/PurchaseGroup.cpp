/*
 * Writes the number of plots both as plain text and as the argument of a localized one.
 */
#include "commerce/PurchaseGroup.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::commerce {

void PurchaseLabel::Setup(const std::string& name, const std::string& price, bool isBold) {
  nameText->text = name;
  nameText->bold = isBold;
  priceText->text = price;
}

void PurchaseGroup::Setup(const std::string& name, int price, int parcelsCount) {
  mainPurchaseLabel->Setup(name, "<b>" + std::to_string(price) + "</b> USDT", true);
  parcelsCountText->text = std::to_string(parcelsCount);
  localizeStringEvent->SetArguments({std::to_string(parcelsCount)});
}

void PurchaseGroup::Toggle() {
  // Begins as false, so the first click reveals; holder and button picture both follow this flag.
  isRevealed_ = !isRevealed_;
  ItemsHolder().Owner().SetActive(isRevealed_);
  revealButtonSwitch->SwitchImage(isRevealed_);
}

}  // namespace zevrin::commerce

#pragma once
#include "engine/scene/Types.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/LocalizedText.h"

namespace zevrin::commerce {

/// A name and a price.
class PurchaseLabel : public engine::Component {
 public:
  engine::Ref<engine::Label> nameText, priceText;

  void Setup(const std::string& name, const std::string& price, bool isBold);
};
BOOST_DESCRIBE_STRUCT(PurchaseLabel, (), (nameText, priceText, Setup))

/// Gives an image one of two pictures.
class ButtonImageSwitch : public engine::Component {
 public:
  engine::Ref<engine::Image> image;
  engine::Ref<engine::Texture> imageOn, imageOff;

  void SwitchImage(bool on) { image->sprite = on ? imageOn : imageOff; }
};
BOOST_DESCRIBE_STRUCT(ButtonImageSwitch, (), (image, imageOn, imageOff, SwitchImage))

/// A price line for several plots, whose button unfolds what lies in its holder.
class PurchaseGroup : public engine::Component {
 public:
  engine::Ref<PurchaseLabel> mainPurchaseLabel;
  engine::Ref<engine::Button> revealButton;
  engine::Ref<ButtonImageSwitch> revealButtonSwitch;
  engine::Ref<engine::Label> parcelsCountText;
  engine::Ref<engine::Transform> purchasesGroupHolder;
  engine::Ref<engine::LocalizedText> localizeStringEvent;  // is told how many they are

  engine::Transform& ItemsHolder() const { return *purchasesGroupHolder; }
  void Setup(const std::string& name, int price, int parcelsCount);

 protected:
  void WhenCreated() override { revealButton->OnClick.Add(this, &PurchaseGroup::Toggle); }

 private:
  void Toggle();

  bool isRevealed_ = false;
};
BOOST_DESCRIBE_STRUCT(PurchaseGroup, (),
                      (mainPurchaseLabel, revealButton, revealButtonSwitch, parcelsCountText,
                       purchasesGroupHolder, localizeStringEvent, Setup))

}  // namespace zevrin::commerce

#pragma once
#include <functional>

#include "commerce/CartHandler.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/LocalizedText.h"
#include "ui/BasePanelUI.h"

namespace zevrin::commerce {

/// A plot in the cart, with a button that takes it out.
class SingleParcelCartLabel : public engine::Component {
 public:
  engine::Ref<engine::Label> idText, priceText;
  engine::Ref<engine::Button> deleteButton;
  engine::Ref<engine::SceneObject> noLongerAvailable;

  void Setup(const map::Parcel& parcel, engine::Ref<CartHandler> handler, bool isBold);

 protected:
  void WhenCreated() override { deleteButton->OnClick.Add(this, &SingleParcelCartLabel::Delete); }

 private:
  void Delete() { cartHandler_->DeleteParcel(parcel_); }

  engine::Ref<CartHandler> cartHandler_;
  map::Parcel parcel_;
};
BOOST_DESCRIBE_STRUCT(SingleParcelCartLabel, (),
                      (idText, priceText, deleteButton, noLongerAvailable))

/// Plots that have one price together. Their lines can be folded away.
class GroupParcelCartLabel : public engine::Component {
 public:
  engine::Ref<engine::RectTransform> elementsHolder;
  engine::Ref<engine::VerticalLayoutGroup> layoutGroup;
  engine::Ref<SingleParcelCartLabel> singleLabelTemplate;
  engine::Ref<engine::Label> headerPriceText, parcelsCountText;
  engine::Ref<engine::Button> revealButton;
  engine::Ref<engine::Graphic> arrowIcon;
  engine::Ref<engine::LocalizedText> localizeStringEvent;  // is told how many they are

  void Setup(const CartListGroup& group, engine::Ref<CartHandler> handler,
             std::function<void()> onRevealChanged);
  bool isRevealed() const { return isRevealed_; }
  void SetRevealed(bool revealed);

 protected:
  void WhenCreated() override;

 private:
  void Toggle() { SetRevealed(!isRevealed_); }

  std::vector<engine::Ref<SingleParcelCartLabel>> elements_;
  std::function<void()> onRevealChanged_;
  bool isRevealed_ = true;
};
BOOST_DESCRIBE_STRUCT(GroupParcelCartLabel, (),
                      (elementsHolder, layoutGroup, singleLabelTemplate, headerPriceText,
                       parcelsCountText, revealButton, arrowIcon, localizeStringEvent))

/// Lists the cart as the backend groups it. Nothing can be bought while the backend is asked, or
/// while one of the plots is no longer for sale. The scene leads the cart handler's events here.
class CartUI : public ui::BasePanelUI {
 public:
  engine::Ref<CartHandler> cartHandler;
  engine::Ref<SingleParcelCartLabel> singleParcelLabelTemplate;
  engine::Ref<GroupParcelCartLabel> groupParcelLabelTemplate;
  engine::Ref<engine::RectTransform> elementsHolder;
  engine::Ref<engine::VerticalLayoutGroup> layoutGroup;
  engine::Ref<engine::Label> totalText;
  engine::Ref<engine::Button> mainActionButton;
  engine::Ref<engine::SceneObject> notifElement;  // there is something in the closed cart
  engine::Ref<engine::CanvasGroup> purchasesElementsGroup;

  void OnCartListRequestStarted() { Clear(); }
  void OnCartListRequestFinished(const CartListResponse& response);
  void SetPanel(bool isActive) override;
  void Clear();
  bool HasParcels() const { return hasParcels_; }

 private:
  void AddLines(const CartListGroup& group);
  void EnablePurchase(bool enabled);
  void RefreshContentFitter();

  bool hasParcels_ = false;
};
BOOST_DESCRIBE_STRUCT(CartUI, (ui::BasePanelUI),
                      (cartHandler, singleParcelLabelTemplate, groupParcelLabelTemplate,
                       elementsHolder, layoutGroup, totalText, mainActionButton, notifElement,
                       purchasesElementsGroup, OnCartListRequestStarted, OnCartListRequestFinished,
                       Clear))

}  // namespace zevrin::commerce

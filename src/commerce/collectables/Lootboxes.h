#pragma once
#include "commerce/collectables/Gallery.h"
#include "commerce/collectables/LootboxRequests.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "ui/widgets/Sliding.h"

// The screen where lootboxes are bought and opened. Its scene wires which control sends what.

namespace zevrin::commerce::collectables {

/// Shows what the chosen number of boxes costs, and puts that number into the request.
class LootBoxZvnPricingInvoker : public engine::Component {
 public:
  engine::Ref<engine::Label> _count;   // holds how many
  engine::Ref<engine::Label> _amount;  // gets the tokens
  int Price = 0;
  engine::Ref<engine::Label> _equivalent;  // gets their worth in another currency, if wanted
  engine::Ref<engine::Label> _ratio;       // holds the worth of one
  engine::Ref<LootBoxBuyApiRequest> lootBoxBuyApiRequest;

  void InvokeCountChanges();
};
BOOST_DESCRIBE_STRUCT(LootBoxZvnPricingInvoker, (),
                      (_count, _amount, Price, _equivalent, _ratio, lootBoxBuyApiRequest,
                       InvokeCountChanges))

/// Asks for the pools again and again, and offers the first that has boxes left.
class ZevLootboxPool : public engine::Component {
 public:
  float updatePoolSecondsInterval = 15;
  engine::Ref<LootboxPoolsGetRequest> lootboxPollsGetRequest;
  engine::Ref<ui::widgets::AutoFillAmountSlider> autoFillAmountSlider;  // beginning at 1
  engine::Ref<LootBoxZvnPricingInvoker> invoker;
  engine::Ref<LootBoxBuyApiRequest> lootBoxBuyApiRequest;
  engine::Ref<engine::Label> maxText;
  engine::Event<bool> OnPoolsEmpty;  // also after a failure; what was offered then stays

  void UpdatePoolWithDelay() { CallLater(&ZevLootboxPool::UpdatePool, 1); }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { ListenToRequest(false); }

 private:
  void ListenToRequest(bool listens);
  void UpdatePool() { lootboxPollsGetRequest->Send(); }
  engine::Routine Poll();
  void OnPools(const GetLootBoxPoolsResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
  void Offer(const LootBoxPools& pool);
  void SetMost(int boxes);

  engine::RunningRoutine polling_;
};
BOOST_DESCRIBE_STRUCT(ZevLootboxPool, (),
                      (updatePoolSecondsInterval, lootboxPollsGetRequest, autoFillAmountSlider,
                       invoker, lootBoxBuyApiRequest, maxText, OnPoolsEmpty, UpdatePoolWithDelay))

/// Tells people how a purchase of boxes went.
class ZevLootboxBuy : public engine::Component {
 public:
  engine::Ref<LootBoxBuyApiRequest> lootBoxBuyApiRequest;

 protected:
  void WhenEnabled() override { ListenToRequest(true); }
  void WhenDisabled() override { ListenToRequest(false); }

 private:
  void ListenToRequest(bool listens);
  void OnAnswer(const LootBoxBuyResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(ZevLootboxBuy, (), (lootBoxBuyApiRequest))

/// Shows a box, and then what was in it. Any piece of it but its rectangle may be missing.
class LootBoxItemPopup : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> CenterImage, LeftImage;  // with the box, with the reward
  engine::Ref<engine::RectTransform> thisTransform;
  engine::Ref<engine::Label> title, date;
  engine::Ref<engine::SceneObject> youGotText;
  engine::Ref<engine::Label> prize;
  engine::Ref<engine::SceneObject> OpenAnotherText, Scroll;
  engine::Ref<engine::Button> openButton;  // has the OpenLootBoxRequest on its object
  engine::Ref<engine::Button> buyButton;
  float width = 420;
  float longHeight = 280;   // with the box
  float shortHeight = 205;  // with the reward

  const std::optional<LootBoxItem>& displayedItem() const { return _displayedItem; }
  void SetLootBoxItem(const LootBoxItem& item);
  void ShowReward(const std::string& rewardID);

 private:
  void TakeForm(bool hasReward);

  std::optional<LootBoxItem> _displayedItem;
};
BOOST_DESCRIBE_STRUCT(LootBoxItemPopup, (),
                      (CenterImage, LeftImage, thisTransform, title, date, youGotText, prize,
                       OpenAnotherText, Scroll, openButton, buyButton, width, longHeight,
                       shortHeight, SetLootBoxItem, ShowReward))

/// A button for each box that is still closed.
class LootBoxesGallery : public Gallery {
 public:
  engine::Ref<engine::SceneObject> galleryElementTemplate;
  engine::Ref<LootBoxItemPopup> lootBoxItemPopup;

  void CreateGalleryFromCollection(const std::vector<LootBoxItem>& items);
};
BOOST_DESCRIBE_STRUCT(LootBoxesGallery, (),
                      (galleryElementTemplate, lootBoxItemPopup, CreateGalleryFromCollection))

/// Shows the reward when a box has been opened, unless the person is looking at another one by now.
class ZevLootbox : public engine::Component {
 public:
  engine::Ref<OpenLootBoxRequest> openLootBoxRequest;
  engine::Ref<LootBoxItemPopup> lootBoxItemPopup;

 protected:
  void WhenEnabled() override { ListenToRequest(true); }
  void WhenDisabled() override { ListenToRequest(false); }

 private:
  void ListenToRequest(bool listens);
  void OnOpened(const LootBoxOpenResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(ZevLootbox, (), (openLootBoxRequest, lootBoxItemPopup))

}  // namespace zevrin::commerce::collectables

/*
 * Runs the lootbox screens, from choosing a pool to showing what was in a box. The pool component
 * asks again at an interval and hands price, id and limit to the invoker, the purchase request and
 * the slider; the invoker writes the chosen count into that same request. On the other side, a
 * click in the gallery fills the popup, which gives the box's id to the request that opens it.
 * ZevLootbox then shows the flower there when the answer comes.
 */
#include "commerce/collectables/Lootboxes.h"

#include <cmath>

#include "engine/scene/Listen.h"
#include "engine/scene/Shown.h"
#include "engine/text/Format.h"
#include "ui/ClickRelay.h"
#include "ui/ShownNumber.h"

namespace zevrin::commerce::collectables {

using engine::Format, engine::LogInfo, engine::Ref, engine::WebResult;

namespace {

std::string NameOf(const LootBoxItem& box) {
  return "Lootbox #" + std::to_string(box.id);
}

}  // namespace

void LootBoxZvnPricingInvoker::InvokeCountChanges() {
  const auto shown = ui::ShownNumber::In(*_count);
  const auto count = engine::ParseNumber<int>(shown ? ToText(*shown) : "");
  // Text that holds no whole number leaves both the shown total and the order as they were.
  if (!count) return;
  // The count is widened before the multiplication: 100000 boxes at 50000 make 5000000000, more
  // than 32 bits hold.
  const auto tokens = std::int64_t{*count} * Price;
  _amount->text = std::to_string(tokens);
  // The order takes its amount from the same number as the total, so what is shown and what is
  // bought agree.
  lootBoxBuyApiRequest->Amount = *count;
  if (!_equivalent) return;
  const auto ratio = wallet::PriceIn(*_ratio);  // it may be still to come
  const float worth = static_cast<float>(ratio.value_or(0)) * static_cast<float>(tokens);
  // Without a rate the text is cleared, as a worth of 0 would mislead. With a rate of 0.02, 450
  // tokens are worth 9.
  _equivalent->text = ratio ? Format(engine::Culture::Current(), "{0}", worth) : "";
}

void ZevLootboxPool::WhenEnabled() {
  // Listening starts before the first request, so that its answer isn't missed.
  ListenToRequest(true);
  UpdatePool();
  // The component can be enabled again while its loop still runs; a second loop would double the
  // requests.
  if (!polling_.IsRunning()) polling_ = StartRoutine(Poll());
}

void ZevLootboxPool::ListenToRequest(bool listens) {
  if (!lootboxPollsGetRequest) return;
  engine::Listen(listens, lootboxPollsGetRequest->onSuccess, this, &ZevLootboxPool::OnPools);
  engine::Listen(listens, lootboxPollsGetRequest->onError, this, &ZevLootboxPool::OnError);
}

engine::Routine ZevLootboxPool::Poll() {
  for (;;) {
    // The wait comes first because WhenEnabled has just asked.
    co_await engine::Delay(updatePoolSecondsInterval);
    UpdatePool();
  }
}

void ZevLootboxPool::OnPools(const GetLootBoxPoolsResponse& response) {
  const auto& pools = response.data;
  LogInfo(Format("[ZevLootboxPool]: Get pool success with length: {0}", pools.size()), this);
  // The first pool with boxes left wins: of 0, 12 and 5 it is the one with 12.
  const auto pool = std::ranges::find_if(
      pools, [](const LootBoxPools& pool) { return pool.loot_box_round.current_amount != 0; });
  if (pool != pools.end()) Offer(*pool);
  // Raised with false too, so that a notice of empty pools can go away again. By then the new
  // offer is in place.
  OnPoolsEmpty.Raise(pool == pools.end());
  if (pool == pools.end()) LogInfo("[ZevLootboxPool]: All pools are empty", this);
}

void ZevLootboxPool::Offer(const LootBoxPools& pool) {
  const int left = pool.loot_box_round.current_amount;
  SetMost(left);
  invoker->Price = pool.cost;
  maxText->text = std::to_string(left);
  lootBoxBuyApiRequest->ID = std::to_string(pool.id);
  LogInfo(Format("[ZevLootboxPool]: sets current pool to: {0}", pool.id), this);
}

/// The number that has been chosen stays.
void ZevLootboxPool::SetMost(int boxes) {
  auto& slider = *autoFillAmountSlider;
  // It counts in hundreds from 1, and rounds down: a little more, so that it gets there.
  constexpr float kLittle = 0.01f;
  // For 12 boxes this is 11.01. A slider at its end gives 11 after rounding down, and counting
  // from 1 makes that 12; with a plain 11, a rounding error could leave it at 10.
  const float most = static_cast<float>(boxes - 1) + kLittle;
  // The old limit is needed to work out what was chosen, so it is taken out in the same step that
  // stores the new one.
  const float before = 100 * std::exchange(slider.maxValue, most / 100);
  // Without an earlier limit there is no choice to keep, and with the same limit the slider
  // already stands right.
  if (before <= 0 || before == most) return;
  const float chosen = std::floor(slider.scrollbar->Value() * before);
  // With 12 boxes, a slider at 0.5 means 5, the sixth box. If there are now 20, it moves to 5.01 /
  // 19.01, which still gives 5. If only 4 are left, the result passes 1 and is held there, which
  // chooses all 4.
  slider.scrollbar->SetValue(std::min((chosen + kLittle) / most, 1.0f));
}

void ZevLootboxPool::OnError(WebResult result, const std::string& error) {
  LogInfo(Format("[ZevLootboxPool]: Get pool Error type: {0}! message: {1}", result, error), this);
  // For listeners a failed read looks like empty pools. The pool offered before stays set in the
  // request and the slider.
  OnPoolsEmpty.Raise(true);
}

void ZevLootboxBuy::ListenToRequest(bool listens) {
  if (!lootBoxBuyApiRequest) return;
  engine::Listen(listens, lootBoxBuyApiRequest->onSuccess, this, &ZevLootboxBuy::OnAnswer);
  engine::Listen(listens, lootBoxBuyApiRequest->onError, this, &ZevLootboxBuy::OnError);
}

void ZevLootboxBuy::OnAnswer(const LootBoxBuyResponse& response) {
  LogInfo("[ZevLootboxBuy]: Buy lootbox success with result: " + response.data.result, this);
  lootBoxBuyApiRequest->TellOfSuccess();
}

void ZevLootboxBuy::OnError(WebResult result, const std::string& error) {
  LogInfo(Format("[ZevLootboxBuy]: Buy lootbox Error type: {0}! message: {1}", result, error),
          this);
}

void LootBoxItemPopup::SetLootBoxItem(const LootBoxItem& item) {
  Owner().SetActive(true);
  _displayedItem = item;
  // The popup may still show the reward of the box before, so it goes back to its closed form
  // first.
  TakeForm(false);
  if (date) ShowDate(*date, item.created_at, "dd MMM yyyy, H:mm");
  if (title) title->text = NameOf(item);
  // The request that opens a box sits on the button's own object. It gets the id here, so the
  // button opens the box that is shown.
  if (openButton) Ref(openButton->Owner().Get<OpenLootBoxRequest>())->ID = std::to_string(item.id);
  engine::SetShown(buyButton, false);
}

void LootBoxItemPopup::ShowReward(const std::string& rewardID) {
  TakeForm(true);
  // ShowDate switches the label on again when the next box is set.
  engine::SetShown(date, false);
  if (prize) prize->text = "Flower #" + rewardID;
}

// Each part is set in both directions, so that changing the form leaves nothing of the other one
// behind.
void LootBoxItemPopup::TakeForm(bool hasReward) {
  thisTransform->SetSizeDelta({width, hasReward ? shortHeight : longHeight});
  engine::SetShown(CenterImage, !hasReward);
  engine::SetShown(openButton, !hasReward);
  engine::SetShown(prize, hasReward);
  for (const auto& piece : {LeftImage, youGotText, OpenAnotherText, Scroll}) {
    engine::SetShown(piece, hasReward);
  }
}

void LootBoxesGallery::CreateGalleryFromCollection(const std::vector<LootBoxItem>& items) {
  Clear();
  for (const auto& box : items) {
    if (box.is_opened == 1) continue;
    if (auto* button = AddElement(*galleryElementTemplate, NameOf(box)).Get<engine::Button>()) {
      // The box is copied into the handler, since the list it comes from needn't exist any more at
      // the click.
      ui::ClickRelay::Add(*button, this, [this, box] { lootBoxItemPopup->SetLootBoxItem(box); });
    }
  }
}

void ZevLootbox::ListenToRequest(bool listens) {
  if (!openLootBoxRequest) return;
  engine::Listen(listens, openLootBoxRequest->onSuccess, this, &ZevLootbox::OnOpened);
  engine::Listen(listens, openLootBoxRequest->onError, this, &ZevLootbox::OnError);
}

void ZevLootbox::OnOpened(const LootBoxOpenResponse& response) {
  LogInfo(Format("[ZevLootbox]: Zev open request opened: {0}", response.data.id), this);
  const auto& shown = lootBoxItemPopup->displayedItem();
  // The person may have turned to another box in the meantime. If box 7 was sent and 8 is shown,
  // the popup stays as it is, or the flower would seem to come from 8.
  const bool isAnother = shown && std::to_string(shown->id) != openLootBoxRequest->SentID();
  if (!isAnother) lootBoxItemPopup->ShowReward(std::to_string(response.data.id));
}

void ZevLootbox::OnError(WebResult result, const std::string& error) {
  LogInfo(
      Format("[ZevLootbox]: ZevLootbox open request Error type:{0}! message:{1}", result, error),
      this);
}

}  // namespace zevrin::commerce::collectables

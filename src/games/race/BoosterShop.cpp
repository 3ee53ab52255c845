/*
 * Keeps an order's counts and totals in the texts that show them, and sends the order's purchases.
 * A counter reads its number back from the text, adds to it and writes it again; the price comes
 * from its GetBoostersRequest, which must have read it first. The manager compares the shown cost
 * with the balance and then sends each listed request.
 */
#include "games/race/BoosterShop.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "ui/ShownNumber.h"

namespace zevrin::games::race {

using engine::LogWarning, engine::Ref;

namespace {

/// Wide enough to add to whatever somebody has typed.
std::int64_t NumberIn(const std::string& text) {
  return engine::ParseNumber<int>(text).value_or(0);
}

std::int64_t NumberIn(const engine::Label& label) {
  return NumberIn(ToText(ui::ShownNumber::In(label).value_or(0)));
}

}  // namespace

void PostBoostersRequestsManager::AddRequestToList(Ref<PostBoostersApiRequest> request) {
  PostBoostersApiRequestsList.push_back(request);
}

void PostBoostersRequestsManager::RemoveRequestFromList(Ref<PostBoostersApiRequest> request) {
  // Takes out the first match only, so a request added twice stays listed once. One that isn't
  // listed changes nothing.
  auto& list = PostBoostersApiRequestsList;
  const auto found = std::find(list.begin(), list.end(), request);
  if (found != list.end()) list.erase(found);
}

void PostBoostersRequestsManager::SendAllRequests() {
  if (!IsActiveAndEnabled()) {
    return LogWarning("Boosters buy requests inactive. Not in gaming mode?");
  }
  // Checked before the balance, so an order repeated too early raises no event.
  if (std::ranges::any_of(PostBoostersApiRequestsList,
                          [](const auto& request) { return request && request->IsBusy(); })) {
    return LogWarning("[PostBoostersRequestsManager] The last order is still under way");
  }
  // A cost that can't be read stops the order, where the counters below would take it for 0.
  const auto cost = ui::ShownNumber::In(*_currentCost);
  if (!cost) return LogWarning("[PostBoostersRequestsManager] parse error");
  if (_zvnAmount->Get() < engine::ParseNumber<float>(ToText(*cost)).value_or(0)) {
    LogWarning("[PostBoostersRequestsManager] not enough ZVN");
    return OnNotEnoughZVN.Raise();
  }
  const auto order = PostBoostersApiRequestsList;  // their listeners may change the list
  for (const auto& request : order) {
    if (request) request->Send();
  }
  OnSuccessAllRequestSend.Raise();
}

void BoostersCounter::IncreaseBoostersCount(int number) {
  const auto count = NumberIn(_boostersCount->Text()) + number;
  engine::LogInfo(
      engine::Format("[BoostersCounter] newValue = {0} _boostersCount.text = {1} number = {2}",
                     count, _boostersCount->Text(), number));
  _boostersCount->SetText(engine::ToText(count));
  // Hiding the badge makes IsFirst() true again. From "3", adding -3 writes "0" and hides it, so
  // the next "AtFirst" call counts once more.
  if (count < 1) _boostersCountTemplate->SetActive(false);
}

void BoostersCounter::IncreaseBoostersCountAtFirst(int number) {
  if (IsFirst()) IncreaseBoostersCount(number);
}

void BoostersCounter::IncreaseBoostersCountAtFirstFree(int number) {
  if (!IsFirst()) return;
  IncreaseBoostersCount(number);
  OnFreeBoostersAdd.Raise();
}

void BoostersCounter::IncreaseNewTotalPriceAtFirst() {
  if (IsFirst()) IncreaseNewTotalPrice();
}

void BoostersCounter::ChangeTotal(int pieces) {
  const auto& booster = _getBoostersRequest->BoosterInfoVar;
  if (!booster) return LogWarning("[BoostersCounter] The price is not known yet");
  // At a price of 10 and a total of "20", -1 piece leaves 10 and the object stays; another -1
  // gives 0 and hides it.
  const auto total = NumberIn(*_totalAmountPrice) + std::int64_t{pieces} * booster->price;
  _totalAmountPrice->text = engine::ToText(total);
  if (pieces > 0) {
    _priseObject->SetActive(true);
  } else if (total == 0) {
    _priseObject->SetActive(false);
  }
}

}  // namespace zevrin::games::race

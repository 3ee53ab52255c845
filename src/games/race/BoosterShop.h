#pragma once
#include "engine/scene/SharedVariable.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "games/race/BoosterRequests.h"

namespace zevrin::games::race {

/// An order of boosters: sends all its purchases, if the balance pays for them. None is sent again
/// before all of them have been answered.
class PostBoostersRequestsManager : public engine::Component {
 public:
  inline static engine::Ref<PostBoostersRequestsManager> Instance;  // last switched on

  std::vector<engine::Ref<PostBoostersApiRequest>> PostBoostersApiRequestsList;
  engine::Ref<engine::Label> _currentCost;
  engine::Ref<engine::SharedFloat> _zvnAmount;  // the balance
  engine::Event<> OnNotEnoughZVN;
  engine::Event<> OnSuccessAllRequestSend;  // before any answer

  void AddRequestToList(engine::Ref<PostBoostersApiRequest> request);
  void RemoveRequestFromList(engine::Ref<PostBoostersApiRequest> request);
  void SendAllRequests();

 protected:
  void WhenEnabled() override { Instance = this; }
};
BOOST_DESCRIBE_STRUCT(PostBoostersRequestsManager, (),
                      (PostBoostersApiRequestsList, _currentCost, _zvnAmount, OnNotEnoughZVN,
                       OnSuccessAllRequestSend, AddRequestToList, RemoveRequestFromList,
                       SendAllRequests))

/// Counts how many of a booster are in an order, and adds their price to its total. Both live in
/// their texts; one that is no whole number counts as 0. "AtFirst": only while the badge is hidden.
class BoostersCounter : public engine::Component {
 public:
  engine::Ref<engine::InputField> _boostersCount;
  engine::Ref<engine::SceneObject> _boostersCountTemplate;  // the badge; the scene shows it
  engine::Ref<engine::Label> _totalAmountPrice;
  engine::Ref<engine::SceneObject> _priseObject;  // shown while there is a total
  engine::Ref<GetBoostersRequest> _getBoostersRequest;
  engine::Event<> OnFreeBoostersAdd;

  void IncreaseBoostersCount(int number);
  void IncreaseBoostersCountAtFirst(int number);
  void IncreaseBoostersCountAtFirstFree(int number);
  // These do nothing while the price is unknown.
  void IncreaseNewTotalPrice() { ChangeTotal(1); }
  void IncreaseNewTotalPriceAtFirst();
  void DecreaseNewTotalPrice() { ChangeTotal(-1); }

 private:
  bool IsFirst() const { return !_boostersCountTemplate->IsActive(); }
  void ChangeTotal(int pieces);
};
BOOST_DESCRIBE_STRUCT(BoostersCounter, (),
                      (_boostersCount, _boostersCountTemplate, _totalAmountPrice, _priseObject,
                       _getBoostersRequest, OnFreeBoostersAdd, IncreaseBoostersCount,
                       IncreaseBoostersCountAtFirst, IncreaseBoostersCountAtFirstFree,
                       IncreaseNewTotalPrice, IncreaseNewTotalPriceAtFirst, DecreaseNewTotalPrice))

}  // namespace zevrin::games::race

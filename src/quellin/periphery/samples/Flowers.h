#pragma once
#include <boost/describe/class.hpp>
#include <boost/describe/enum.hpp>
#include <cstdint>
#include <vector>

#include "engine/physics/LayerMask.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "quellin/periphery/samples/Gestures.h"

namespace quellin::bridge {
class QuellinBridge;
}

namespace quellin::periphery::samples {

/// A number that everybody shares. Others change it by commands to whoever decides over it.
class Counter : public engine::Component {
 public:
  int count = 0;  // replicates
  engine::Event<int> CounterChanged;

  void AddOne() { SetTo(count + 1); }
  void ResetToZero() { SetTo(0); }
  void SetTo(int newValue);
  void OnValueSyncedRemotely(int /*oldValue*/, int newValue) { CounterChanged.Raise(newValue); }
};
BOOST_DESCRIBE_STRUCT(Counter, (), (count, CounterChanged, AddOne, ResetToZero, SetTo))

enum class FlowerState { Uninitialised, Bud, Flower, Wilted };
BOOST_DESCRIBE_ENUM(FlowerState, Uninitialised, Bud, Flower, Wilted)

/// Buds, blooms and wilts by each client's own wall clock: only when it was planted travels.
class Flower : public engine::Component {
 public:
  FlowerState state = FlowerState::Uninitialised;
  std::uint32_t timePlanted = 0;                          // seconds since 1970; replicates
  std::uint32_t timespanToBloom = 5, timespanToWilt = 5;  // seconds, one after the other
  std::vector<engine::Ref<engine::SceneObject>> parts;    // its look as bud, flower and wilted
  engine::Ref<engine::ParticleSystem> sparks, pollen;
  engine::Ref<engine::Image> pieChart;  // how far the present state has come
  engine::Ref<engine::SceneObject> canvas;

  /// Where it is made.
  void Plant();
  /// Everywhere else, when the time arrives.
  void SetInitialState(std::uint32_t oldValue, std::uint32_t newValue);
  void ChangeState(FlowerState newState, bool instantly);

  bool HasToBloom() const;
  bool HasToWilt() const;
  float ProgressToBloom() const;
  float ProgressToWilt() const;

  /// Ends somebody else's flower, once he has handed it over.
  void DestroyRemote();

 protected:
  void EachFrame() override;

 private:
  void DestroyThis();
};
BOOST_DESCRIBE_STRUCT(Flower, (),
                      (state, timePlanted, timespanToBloom, timespanToWilt, parts, sparks, pollen,
                       pieChart, canvas, Plant, DestroyRemote))

/// Keeps count of the flowers of its scene, with the Counter there, and removes them.
class FlowersHandler : public engine::Component {
 public:
  int maxFlowers = 30;
  engine::Ref<engine::Label> flowersCountText;

  /// Before one is planted: counts it, or makes room for it.
  void AddFlower();
  void RemoveOldestFlower();
  void RemoveFlower(engine::Ref<Flower> flower);
  void RemoveFlowerObjects();  // all; the count stays
  void ClearFlowersFromUI();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnLiveQuerySynced();
  void OnCounterChanged(int newValue);
  void OnDisconnect();
  void TellCounter(void (Counter::*command)());

  engine::Ref<bridge::QuellinBridge> bridge_;
  engine::Ref<Counter> counter_;  // none before the room is known
};
BOOST_DESCRIBE_STRUCT(FlowersHandler, (),
                      (maxFlowers, flowersCountText, AddFlower, RemoveOldestFlower, RemoveFlower,
                       RemoveFlowerObjects, ClearFlowersFromUI))

/// On a character: holding the button shows where a flower would go, letting go plants it.
class Plant : public engine::Component {
 public:
  engine::Ref<engine::InputAction> plantAction;
  engine::Ref<engine::Animator> animator;
  engine::Ref<sync::QuellinSync> sync;  // may be none
  engine::Ref<engine::Transform> plantPosition;
  engine::Ref<engine::SceneObject> plantTemplate;  // has a Flower
  engine::Ref<engine::Transform> flowerPreview, bulbPreview;
  engine::LayerMask groundLayer;
  engine::Color regular{0.37f, 0.68f, 0, 0.29f}, blocked{0.67f, 0.18f, 0, 0.29f};

 protected:
  void WhenEnabled() override;
  void WhenStarted() override { SetPreviewing(false); }
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  void Press() { SetPreviewing(true); }
  void Release();
  void SetPreviewing(bool previewing);

  bool isPreviewing_ = false;
  bool hasSpot_ = false;  // in the last frame of this preview
};
BOOST_DESCRIBE_STRUCT(Plant, (),
                      (plantAction, animator, sync, plantPosition, plantTemplate, flowerPreview,
                       bulbPreview, groundLayer, regular, blocked))

}  // namespace quellin::periphery::samples

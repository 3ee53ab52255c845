#pragma once
#include "engine/scene/Types.h"
#include "engine/ui/Label.h"

namespace zevrin::commerce::coins {

/// A coin that can be picked up once. It doesn't notice that itself: the scene or a manager calls
/// Collect(). What hides it afterwards is the state "Collect" of its animator, or the scene.
class CoinCollect : public engine::Component {
 public:
  engine::Ref<engine::Label> valueText;  // says what it was worth
  engine::Event<CoinCollect*> onCollected;

  /// Switches it off, and does nothing while it is.
  void Collect();
  bool wasCollected() const { return _wasCollected; }
  /// Plays "Collect" and shows "+5". Nothing is seen without an animator.
  void ShowReward(int amount);

 private:
  bool _wasCollected = false;
};
BOOST_DESCRIBE_STRUCT(CoinCollect, (), (valueText, onCollected, Collect))

/// Shows a reward of 1 for each coin that it is told of. It knows no backend.
class CoinHolder : public engine::Component {
 public:
  void OnCoinCollected(CoinCollect* coin);
  void OnReward(CoinCollect* coin, int amount) { engine::Ref(coin)->ShowReward(amount); }

 protected:
  explicit CoinHolder(const char* logTag = "[VantoriaCollectableCoins] ") : logTag_(logTag) {}

 private:
  const char* logTag_;
};
BOOST_DESCRIBE_STRUCT(CoinHolder, (), (OnCoinCollected, OnReward))

/// The holder of a ZevBaseCoinsManager: its children are the coins.
class BaseCollectableCoins : public CoinHolder {};
BOOST_DESCRIBE_STRUCT(BaseCollectableCoins, (CoinHolder), ())

/// For scenes that wire coins to it themselves.
class VantoriaCollectableCoins : public CoinHolder {};
BOOST_DESCRIBE_STRUCT(VantoriaCollectableCoins, (CoinHolder), ())

/// The holder of a ZevModvikCoinsManager.
class ModvikCollectableCoins : public CoinHolder {
 public:
  ModvikCollectableCoins() : CoinHolder("[ModvikCollectableCoins] ") {}
};
BOOST_DESCRIBE_STRUCT(ModvikCollectableCoins, (CoinHolder), ())

}  // namespace zevrin::commerce::coins

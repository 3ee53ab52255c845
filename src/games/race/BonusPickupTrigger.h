#pragma once
#include "games/LocalPlayerTrigger.h"

namespace zevrin::games::race {

/// Gives the player who comes by an effect to carry along. A new one takes the place of an older
/// one of the same name.
class BonusPickupTrigger : public LocalPlayerTrigger {
 public:
  engine::Ref<engine::SceneObject> bonusEffectTemplate;  // none: no effect
  engine::Event<> onPickup;

 protected:
  void WhenPlayerEntered(engine::Collider& player) override;
};
BOOST_DESCRIBE_STRUCT(BonusPickupTrigger, (), (bonusEffectTemplate, onPickup))

}  // namespace zevrin::games::race

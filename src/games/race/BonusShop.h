#pragma once
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::games::race {

/// Marks an object as a bonus.
class BonusBehaviour : public engine::Component {};
BOOST_DESCRIBE_STRUCT(BonusBehaviour, (), ())

/// The bonuses that a course has to give.
class BonusShop : public engine::Component {
 public:
  std::vector<engine::Ref<engine::SceneObject>> bonusTemplates;
};
BOOST_DESCRIBE_STRUCT(BonusShop, (), (bonusTemplates))

}  // namespace zevrin::games::race

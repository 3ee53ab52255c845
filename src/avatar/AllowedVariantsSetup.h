#pragma once
#include <vector>

#include "engine/scene/SharedVariable.h"
#include "engine/scene/Types.h"

namespace zevrin::avatar {

/// Says whether the chosen variant of a part is among those that go with the rest.
class AllowedVariantsSetup : public engine::Component {
 public:
  engine::Event<> OnAllowed;  // each time
  engine::Event<> OnBlocked;  // only when it was allowed before
  engine::Ref<engine::SharedInt> Variable;
  std::vector<int> allowedVariants;
  bool isBlocked = false;

  void UpdateBlock();
};
BOOST_DESCRIBE_STRUCT(AllowedVariantsSetup, (),
                      (OnAllowed, OnBlocked, Variable, allowedVariants, isBlocked, UpdateBlock))

}  // namespace zevrin::avatar

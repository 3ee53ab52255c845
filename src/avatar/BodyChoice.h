#pragma once
#include <vector>

#include "engine/scene/SharedVariable.h"
#include "engine/scene/Types.h"

namespace zevrin::avatar {

/// Changes somebody's body, and nothing else: a space may have a wardrobe that hears of it and
/// keeps clothes for each body.
class BodyChoice : public engine::Component {
 public:
  engine::Ref<engine::SharedInt> body;
  std::vector<engine::Ref<engine::SharedInt>> clothes;  // that he keeps on

  void Choose(int chosen);
};
BOOST_DESCRIBE_STRUCT(BodyChoice, (), (body, clothes, Choose))

}  // namespace zevrin::avatar

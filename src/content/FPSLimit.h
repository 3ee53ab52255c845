#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::content {

/// So many frames a second, from when it is enabled.
class FPSLimit : public engine::Component {
 public:
  int targetFrameRate = 60;

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(FPSLimit, (), (targetFrameRate))

}  // namespace zevrin::content

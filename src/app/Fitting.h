#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "engine/scene/SceneObject.h"

namespace zevrin::app {

/// Lets the player see himself from the front, near by and in good light, to choose his clothes.
class Fitting : public engine::Component {
 public:
  /// Looks at him from there, too, for who sees from his own eyes. May be none.
  engine::Ref<engine::Transform> mirror;

 protected:
  void WhenEnabled() override;
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  void FitView();
  void FacePlayer();
  void LookForRoom();

  engine::Ref<engine::SceneObject> camera_;
  std::optional<engine::Quaternion> look_;  // if he has turned round for it
};
BOOST_DESCRIBE_STRUCT(Fitting, (), (mirror))

}  // namespace zevrin::app

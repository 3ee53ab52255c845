#pragma once
#include <string>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::app {

/// Stands in for a large screen, whose template is read when somebody first asks for it.
class ScreenOnDemand : public engine::Component {
 public:
  std::string key;          // "templates/Wallet"
  bool startsAnew = false;  // each time, also when it has only been hidden

  /// A copy of the template, below its own object.
  void Open();
  /// The next Open() begins afresh.
  void Close();

 private:
  engine::Ref<engine::SceneObject> screen_;
};
BOOST_DESCRIBE_STRUCT(ScreenOnDemand, (), (key, startsAnew, Open, Close))

}  // namespace zevrin::app

#pragma once
#include <utility>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace zevrin::world {

/// On what takes people along. They stay behind when that is switched off or has gone.
class Carrier : public engine::Component {
 public:
  static void Take(engine::Transform& person, engine::Transform& along) {
    auto* carrier = along.Owner().Get<Carrier>();
    if (!carrier) carrier = &along.Owner().Add<Carrier>();
    carrier->people_.emplace_back(&person);
    person.SetParent(&along);
  }

 protected:
  void WhenDisabled() override {
    for (const auto& person : std::exchange(people_, {})) {
      if (person && person->Parent() == &GetTransform()) person->SetParent(nullptr);
    }
  }

 private:
  std::vector<engine::Ref<engine::Transform>> people_;
};

}  // namespace zevrin::world

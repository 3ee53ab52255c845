#pragma once
#include "engine/scene/SceneObject.h"

namespace zevrin::world {

/// The first of its class stays when scenes change; a later one removes its object.
template <class T>
class OneForTheRun : public engine::Component {
 public:
  inline static engine::Ref<T> Instance;

 protected:
  void WhenCreated() override {
    if (Instance) return engine::Destroy(&Owner());
    Instance = static_cast<T*>(this);
    Owner().KeepAcrossScenes();
  }
};

}  // namespace zevrin::world

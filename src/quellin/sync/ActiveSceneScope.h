#pragma once
#include "engine/scene/Scene.h"

namespace quellin::sync {

/// Makes a scene the active one, where new objects go, while this lives.
class ActiveSceneScope {
 public:
  explicit ActiveSceneScope(engine::Scene scene) : before_(engine::Scenes::Active()) {
    engine::Scenes::SetActive(scene);  // does nothing with one that isn't loaded
  }
  ~ActiveSceneScope() { engine::Scenes::SetActive(before_); }
  ActiveSceneScope(const ActiveSceneScope&) = delete;
  ActiveSceneScope& operator=(const ActiveSceneScope&) = delete;

 private:
  engine::Scene before_;
};

}  // namespace quellin::sync

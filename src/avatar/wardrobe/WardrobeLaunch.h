#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/SceneObject.h"

namespace zevrin::avatar::wardrobe {

/// Goes along from the city map to the wardrobe, to say that the player came from there.
class WardrobeStateSaver : public engine::Component {
 public:
  inline static engine::Ref<WardrobeStateSaver> Instance;  // the newest

  bool IsLaunchedFromMap = false;
  void IsLaunchedFromMapSetTrue() { IsLaunchedFromMap = true; }

 protected:
  void WhenCreated() override {
    Instance = this;
    GetTransform().SetParent(nullptr);
    Owner().KeepAcrossScenes();
  }
};
BOOST_DESCRIBE_STRUCT(WardrobeStateSaver, (), (IsLaunchedFromMap, IsLaunchedFromMapSetTrue))

/// Tells the wardrobe where the player came from. That is forgotten when the wardrobe closes.
class WardrobeCheckLauncher : public engine::Component {
 public:
  engine::Event<> OnLaunchedFromMap;
  engine::Event<> OnLaunchedNotFromMap;

  void CheckIfIsLaunchedFromMap() {
    const auto& saver = WardrobeStateSaver::Instance;
    (saver && saver->IsLaunchedFromMap ? OnLaunchedFromMap : OnLaunchedNotFromMap).Raise();
  }

 protected:
  void WhenDestroyed() override {
    if (const auto& saver = WardrobeStateSaver::Instance) saver->IsLaunchedFromMap = false;
  }
};
BOOST_DESCRIBE_STRUCT(WardrobeCheckLauncher, (),
                      (OnLaunchedFromMap, OnLaunchedNotFromMap, CheckIfIsLaunchedFromMap))

}  // namespace zevrin::avatar::wardrobe

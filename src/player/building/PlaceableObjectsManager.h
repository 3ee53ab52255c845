#pragma once
#include <vector>

#include "engine/core/Visit.h"
#include "engine/scene/Listed.h"
#include "engine/scene/SharedVariable.h"
#include "engine/ui/Button.h"
#include "player/building/AvatarObjectsPlacer.h"
#include "session/RequestSender.h"

namespace zevrin::player::building {

struct PlaceableTemplateData {
  engine::Ref<engine::SceneObject> Template;  // has a PlaceableObject
  engine::Ref<engine::Texture> Texture;
};
BOOST_DESCRIBE_STRUCT(PlaceableTemplateData, (), (Template, Texture))

/// What a builder can choose from.
class ScriptablePlaceableStorage : public engine::Asset {
 public:
  std::vector<PlaceableTemplateData> PlaceableTemplates;
};
BOOST_DESCRIBE_STRUCT(ScriptablePlaceableStorage, (), (PlaceableTemplates))

/// In a space: what people build with there, in place of what the palette has.
class ThingsToBuild : public engine::Listed<ThingsToBuild> {
 public:
  engine::Ref<ScriptablePlaceableStorage> storage;
};
BOOST_DESCRIBE_STRUCT(ThingsToBuild, (), (storage))

/// The palette: a button for each thing of a storage. A click puts a new one into the builder's
/// hand and closes the palette.
class PlaceableObjectsManager : public engine::Component {
 public:
  engine::Ref<ScriptablePlaceableStorage> PlaceableStorage;
  engine::Ref<engine::Button> buttonFrame;  // to copy; its graphic's object has a RawImage
  engine::Ref<engine::Transform> frameHolder;
  engine::Ref<engine::SharedFlag> isNotPlacingMode;      // false while one of its things is carried
  engine::Ref<session::RequestSender> getPlaceableJson;  // asks for the space's stored layout
  engine::Ref<AvatarObjectsPlacer> avatarObjectsPlacer;  // may be none

  /// Whether the person may build in this scene.
  inline static bool IsUserFromConfig = false;
  void SetUserFromConfig(bool may) {
    engine::Visit::Changes(IsUserFromConfig);
    IsUserFromConfig = may;
  }

  void SendPlaceableJsonGet() { getPlaceableJson->Send(); }
  void OnPlayerSpawned();

 protected:
  void WhenCreated() override;

 private:
  class Choice;

  void Choose(const engine::SceneObject& original);
  void WhenCarried() { SetNotPlacingMode(false); }
  void WhenPutDown() { SetNotPlacingMode(true); }
  void SetNotPlacingMode(bool value);
};
BOOST_DESCRIBE_STRUCT(PlaceableObjectsManager, (),
                      (PlaceableStorage, buttonFrame, frameHolder, isNotPlacingMode,
                       getPlaceableJson, avatarObjectsPlacer, SetUserFromConfig,
                       SendPlaceableJsonGet, OnPlayerSpawned))

}  // namespace zevrin::player::building

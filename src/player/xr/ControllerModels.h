#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/xr/XRManager.h"

namespace zevrin::player::xr {

/// Base of what puts a model of the person's controller below its object when it starts.
class ControllerModel : public engine::Component {
 public:
  engine::Ref<engine::Transform> SpawnedModel() const { return spawnedModel_; }
  /// Does that for a machine as Device::Model() calls it. The first pair that fits counts.
  virtual void SpawnFor(const std::string& deviceModel) = 0;

 protected:
  void WhenStarted() override;
  /// The reason begins the line that is written about it.
  void Spawn(const engine::Ref<engine::SceneObject>& prefab, const std::string& reason);

 private:
  engine::Ref<engine::Transform> spawnedModel_;
};

struct ModelTemplatePair {
  std::optional<std::string> deviceModelName;  // a part of it; "" fits all, none nothing
  engine::Ref<engine::SceneObject> prefab;
};
BOOST_DESCRIBE_STRUCT(ModelTemplatePair, (), (deviceModelName, prefab))

/// Chooses by what the machine is called.
class XRControllerModel : public ControllerModel {
 public:
  std::vector<ModelTemplatePair> modelTemplatePairs;

  void SpawnFor(const std::string& deviceModel) override;
};
BOOST_DESCRIBE_STRUCT(XRControllerModel, (), (modelTemplatePairs))

struct HeadsetTemplatePair {
  std::vector<engine::SystemHeadset> systemHeadsets;
  engine::Ref<engine::SceneObject> prefab;
};
BOOST_DESCRIBE_STRUCT(HeadsetTemplatePair, (), (systemHeadsets, prefab))

/// Chooses by the kind of headset, as its loader tells it, or else the machine's name.
class OculusControllerModel : public ControllerModel {
 public:
  std::vector<HeadsetTemplatePair> modelTemplatePairs;

  void SpawnFor(const std::string& deviceModel) override;

 private:
  void SpawnByKind(engine::SystemHeadset headset);
  void SpawnByName(const std::string& deviceModel);
};
BOOST_DESCRIBE_STRUCT(OculusControllerModel, (), (modelTemplatePairs))

/// Marks the hand of a rig that shows no model of its own.
class OpenXRControllerModel : public engine::Component {};

}  // namespace zevrin::player::xr

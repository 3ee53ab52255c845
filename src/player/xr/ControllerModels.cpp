/*
 * Picks the controller model that fits the headset and spawns a copy when the component starts.
 * WhenStarted hands the device's model name to SpawnFor; one variant searches it for configured
 * names, the other asks the Oculus loader for the headset kind and falls back on the name when
 * there is no loader. In each case the first matching entry ends the search.
 */
#include "player/xr/ControllerModels.h"

#include <map>

#include "engine/core/Console.h"
#include "engine/platform/Device.h"
#include "engine/text/Format.h"
#include "player/xr/StartUp.h"

namespace zevrin::player::xr {

using namespace engine;

namespace {

constexpr char kTag[] = "OculusControllerModel";

bool IsNamedIn(const std::string& deviceModel, SystemHeadset kind) {
  using enum SystemHeadset;
  static const std::map<SystemHeadset, const char*> kNames{
      {Oculus_Quest, "Oculus Quest"},
      {Oculus_Quest_2, "Oculus Quest 2"},
      {Meta_Quest_Pro, "Meta Quest Pro"},
      {Meta_Quest_3, "Meta Quest 3"},
      {Oculus_Link_Quest, "Oculus Link Quest"},
      {Oculus_Link_Quest_2, "Oculus Link Quest 2"},
      {Meta_Link_Quest_Pro, "Meta Link Quest Pro"},
      {Meta_Link_Quest_3, "Meta Link Quest 3"}};
  const auto name = kNames.find(kind);
  // The name may stand anywhere in the model text, so "Oculus Quest 2" also matches the kind
  // Oculus_Quest, and the order of the configured entries decides between them. A kind without a
  // name in the table never matches.
  return name != kNames.end() && deviceModel.find(name->second) != std::string::npos;
}

}  // namespace

void ControllerModel::WhenStarted() {
  SpawnFor(Device::Model());
}

void ControllerModel::Spawn(const Ref<SceneObject>& prefab, const std::string& reason) {
  // The callers have ended their search by now, so a matching entry without a prefab spawns
  // nothing and later entries are not tried.
  if (!prefab) return;
  LogInfo(Format("{0}. Spawn {1} ", reason, prefab->name));
  spawnedModel_ = &Copy(*prefab, &GetTransform()).GetTransform();
}

void XRControllerModel::SpawnFor(const std::string& deviceModel) {
  for (const auto& [name, prefab] : modelTemplatePairs) {
    if (!name || deviceModel.find(*name) == std::string::npos) continue;
    return Spawn(prefab, Format("[XRControllerModel] deviceModelName '{0}'", *name));
  }
}

void OculusControllerModel::SpawnFor(const std::string& deviceModel) {
  const OculusLoader* loader = FindOculusLoader();
  loader ? SpawnByKind(loader->GetSystemHeadsetType()) : SpawnByName(deviceModel);
}

void OculusControllerModel::SpawnByKind(SystemHeadset headset) {
  for (const auto& [kinds, prefab] : modelTemplatePairs) {
    if (std::ranges::count(kinds, headset) == 0) continue;
    return Spawn(prefab, Format("[{0}] currentHeadset '{1}'", kTag, ToText(headset)));
  }
  LogWarning(Format("[{0}] No match found for {1}", kTag, ToText(headset)));
}

void OculusControllerModel::SpawnByName(const std::string& deviceModel) {
  LogWarning(Format("[{0}] The headset's plug-in is not available on {1}", kTag, deviceModel));
  // Entries are tried in order, each with all its kinds, so an earlier entry wins over a closer
  // name in a later one.
  for (const auto& [kinds, prefab] : modelTemplatePairs) {
    for (const SystemHeadset kind : kinds) {
      if (!IsNamedIn(deviceModel, kind)) continue;
      return Spawn(prefab, Format("[{0}] currentHeadset '{1}' (system device: {2})", kTag,
                                  ToText(kind), deviceModel));
    }
  }
  LogWarning(Format("[{0}] No match headset found for {1}", kTag, deviceModel));
}

}  // namespace zevrin::player::xr

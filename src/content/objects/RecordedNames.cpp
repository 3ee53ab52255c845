/*
 * Translates the member names that an editor stores into those by which members are found at run
 * time. ConvertMemberNameForType picks the rule from the type: engine components and materials
 * have their paths lowered step by step, components also pass two more tables, and other types get
 * the few common renamings. Tables are searched for whole names, so what a lookup finds depends on
 * whether the path was split and its prefixes cut beforehand. The functions keep no state, and a
 * name without a rule comes back unchanged.
 */
#include "content/objects/RecordedNames.h"

#include <algorithm>
#include <cctype>
#include <span>
#include <string_view>

#include "engine/text/Texts.h"

namespace zevrin::content::objects {
namespace {

using Renaming = std::pair<std::string_view, std::string_view>;

// ConvertMemberName cuts no prefix, so even plain cases such as "m_Layer" need an entry here.
// Others could not come from cutting at all: "m_TagString" would end as "tagString".
constexpr Renaming kCommonNames[] = {{"m_IsActive", "active"},
                                     {"m_Layer", "layer"},
                                     {"m_TagString", "tag"},
                                     {"m_Enabled", "enabled"},
                                     {"m_LocalRotation", "localRotation"},
                                     {"m_LocalPosition", "localPosition"},
                                     {"m_LocalScale", "localScale"}};

// Of the engine's own components.
constexpr Renaming kSerializedNamesToProperties[] = {
    {"dynamicOccludee", "allowOcclusionWhenDynamic"},
    {"sortingLayer", "sortingLayerID"},
    {"lightProbeVolumeOverride", "lightProbeProxyVolumeOverride"},
    {"normalizedViewPortRect", "rect"},
    {"hDR", "allowHDR"},
    {"occlusionCulling", "useOcclusionCulling"},
    {"bias", "shadowBias"},
    {"normalBias", "shadowNormalBias"},
    {"nearPlane", "shadowNearPlane"},
    {"interpolate", "interpolation"},
    {"collisionDetection", "collisionDetectionMode"},
    {"backGroundColor", "backgroundColor"},
    {"near clip plane", "nearClipPlane"},
    {"far clip plane", "farClipPlane"},
    {"field of view", "fieldOfView"},
    {"orthographic size", "orthographicSize"},
    {"orthographic", "orthographic"}};

// clang-format off
constexpr std::string_view kLeftOutNames[] = {
    "staticBatchInfo", "staticBatchRoot", "receiveGI", "preserveUVs",
    "ignoreNormalsForChartDetection", "importantGI", "selectedEditorRenderState",
    "minimumChartSize", "autoUVMaxDistance", "autoUVMaxAngle", "rayTraceProcedural",
    "lightmapping", "lightmapParameters", "lightProbeUsage", "lightmapIndexDynamic",
    "lightmapTilingOffsetDynamic", "lightmapBakeMode", "lightShadowCasterMode",
    "reflectionProbeUsage", "rayTracingMode", "projectionMatrixMode", "gateFitMode",
    "fOVAxisMode", "targetEye", "forceIntoRT", "type", "resolution", "customResolution",
    "strength", "cullingMatrixOverride", "useCullingMatrixOverride", "drawHalo",
    "inertiaRotation", "includeLayers", "excludeLayers", "implicitCom", "implicitTensor",
    "RenderShadows", "RequiresDepthTextureOption", "RequiresOpaqueTextureOption", "constraints",
    "rayTracingAccelStructBuildFlagsOverride", "rayTracingAccelStructBuildFlags",
    "smallMeshCulling"};

// Without "engine::", which ConvertMemberNameForType takes off before it looks here.
constexpr std::string_view kEngineComponents[] = {
    "Collider", "MeshFilter", "MeshRenderer", "Rigidbody", "AudioSource", "LayerMask",
    "MeshCollider", "Animator", "Camera", "Light", "SkinnedMeshRenderer"};
// clang-format on

constexpr std::string_view kLeftOutTypes[] = {"AdditionalLightData", "AdditionalCameraData",
                                              "LightShadows", "LightBakingOutput"};

// Null if there is no entry. Case counts, and a longer path that merely begins with a known name
// doesn't match.
const Renaming* Find(std::span<const Renaming> table, std::string_view name) {
  const auto found = std::ranges::find(table, name, &Renaming::first);
  return found == table.end() ? nullptr : &*found;
}

bool Has(std::span<const std::string_view> names, std::string_view name) {
  return std::ranges::find(names, name) != names.end();
}

}  // namespace

// The dot stays before the bracket, so that an index is a step of its own when the path is split
// at its dots.
std::string SanitizePropertyPath(const std::string& path) {
  return engine::Replace(engine::Replace(path, ".Array.data[", ".["), ".Array.size", ".size");
}

// The table needs the whole name, but "m_Materials" is replaced within a path too:
// "m_Materials.[0]" becomes "sharedMaterials.[0]".
std::string ConvertMemberName(const std::string& name) {
  if (const Renaming* known = Find(kCommonNames, name)) return std::string(known->second);
  return engine::Replace(name, "m_Materials", "sharedMaterials");
}

// Splitting first lets the table see each step: "m_LocalPosition.x" becomes "localPosition.x",
// which ConvertMemberName alone would leave as it is.
std::string ConvertMemberNameToLowerCase(const std::string& path) {
  auto steps = engine::Split(path, ".");
  for (std::string& step : steps) {
    step = ConvertMemberName(step);
    // A bare "m_" stays, as cutting it would leave an empty step.
    if (!step.starts_with("m_") || step.size() == 2) continue;
    step.erase(0, 2);
    // Only the first letter changes, so "m_HDR" becomes "hDR", and the tables spell it that way.
    // The cast is needed because tolower is undefined for negative chars.
    step[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(step[0])));
  }
  return engine::Join(steps, ".");
}

std::string ConvertMemberNameForType(const std::string& name, const std::string& objectType) {
  std::string_view type = objectType;
  if (type.starts_with("engine::")) type.remove_prefix(std::string_view("engine::").size());
  if (Has(kLeftOutTypes, type)) return "";
  if (type == "Material") return ConvertMemberNameToLowerCase(name);
  if (!Has(kEngineComponents, type)) return ConvertMemberName(name);

  // Both tables hold lowered names, so this must come before the lookups. "m_HDR" of
  // "engine::Camera" becomes "hDR", which isn't left out, and then "allowHDR". "m_Type" becomes
  // "type" and is dropped.
  const std::string lowered = ConvertMemberNameToLowerCase(name);
  if (Has(kLeftOutNames, lowered)) return "";
  const Renaming* known = Find(kSerializedNamesToProperties, lowered);
  return known ? std::string(known->second) : lowered;
}

}  // namespace zevrin::content::objects

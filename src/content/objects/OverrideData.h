#pragma once
#include <boost/describe/class.hpp>
#include <boost/describe/enum.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Ref.h"

// How a scene writes down in what a copy differs from its template. Paths of objects start below
// the copy; the empty one means the copy itself.

namespace zevrin::content::objects {

// clang-format off
enum class SerializedPropertyTypeRuntime {
  Generic = -1, Integer, Boolean, Float, String, Color, ObjectReference, LayerMask, Enum, Vector2,
  Vector3, Vector4, Rect, ArraySize, Character, AnimationCurve, Bounds, Gradient, Quaternion,
  ExposedReference, FixedBufferSize, Vector2Int, Vector3Int, RectInt, BoundsInt, ManagedReference,
  Hash128
};
// clang-format on
BOOST_DESCRIBE_ENUM(SerializedPropertyTypeRuntime, Generic, Integer, Boolean, Float, String, Color,
                    ObjectReference, LayerMask, Enum, Vector2, Vector3, Vector4, Rect, ArraySize,
                    Character, AnimationCurve, Bounds, Gradient, Quaternion, ExposedReference,
                    FixedBufferSize, Vector2Int, Vector3Int, RectInt, BoundsInt, ManagedReference,
                    Hash128)

/// A member's new value.
struct PropertyData {
  std::string propertyPath;  // "Light.color.r"
  std::string objectType;    // "Light"; "SceneObject" for the object's own members
  SerializedPropertyTypeRuntime serializedPropertyType = SerializedPropertyTypeRuntime::Integer;
  std::string serializedValue;
  engine::Ref<engine::Object> serializedObject;  // what a reference without a value means
  std::string serializedObjectType;              // for tools

  /// "color.r"
  std::string PropertyTypelessPath() const;
};
BOOST_DESCRIBE_STRUCT(PropertyData, (),
                      (propertyPath, objectType, serializedPropertyType, serializedValue,
                       serializedObject, serializedObjectType))

/// The value, as JSON, of a reference to something within the copy.
struct SerializedObjectReferencePath {
  std::string path;
  std::string objectType;
  int componentIndex = 0;  // 0 is the transform, or the object if that is the type
};
BOOST_DESCRIBE_STRUCT(SerializedObjectReferencePath, (), (path, objectType, componentIndex))

struct OverridePropertyData {
  std::string displayName;  // for tools
  PropertyData data;
  std::vector<OverridePropertyData> children;  // the member's own members

  void AddChild(OverridePropertyData child) { children.push_back(std::move(child)); }
  /// Itself or the first below it with that propertyPath; or none.
  const OverridePropertyData* FindData(std::string_view path) const;
};
BOOST_DESCRIBE_STRUCT(OverridePropertyData, (), (displayName, data, children))

struct OverrideGameObjectData {
  std::string gameObjectPath;
  std::vector<OverridePropertyData> overrides;
};
BOOST_DESCRIBE_STRUCT(OverrideGameObjectData, (), (gameObjectPath, overrides))

struct AddedGameObjectData {
  std::string path;
};
BOOST_DESCRIBE_STRUCT(AddedGameObjectData, (), (path))

struct RemovedComponentData {
  std::string gameObjectPath;
  std::string componentType;
};
BOOST_DESCRIBE_STRUCT(RemovedComponentData, (), (gameObjectPath, componentType))

struct OverrideDataCollection {
  std::vector<AddedGameObjectData> addedGameObjects;
  std::vector<RemovedComponentData> removedComponents;
  std::vector<OverrideGameObjectData> overrides;
};
BOOST_DESCRIBE_STRUCT(OverrideDataCollection, (), (addedGameObjects, removedComponents, overrides))

}  // namespace zevrin::content::objects

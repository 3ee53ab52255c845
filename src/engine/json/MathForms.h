#pragma once
#include "engine/json/JsonForm.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Gradient.h"
#include "engine/math/Matrix4x4.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Shapes.h"

// Math types in JSON: objects of their fields, {"x": 1, "y": 2, "z": 3}. People may also write the
// bare numbers in that order, [1, 2, 3].

namespace engine {

template <class T>
struct JsonFieldsInOrder {
  static bool Read(JsonReader& reader, const Json& json, T& value);
  static Json Write(const T& value);
};

template <>
struct JsonForm<Vector2> : JsonFieldsInOrder<Vector2> {};
template <>
struct JsonForm<Vector3> : JsonFieldsInOrder<Vector3> {};
template <>
struct JsonForm<Vector4> : JsonFieldsInOrder<Vector4> {};
template <>
struct JsonForm<Vector2Int> : JsonFieldsInOrder<Vector2Int> {};
template <>
struct JsonForm<Vector3Int> : JsonFieldsInOrder<Vector3Int> {};
template <>
struct JsonForm<Color32> : JsonFieldsInOrder<Color32> {};
template <>
struct JsonForm<Rect> : JsonFieldsInOrder<Rect> {};
template <>
struct JsonForm<Bounds> : JsonFieldsInOrder<Bounds> {};
template <>
struct JsonForm<AnimationCurve::Key> : JsonFieldsInOrder<AnimationCurve::Key> {};
template <>
struct JsonForm<Gradient::ColorKey> : JsonFieldsInOrder<Gradient::ColorKey> {};
template <>
struct JsonForm<Gradient::AlphaKey> : JsonFieldsInOrder<Gradient::AlphaKey> {};

/// Three bare numbers are degrees about x, y and z.
template <>
struct JsonForm<Quaternion> : JsonFieldsInOrder<Quaternion> {
  static bool Read(JsonReader& reader, const Json& json, Quaternion& value);
};

/// Its 16 numbers, column after column. Three only move.
template <>
struct JsonForm<Matrix4x4> {
  static bool Read(JsonReader& reader, const Json& json, Matrix4x4& value);
  static Json Write(const Matrix4x4& value);
};

/// Also "#ff8800". Opaque where a list or text leaves alpha out.
template <>
struct JsonForm<Color> : JsonFieldsInOrder<Color> {
  static bool Read(JsonReader& reader, const Json& json, Color& value);
};

/// A list of keys, in any order.
template <>
struct JsonForm<AnimationCurve> {
  static bool Read(JsonReader& reader, const Json& json, AnimationCurve& value);
  static Json Write(const AnimationCurve& value);
};

/// {"colorKeys": [...], "alphaKeys": [...]}
template <>
struct JsonForm<Gradient> {
  static bool Read(JsonReader& reader, const Json& json, Gradient& value);
  static Json Write(const Gradient& value);
};

}  // namespace engine

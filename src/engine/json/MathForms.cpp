/*
 * Lets vectors, colours, curves and other math types be read from JSON in short forms as well as
 * by field names: numbers in a row, colour texts, angles for a rotation. Types made of components
 * go through ReadInOrder, which falls back to ReadFields when there is no list. JsonFieldsInOrder
 * writes objects with all fields, whichever form was read, while matrices and curves are written
 * as lists.
 */
#include "engine/json/MathForms.h"

#include "engine/json/ColorNames.h"

namespace engine {

// The order within each line is also the order of the values in a list. Boost.Describe finds these
// through the namespace of the type, so they have to stay in engine.
BOOST_DESCRIBE_STRUCT(Vector2, (), (x, y))
BOOST_DESCRIBE_STRUCT(Vector3, (), (x, y, z))
BOOST_DESCRIBE_STRUCT(Vector4, (), (x, y, z, w))
BOOST_DESCRIBE_STRUCT(Vector2Int, (), (x, y))
BOOST_DESCRIBE_STRUCT(Vector3Int, (), (x, y, z))
BOOST_DESCRIBE_STRUCT(Quaternion, (), (x, y, z, w))
BOOST_DESCRIBE_STRUCT(Color, (), (r, g, b, a))
BOOST_DESCRIBE_STRUCT(Color32, (), (r, g, b, a))
BOOST_DESCRIBE_STRUCT(Rect, (), (x, y, width, height))
BOOST_DESCRIBE_STRUCT(Bounds, (), (center, extents))
BOOST_DESCRIBE_STRUCT(AnimationCurve::Key, (), (time, value, inTangent, outTangent))
BOOST_DESCRIBE_STRUCT(Gradient::ColorKey, (), (color, time))
BOOST_DESCRIBE_STRUCT(Gradient::AlphaKey, (), (alpha, time))
BOOST_DESCRIBE_STRUCT(Gradient, (), (colorKeys, alphaKeys))

namespace {

// While this is null, texts with "@" go to ParseColor like the rest.
ColorFinder colorFinder = nullptr;

bool ReadInOrder(JsonReader& reader, const Json& json, std::span<const JsonField> fields) {
  if (!json.IsList()) return ReadFields(reader, json, fields);
  const auto& items = json.Items();
  // Checked before anything is written. Fewer values are fine: [1, 2] sets x and y of a Vector3
  // and leaves z.
  if (items.size() > fields.size()) return reader.Problem("too many values");
  for (std::size_t i = 0; i < items.size(); ++i) {
    const JsonReader::Step step(reader, i);
    fields[i].access->read(reader, items[i], fields[i].value);
  }
  return true;
}

void SortByTime(auto& keys) {
  // Stable, so that keys of the same time keep the order of the document.
  std::stable_sort(keys.begin(), keys.end(),
                   [](const auto& a, const auto& b) { return a.time < b.time; });
}

}  // namespace

template <class T>
bool JsonFieldsInOrder<T>::Read(JsonReader& reader, const Json& json, T& value) {
  return ReadInOrder(reader, json, JsonFields(value));
}

template <class T>
Json JsonFieldsInOrder<T>::Write(const T& value) {
  return WriteFields(JsonFields(value));
}

// A further type that is read in order needs its line here as well as its description above.
template struct JsonFieldsInOrder<Vector2>;
template struct JsonFieldsInOrder<Vector3>;
template struct JsonFieldsInOrder<Vector4>;
template struct JsonFieldsInOrder<Vector2Int>;
template struct JsonFieldsInOrder<Vector3Int>;
template struct JsonFieldsInOrder<Quaternion>;
template struct JsonFieldsInOrder<Color>;
template struct JsonFieldsInOrder<Color32>;
template struct JsonFieldsInOrder<Rect>;
template struct JsonFieldsInOrder<Bounds>;
template struct JsonFieldsInOrder<AnimationCurve::Key>;
template struct JsonFieldsInOrder<Gradient::ColorKey>;
template struct JsonFieldsInOrder<Gradient::AlphaKey>;

bool JsonForm<Quaternion>::Read(JsonReader& reader, const Json& json, Quaternion& value) {
  // Three numbers are angles, so [0, 90, 0] is a turn about y; four are x, y, z, w as they stand.
  // An object has no items and is read by its names.
  if (json.Items().size() != 3) return JsonFieldsInOrder::Read(reader, json, value);
  Vector3 degrees;
  if (!JsonForm<Vector3>::Read(reader, json, degrees)) return false;
  value = Quaternion::Euler(degrees);
  return true;
}

bool JsonForm<Matrix4x4>::Read(JsonReader& reader, const Json& json, Matrix4x4& value) {
  std::vector<float> numbers;
  if (!JsonForm<std::vector<float>>::Read(reader, json, numbers)) return false;
  // [1, 2, 3] gives the identity with these numbers in m[12] to m[14].
  if (numbers.size() == 3) {
    value = Matrix4x4::identity;
    std::ranges::copy(numbers, value.m.begin() + 12);
  } else if (numbers.size() == 16) {
    std::ranges::copy(numbers, value.m.begin());
  } else {
    return reader.Problem("expected 16 numbers, or three that move");
  }
  return true;
}

Json JsonForm<Matrix4x4>::Write(const Matrix4x4& value) {
  return ToJson(std::vector(value.m.begin(), value.m.end()));
}

void SetColorFinder(ColorFinder finder) {
  colorFinder = finder;
}

bool JsonForm<Color>::Read(JsonReader& reader, const Json& json, Color& value) {
  if (const auto* text = json.As<std::string>()) {
    const bool isNamed = colorFinder && text->starts_with('@');
    const auto color = isNamed ? colorFinder(*text) : ParseColor(*text);
    if (!color && isNamed) return reader.Problem("there is no colour \"" + *text + '"');
    if (!color) return reader.Problem("expected a colour like \"#ff8800\"");
    value = *color;
    return true;
  }
  // A list of three does not reach alpha, so without this [1, 0, 0] read over a half transparent
  // colour would stay half transparent.
  if (json.Items().size() == 3) value.a = 1;
  return JsonFieldsInOrder::Read(reader, json, value);
}

bool JsonForm<AnimationCurve>::Read(JsonReader& reader, const Json& json, AnimationCurve& value) {
  if (!JsonForm<std::vector<AnimationCurve::Key>>::Read(reader, json, value.keys)) return false;
  SortByTime(value.keys);
  return true;
}

Json JsonForm<AnimationCurve>::Write(const AnimationCurve& value) {
  return ToJson(value.keys);
}

bool JsonForm<Gradient>::Read(JsonReader& reader, const Json& json, Gradient& value) {
  // Goes to the fields directly, since FromJson would lead back into this method.
  if (!ReadFields(reader, json, JsonFields(value))) return false;
  SortByTime(value.colorKeys);
  SortByTime(value.alphaKeys);
  return true;
}

Json JsonForm<Gradient>::Write(const Gradient& value) {
  return WriteFields(JsonFields(value));
}

}  // namespace engine

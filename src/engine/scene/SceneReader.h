#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/json/JsonForm.h"
#include "engine/json/MathForms.h"
#include "engine/scene/Event.h"

namespace engine {

class SceneObject;

/// Reads the fields of components from a file and knows the objects that the file makes, so that
/// references and wired listeners find their targets. Problems become warnings that name file and
/// place.
///
/// A reference is a text: "Stage/Lamp" is an object by its path in the file, or anywhere in it if
/// only one name is given; "." the object itself; "@sounds/bell" an asset or template. A field for
/// a component takes the first fitting one of that object, or with {"to": "Lamp", "on": "Light"} the
/// first of that type. "@input/Actions#Player/Move" is a part of an asset.
class SceneReader : public JsonReader {
 public:
  explicit SceneReader(std::string file);

  std::vector<SceneObject*> roots;
  SceneObject* current = nullptr;  // whose fields are being read

  using Fits = std::function<bool(const Object&)>;
  /// None, with a problem, when nothing fits.
  Object* Find(std::string_view reference, const Fits& fits);
  /// The same for what will be called or changed: see Asset::MayAllChange().
  Object* FindTarget(std::string_view reference, const Fits& fits);

  void WhenUnknown() override;

 protected:
  void WhenProblem(const std::string& text) override;

 private:
  std::string file_;
};

/// Sets the members of an object of a registered class that the JSON names; "type" is not one. What
/// one setter throws is written down, and the others follow.
void ReadMembers(Object& object, const Json& json, SceneReader& reader);

/// A flag, number or text that a call by name is given; none for anything else.
Value ToValue(const Json& json);

/// What a reference in a scene file means. Outside scene files there is nothing that it could mean:
/// that is a problem, and the answer is empty.
std::optional<Object*> ReadReference(JsonReader& reader, const Json& json,
                                     bool (*fits)(const Object&));

template <class T>
struct JsonForm<Ref<T>> {
  static bool Read(JsonReader& reader, const Json& json, Ref<T>& reference) {
    const auto found = ReadReference(
        reader, json, [](const Object& object) -> bool { return dynamic_cast<const T*>(&object); });
    if (found) reference = dynamic_cast<T*>(*found);
    return found && (*found || json.IsNull());
  }
  static Json Write(const Ref<T>& reference) {
    return reference ? Json(Value(reference).ToText()) : Json();
  }
};

/// {"to": "Stage/Lamp", "call": "SetActive", "with": true}; without "with" the listener gets what
/// the event says. "on" names the component's type where several have the operation. "withObject"
/// is a reference.
template <>
struct JsonForm<WiredListener> {
  static bool Read(JsonReader& reader, const Json& json, WiredListener& listener);
  static Json Write(const WiredListener& listener);
};

/// A list of wired listeners.
template <>
struct JsonForm<AnyEvent> {
  static bool Read(JsonReader& reader, const Json& json, AnyEvent& event);
  static Json Write(const AnyEvent& event);
};
template <class... Args>
struct JsonForm<Event<Args...>> : JsonForm<AnyEvent> {};

}  // namespace engine

#pragma once
#include <functional>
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
/// a component takes the first fitting one of that object. "@input/Actions#Player/Move" is a part
/// of an asset.
class SceneReader : public JsonReader {
 public:
  explicit SceneReader(std::string file) : file_(std::move(file)) {}

  std::vector<SceneObject*> roots;
  SceneObject* current = nullptr;  // whose fields are being read

  using Fits = std::function<bool(const Object&)>;
  /// None, with a problem, when nothing fits.
  Object* Find(std::string_view reference, const Fits& fits);

  void WhenUnknown() override;

 protected:
  void WhenProblem(const std::string& text) override;

 private:
  SceneObject* FindObject(std::string_view path) const;
  std::string file_;
};

/// Sets the members of an object of a registered class that the JSON names; "type" is not one. What
/// one setter throws is written down, and the others follow.
void ReadMembers(Object& object, const Json& json, SceneReader& reader);

/// A flag, number or text that a call by name is given; none for anything else.
Value ToValue(const Json& json);

/// Outside scene files there is nothing that a reference could mean.
template <class T>
struct JsonForm<Ref<T>> {
  static bool Read(JsonReader& reader, const Json& json, Ref<T>& reference) {
    if (json.IsNull()) {
      reference = nullptr;
      return true;
    }
    auto* scene = dynamic_cast<SceneReader*>(&reader);
    const auto* text = json.As<std::string>();
    if (!scene || !text) return reader.Problem("expected the path of an object");
    Object* found =
        scene->Find(*text, [](const Object& object) { return dynamic_cast<const T*>(&object); });
    reference = dynamic_cast<T*>(found);
    return found != nullptr;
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
template <class... Args>
struct JsonForm<Event<Args...>> {
  static bool Read(JsonReader& reader, const Json& json, Event<Args...>& event) {
    std::vector<WiredListener> wired;
    if (!JsonForm<std::vector<WiredListener>>::Read(reader, json, wired)) return false;
    std::erase_if(wired, [](const WiredListener& listener) { return !listener.target; });
    event.Wired() = std::move(wired);
    return true;
  }
  static Json Write(const Event<Args...>& event) {
    return JsonForm<std::vector<WiredListener>>::Write(event.Wired());
  }
};

}  // namespace engine

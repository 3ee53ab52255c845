/*
 * Turns what a scene file says in JSON into live pointers and member values. ReadMembers goes
 * through the given names, and the reader of a member may come back here through ReadReference or
 * through the forms of listeners and events. Those are handed a plain JsonReader and find the
 * SceneReader behind it by dynamic_cast. A reference is resolved in two stages: its text picks a
 * scene object or an asset, then a predicate picks that object or one of its components. The
 * look-ups use the reader's roots and current, which this code reads but doesn't set.
 */
#include "engine/scene/SceneReader.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Guard.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Filling.h"
#include "engine/scene/ReferenceReader.h"
#include "engine/scene/Rights.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "engine/text/NearestName.h"
#include "engine/text/Texts.h"

namespace engine {
namespace {

using Objects = std::vector<SceneObject*>;

// The path begins with the name of the object itself: for "Stage/Lamp" a root "Stage" passes the
// first part, and its children are asked for "Lamp". Siblings may share a name, so one path can
// add several objects. Without a slash, substr() up to npos compares the whole text.
void AddByPath(SceneObject& at, std::string_view path, Objects& found) {
  const auto slash = path.find('/');
  if (at.name != path.substr(0, slash)) return;
  if (slash == path.npos) return found.push_back(&at);
  for (const Transform* child : at.GetTransform().Children()) {
    AddByPath(child->Owner(), path.substr(slash + 1), found);
  }
}

// Goes on below a match, so a "Lamp" inside a "Lamp" is found too, after the outer one. The name
// is compared whole: a slash in it has no meaning here.
void AddByName(SceneObject& at, std::string_view name, Objects& found) {
  if (at.name == name) found.push_back(&at);
  for (const Transform* child : at.GetTransform().Children()) {
    AddByName(child->Owner(), name, found);
  }
}

/// All that a reference can mean: an object by its path, or else anywhere by its name.
Objects Meant(const SceneReader& reader, std::string_view reference) {
  if (reference == ".") return {reader.current};
  Objects found;
  // Paths go first, so a root called "Lamp" hides the deeper objects of that name, and no
  // ambiguity is reported.
  for (SceneObject* root : reader.roots) AddByPath(*root, reference, found);
  if (!found.empty()) return found;
  for (SceneObject* root : reader.roots) AddByName(*root, reference, found);
  return found;
}

// Climbs to the root and joins the names on the way back, which gives the form that AddByPath
// takes apart.
std::string PathOf(const SceneObject& object) {
  const Transform* parent = object.GetTransform().Parent();
  return parent ? PathOf(parent->Owner()) + '/' + object.name : object.name;
}

// The object itself, or the first of its components that fits and that the file may use.
Object* Choose(Object& object, const SceneReader::Fits& fits) {
  if (fits(object)) return &object;
  // Something that isn't a scene object, such as an asset, has no components to try.
  const auto* owner = dynamic_cast<const SceneObject*>(&object);
  if (!owner) return nullptr;
  for (Component* component : owner->Components()) {
    const Type* type = Types::Of(*component);
    // A component without a registered type is left to the predicate alone; MayHaveType needs a
    // type to judge.
    if ((!type || MayHaveType(*type)) && fits(*component)) return component;
  }
  return nullptr;
}

/// What a reference means: "Lamp", or {"to": "Lamp", "on": "Light"}. Empty if it has neither form.
std::optional<Object*> Referred(SceneReader& reader, const Json& json,
                                const SceneReader::Fits& fits) {
  // Two kinds of failure must stay apart: an empty optional means that the JSON has neither form,
  // while a null pointer inside it means that Find looked in vain and has already reported it.
  if (const auto* text = json.As<std::string>()) return reader.Find(*text, fits);
  const auto *to = json["to"].As<std::string>(), *on = json["on"].As<std::string>();
  if (!to || !on) return std::nullopt;
  // "on" only narrows what fits. Choose tries the object before its components, so "on" can name
  // the type of the object as well.
  return reader.Find(*to, [&](const Object& object) {
    const Type* type = Types::Of(object);
    return type && type->name == *on && fits(object);
  });
}

/// What a listener names that can't be found, and what may have been meant.
std::string Lacking(Object& named, const std::string& on, const std::string& call) {
  std::vector<std::string> types, calls;
  // Choose serves as a walk here: the predicate turns everything down, so it sees the object and
  // each component that the file may use, and gathers names on the way. With "on" given,
  // operations are gathered from that type alone.
  Choose(named, [&](const Object& part) {
    const Type* type = Types::Of(part);
    if (!type) return false;
    types.push_back(type->name);
    if (!on.empty() && type->name != on) return false;
    for (const auto& operation : type->Operations()) calls.push_back(operation.name);
    for (const auto& member : type->Members()) calls.push_back(member.name);
    return false;
  });
  // If no part has the type "on", that type is the thing lacking; otherwise it is the operation,
  // and the hint comes from the names gathered for it.
  const bool lacksType = !on.empty() && std::ranges::find(types, on) == types.end();
  return lacksType ? on + DidYouMean(on, types) : call + DidYouMean(call, calls);
}

/// Of an event that says nothing. Some operations need more.
void CheckWires(const AnyEvent& event, JsonReader& reader) {
  for (const WiredListener& wired : event.Wired()) {
    // An event without arguments has no value to hand on. A listener without a constant must
    // therefore name an operation that takes none, which is what the empty value asks.
    if (!wired.target || !wired.constant.IsNone() || Types::Takes(*wired.target, wired.call, {})) {
      continue;
    }
    reader.Problem(wired.call + " needs a \"with\"");
  }
}

// Leaves out members that ReadMembers would refuse, so that a hint never suggests one of them.
std::vector<std::string> FieldsOf(const Type& type) {
  std::vector<std::string> fields;
  for (const auto& member : type.Members()) {
    if (member.CanBeRead()) fields.push_back(member.name);
  }
  return fields;
}

}  // namespace

SceneReader::SceneReader(std::string file) : file_(std::move(file)) {
  GuessAnew();
}

void SceneReader::WhenProblem(const std::string& text) {
  // A reader without a file name reports nothing.
  if (file_.empty()) return;
  const std::string where = current ? " (in \"" + current->name + "\")" : "";
  LogWarning(file_ + ": " + text + where, current);
}
void SceneReader::WhenUnknown() {
  Problem("there is no such field");
}

Object* SceneReader::Find(std::string_view reference, const Fits& fits) {
  const std::string quoted = '"' + std::string(reference) + '"';
  if (reference.starts_with('@')) {
    const auto key = reference.substr(1);
    // The folder counts at the start or further down, as in "@templates/Lamp" and
    // "@ui/templates/Lamp", but not as the end of a longer name, as in "@mytemplates/Lamp".
    if (key.starts_with("templates/") || key.find("/templates/") != key.npos) {
      SceneObject* found = Template(key);
      if (Object* chosen = found ? Choose(*found, fits) : nullptr) return chosen;
    } else if (Asset* asset = AssetForReader(key.substr(0, key.find('#')))) {
      const bool isPart = key.find('#') != key.npos;
      Object* found = isPart ? asset->Part(key.substr(key.find('#') + 1)) : asset;
      if (found && fits(*found)) return found;
    }
    Problem(quoted + " is no such asset" + DidYouMeanOwn(key));
    return nullptr;
  }
  const Objects meant = Meant(*this, reference);
  if (meant.empty()) {
    Problem("there is no object " + quoted);
    return nullptr;
  }
  if (meant.size() > 1) {
    std::vector<std::string> paths;
    for (const SceneObject* each : meant) paths.push_back(PathOf(*each));
    Problem(quoted + " can mean each of " + Join(paths, ", ") + "; the first is taken");
  }
  // Only the first object is tried. If nothing on it fits, the others of that name are not asked.
  Object* chosen = Choose(*meant.front(), fits);
  if (!chosen) Problem("the object " + quoted + " has nothing that fits");
  return chosen;
}

Object* SceneReader::FindTarget(std::string_view reference, const Fits& fits) {
  Object* found = Find(reference, fits);
  const bool isInScene = dynamic_cast<SceneObject*>(found) || dynamic_cast<Component*>(found);
  if (!found || isInScene) return found;
  // Only a reference with '@' gets this far, since the others yield scene objects or components.
  // The right belongs to the whole asset, so a part is cut off: in "@input/Actions#Player/Move"
  // the '#' is at 14, and 13 characters from 1 on are "input/Actions". Without '#' the count is
  // huge and substr() stops at the end.
  const Asset* asset = Assets::Load(reference.substr(1, reference.find('#') - 1));
  if (asset && MayChangeByName(*asset)) return found;
  Problem("a space can't change " + std::string(reference));
  return nullptr;
}

void ReadMembers(Object& object, const Json& json, SceneReader& reader) {
  const Type& type = Types::Get(typeid(object));
  std::vector<std::pair<int, const Json::Member*>> inTurn;
  for (const auto& given : json.Members()) inTurn.emplace_back(TurnOf(type, given.name), &given);
  // Sorts by turn alone, and stably: members with the same turn are set in the order of the file.
  std::ranges::stable_sort(inTurn, {}, &std::pair<int, const Json::Member*>::first);
  for (const auto& [turn, given] : inTurn) {
    const auto& [name, value] = *given;
    if (name == "type") continue;
    const JsonReader::Step step(reader, name);
    const MemberOfType* member = type.FindMember(name);
    if (member && member->CanBeRead()) {
      GuardedFor(Acting::Now(), reader.Path(), &object,
                 [&] { member->read_(object, value, reader); });
      // Only after the member was read are its listeners there to check. Events with arguments are
      // passed over, because they bring a value of their own.
      if (member->type == typeid(Event<>)) {
        CheckWires(*static_cast<const AnyEvent*>(member->event(object)), reader);
      }
    } else {
      reader.Problem("there is no such field" + DidYouMean(name, FieldsOf(type)));
    }
  }
}

// Whole numbers are asked for before reals, so that 3 stays an integer. Null ends as no value,
// which a listener takes as having no constant.
Value ToValue(const Json& json) {
  if (const auto* flag = json.As<bool>()) return *flag;
  if (const auto* whole = json.As<std::int64_t>()) return *whole;
  if (const auto* real = json.As<double>()) return *real;
  if (const auto* text = json.As<std::string>()) return *text;
  if (json.IsObject() || json.IsList()) return WriteJson(json);  // a text that spells it
  return {};
}

bool JsonForm<WiredListener>::Read(JsonReader& reader, const Json& json, WiredListener& listener) {
  auto* scene = dynamic_cast<SceneReader*>(&reader);
  if (!scene || !json.IsObject()) return reader.Problem("expected a listener");
  const std::string call = json["call"].Text(), on = json["on"].Text();
  // Accepts anything, so this yields the named object itself once the right to change it is
  // settled. The part with the operation is chosen afterwards, so that a failure there can be
  // explained by Lacking.
  Object* named = scene->FindTarget(json["to"].Text(), [](const Object&) { return true; });
  if (!named) return false;
  const auto hasCall = [&](const Object& object) {
    const Type* type = Types::Of(object);
    return type && (on.empty() || type->name == on) && Types::Has(object, call);
  };
  // With "call" as "SetActive" and no "on", a scene object is taken itself, as it is tried before
  // its components.
  Object* target = Choose(*named, hasCall);
  if (!target)
    return reader.Problem('"' + json["to"].Text() + "\" has no " + Lacking(*named, on, call));

  listener.target = target;
  listener.call = call;
  listener.writer = Acting::Now();
  listener.constant = ToValue(json["with"]);
  const auto isTaken = [&](const Object& object) { return Types::Takes(*target, call, &object); };
  // A reference in "withObject" takes the place of "with". If there is none, the optional is empty
  // and the constant from "with" has to suit the operation.
  if (const auto given = Referred(*scene, json["withObject"], isTaken)) {
    listener.constant = *given;
  } else if (!listener.constant.IsNone() && !Types::Takes(*target, call, listener.constant)) {
    return reader.Problem(call + " doesn't take " + WriteJson(json["with"]));
  }
  return true;
}

Json JsonForm<WiredListener>::Write(const WiredListener& listener) {
  return Json::Object{{"to", Value(listener.target).ToText()}, {"call", listener.call}};
}

std::optional<Object*> ReadReference(JsonReader& reader, const Json& json,
                                     bool (*fits)(const Object&)) {
  // Null is a valid answer, a reference to nothing, and differs from the empty optional, on which
  // JsonForm<Ref<T>> leaves its field as it was.
  if (json.IsNull()) return nullptr;
  if (auto* other = dynamic_cast<ReferenceReader*>(&reader)) return other->Refer(json, fits);
  auto* scene = dynamic_cast<SceneReader*>(&reader);
  const auto found = scene ? Referred(*scene, json, fits) : std::nullopt;
  if (found) return found;
  reader.Problem("expected the path of an object");
  return std::nullopt;
}

bool JsonForm<AnyEvent>::Read(JsonReader& reader, const Json& json, AnyEvent& event) {
  // Read aside first, so that a list that fails leaves the event with its former listeners. One
  // that succeeds replaces them.
  std::vector<WiredListener> wired;
  if (!JsonForm<std::vector<WiredListener>>::Read(reader, json, wired)) return false;
  std::erase_if(wired, [](const WiredListener& listener) { return !listener.target; });
  event.Wired() = std::move(wired);
  return true;
}

Json JsonForm<AnyEvent>::Write(const AnyEvent& event) {
  return JsonForm<std::vector<WiredListener>>::Write(event.Wired());
}

}  // namespace engine

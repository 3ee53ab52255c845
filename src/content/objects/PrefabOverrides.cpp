/*
 * Changes a copy of a template as the recorded overrides say. ApplyOverrides adds objects, removes
 * components and then writes members, entry by entry. For each entry, Apply chooses the object or
 * component to write into, makes nodes of the entry and its children, and gives their tree to
 * ReflectionOverrides. The nodes carry decoders that lead back to DeserializeValue when the
 * member's type is known. While this runs, the shared list `renamed` keeps objects findable by the
 * names that they had before.
 */
#include "content/objects/PrefabOverrides.h"

#include <algorithm>
#include <map>
#include <utility>

#include "content/objects/Reflection.h"
#include "content/objects/ReflectionOverrides.h"
#include "engine/core/Console.h"
#include "engine/core/Raised.h"
#include "engine/scene/Filling.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Rights.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"

namespace zevrin::content::objects {
namespace {

using namespace engine;
using PropertyType = SerializedPropertyTypeRuntime;

/// What the overrides that are being applied have given another name, by the one it had.
std::multimap<std::string, Ref<SceneObject>> renamed;

// Goes down one step at a time. If "Lamp" has become "Light", "Lamp/Bulb" still leads to the bulb:
// the list has that object under "Lamp", and the search goes on below it with "Bulb". When a
// matching child lacks the rest of the path, the next matching one is tried.
const Transform* FindByEitherName(const Transform& root, const std::string& path) {
  const auto slash = path.find('/');
  const std::string name = path.substr(0, slash);
  // Several objects can have had the same name, hence a range and not a single entry.
  const auto [first, last] = renamed.equal_range(name);
  for (const Transform* child : root.Children()) {
    const SceneObject& object = child->Owner();
    const bool isMeant = object.name == name || std::any_of(first, last, [&](const auto& each) {
                           return each.second == &object;
                         });
    if (!isMeant) continue;
    if (slash == path.npos) return child;
    if (const auto* found = FindByEitherName(*child, path.substr(slash + 1))) return found;
  }
  return nullptr;
}

/// People can be below it, too, such as on a seat that moves. A space doesn't reach them.
SceneObject* FindBelow(const Transform& root, const std::string& path) {
  // The names of now come first; earlier ones count only if those lead nowhere. An object that may
  // not be changed gives null just like a missing one, so callers can't tell the two apart.
  const Transform* found = path.empty() ? &root : root.Find(path);
  if (!found) found = FindByEitherName(root, path);
  return found && MayChangeByName(found->Owner()) ? &found->Owner() : nullptr;
}

Component* FirstOf(const SceneObject& object, const Type& type) {
  const auto& all = object.Components();
  const auto found = std::ranges::find_if(all, [&](Component* each) { return type.Covers(*each); });
  return found == all.end() ? nullptr : *found;
}

// Components such as ZevSceneObject have that word in their names, too.
bool MeansSceneObject(const std::string& typeName) {
  // Compares only what follows the last separator: "engine::SceneObject" gives "SceneObject",
  // while "ZevSceneObject" stays whole and doesn't match.
  const auto separator = typeName.find_last_of(".:");
  return typeName.substr(separator == typeName.npos ? 0 : separator + 1) == "SceneObject";
}

void AddObject(SceneObject& instance, const std::string& path) {
  const auto slash = path.rfind('/');
  const bool isChild = slash == path.npos;
  // For "Inn/Lamp" it makes "Lamp" and puts it below "Inn"; a path without a slash goes directly
  // below the instance. A parent that is itself an added object must therefore stand earlier in
  // the list.
  auto& added = SceneObject::Make(isChild ? path : path.substr(slash + 1));
  if (auto* parent = FindBelow(instance.GetTransform(), isChild ? "" : path.substr(0, slash))) {
    added.GetTransform().SetParent(&parent->GetTransform());
  }
}

// None when the entry is to be skipped.
Object* ChooseTarget(SceneObject& object, const PropertyData& data, const SceneObject& instance) {
  if (MeansSceneObject(data.objectType)) return &object;
  const Type* type = ReflectionUtils::FindType(data.objectType);
  if (!type) {
    LogError("Component type " + data.objectType + " not found", &instance);
    return nullptr;
  }
  Component* found = FirstOf(object, *type);
  // The component that was found can be of another type than the one named, so its own type is
  // asked about. The named type counts only when a component would have to be added.
  if (!MayHaveType(found ? *Types::Of(*found) : *type)) {
    LogError("A space can't have a " + data.objectType, &instance);
    return nullptr;
  }
  if (found) return found;
  LogWarning(Format("Component {0} not found on {1}. Adding component {0} to {1}", data.objectType,
                    object.GetTransform().Describe()),
             &instance);
  // If the component can't be added, null makes Apply leave out this entry.
  try {
    return &object.Add(type->fullName);
  } catch (const std::exception& error) {
    LogError(
        Format("Error applying override to {0}: {1}", data.PropertyTypelessPath(), error.what()),
        &instance);
    return nullptr;
  }
}

OverrideInfoNode NodeFor(const PropertyData& data, Ref<Transform> root) {
  // Runs later, while the tree is being written, so it has its own copy of the data, and a Ref
  // that gives null if the root has ended by then.
  const auto decode = [data, root](std::type_index memberType, const Value&) {
    return PrefabOverrides::DeserializeValue(data, memberType, root.Get());
  };
  return {data.PropertyTypelessPath(), data.serializedValue, {}, decode};
}

// Sorts by the first step of the path, so "color.r" takes the turn of "color". Overrides may write
// type names with dots, which become "::" for the lookup. A type that isn't found gets turn 0.
int TurnIn(const OverridePropertyData& entry) {
  const Type* type = Types::Find(Replace(entry.data.objectType, ".", "::"));
  const std::string path = entry.data.PropertyTypelessPath();
  return type ? TurnOf(*type, path.substr(0, path.find('.'))) : 0;
}

template <class T>
T Parsed(const std::optional<T>& value) {
  // Makes an exception of text that can't be parsed. DeserializeValue logs it with the value and
  // the type, which aren't known here.
  if (!value) throw std::invalid_argument("it is no " + NameOf(typeid(T)));
  return *value;
}

Value ReadReference(const PropertyData& data, const Transform* root) {
  if (data.serializedValue.empty()) return data.serializedObject;
  const auto reference = FromText<SerializedObjectReferencePath>(data.serializedValue);
  if (!root) {
    LogError("Root transform is null, can't find referenced object using relative path");
    return {};
  }
  SceneObject* object = FindBelow(*root, reference.path);
  if (!object) throw std::invalid_argument("there is no " + reference.path);
  // From 1 on, the index alone decides and objectType isn't looked at. An index past the last
  // component makes at() throw, so no reference is written.
  if (reference.componentIndex >= 1) return object->Components().at(reference.componentIndex);
  if (MeansSceneObject(reference.objectType)) return object;
  return &object->GetTransform();
}

Value ReadEnumeration(const std::string& text, std::type_index memberType) {
  const auto number = ParseNumber<int>(text);
  // A member that isn't a bool gets the number if the text is one, and otherwise the text itself,
  // such as an enumerator's name. For a bool, a number that ParseFlag doesn't accept is true only
  // if it is 1.
  if (memberType != typeid(bool)) return number ? Value(*number) : Value(text);
  if (const auto flag = ParseFlag(text)) return *flag;
  if (number) return *number == 1;
  LogError("Failed to parse enum as bool value " + text);
  return 0;
}

Value Read(const PropertyData& data, std::type_index memberType, const Transform* root) {
  const std::string& text = data.serializedValue;
  switch (data.serializedPropertyType) {
    case PropertyType::Generic:
      // No value means that nothing is written for the member itself; the entry's children bring
      // their own values.
      return {};
    case PropertyType::Integer:
    case PropertyType::ArraySize:
      return Parsed(ParseNumber<int>(text));
    case PropertyType::Boolean:
      return Parsed(ParseFlag(text));
    case PropertyType::Float:
      return Parsed(ParseNumber<float>(text));
    case PropertyType::String:
      return text;
    case PropertyType::Color:
      return FromText<Color>(text);
    case PropertyType::Vector2:
      return FromText<Vector2>(text);
    case PropertyType::Vector3:
      return FromText<Vector3>(text);
    case PropertyType::Quaternion:
      return FromText<Quaternion>(text);
    case PropertyType::ObjectReference:
      return ReadReference(data, root);
    case PropertyType::Enum:
      return ReadEnumeration(text, memberType);
    case PropertyType::Rect:
    case PropertyType::AnimationCurve:
    case PropertyType::Bounds:
      LogWarning(ToText(data.serializedPropertyType) + " not implemented");
      return {};
    default:
      // A kind that isn't read here leaves the member as it was, with a warning.
      LogWarning(ToText(data.serializedPropertyType) + " deserialization not implemented");
      return {};
  }
}

}  // namespace

void PrefabOverrides::ApplyOverrides(SceneObject& instance) const {
  // Writing a member can end the instance. Its memory has to last, because the error lines below
  // still use it.
  const Hold memory(&instance);
  const Raised applied(areApplied_);
  const Acting as(std::max(ActsFor(), Acting::Now()));
  if (!MayChangeByName(instance)) return LogError("A space can't change " + instance.name, this);
  LogInfo("[PrefabOverrides] Applying overrides to " + instance.name, this);
  // Added objects must exist before an override can name them. Components go before the overrides
  // too: an entry for a removed type then finds none, and ChooseTarget adds a fresh one.
  for (const auto& added : overridesDataCollection.addedGameObjects)
    AddObject(instance, added.path);
  for (const auto& removed : overridesDataCollection.removedComponents) Remove(instance, removed);
  // Applying an entry can lead to another ApplyOverrides. Each run starts with an empty list and
  // puts the outer one back at its end.
  const auto outer = std::exchange(renamed, {});
  for (const auto& [path, entries] : overridesDataCollection.overrides) {
    const Ref root = &instance;
    const Ref object = root ? FindBelow(root->GetTransform(), path) : nullptr;
    // Follows the object's name from entry to entry: one that goes from A to B to C is listed
    // under both A and B.
    std::string name = object ? object->name : "";
    auto inTurn = entries;
    // Entries with the same turn keep their recorded order, which a plain sort wouldn't promise.
    std::ranges::stable_sort(inTurn, {}, TurnIn);
    for (const auto& entry : inTurn) {
      // Caught for each entry, so that one which throws doesn't keep the rest from being applied.
      try {
        Apply(root.Get(), object.Get(), entry, path);
      } catch (const std::exception& error) {
        LogError(Format("Error applying override to {0} {1}: {2}", instance.name,
                        entry.data.propertyPath, error.what()),
                 &instance);
      }
      // The next ones of the same object may refer to it by either name.
      if (object && object->name != name) renamed.emplace(name, object), name = object->name;
    }
  }
  renamed = outer;
}

void PrefabOverrides::Remove(SceneObject& instance, const RemovedComponentData& removed) const {
  const auto& [path, typeName] = removed;
  SceneObject* object = FindBelow(instance.GetTransform(), path);
  if (!object) return LogError("Game object " + path + " not found in " + instance.name, &instance);
  const Type* type = Types::Find(typeName);
  Component* component = type ? FirstOf(*object, *type) : nullptr;
  if (!component)
    return LogError("Component " + typeName + " not found in " + object->name, object);
  // FindBelow has asked only about the object; a component on it can still be one that may not be
  // changed.
  if (!MayChangeByName(*component)) {
    return LogError("A space can't take away a " + typeName, object);
  }
  LogInfo("Removing component " + typeName + " from " + Owner().name, &instance);
  // It has to be gone before the overrides are written, as ChooseTarget would otherwise pick it.
  DestroyNow(component);
}

// Writes a single entry. Unlike in ApplyOverrides, an exception reaches the caller, and a new name
// isn't added to the list.
void PrefabOverrides::ApplyOverrideData(SceneObject* instance, const OverridePropertyData& entry,
                                        const std::string& gameObjectPath) {
  const Ref object = instance ? FindBelow(instance->GetTransform(), gameObjectPath) : nullptr;
  Apply(instance, object.Get(), entry, gameObjectPath);
}

void PrefabOverrides::Apply(SceneObject* instance, SceneObject* object,
                            const OverridePropertyData& entry, const std::string& gameObjectPath) {
  // Callers pass on what they have looked up without testing it; a null is logged here and the
  // entry left out.
  if (!instance) return LogError("Instance game object is null");
  const Ref root = &instance->GetTransform();
  if (!object) return LogError("Child object not found: " + gameObjectPath, instance);
  const Acting as(std::max(object->ActsFor(), Acting::Now()));
  Object* target = ChooseTarget(*object, entry.data, *instance);
  if (!target) return;
  if (auto* component = dynamic_cast<Component*>(target)) Foreign::Fill(*component);

  // The entry goes in before its children, so that their paths meet its node: with "color" in
  // place, "color.r" becomes a child of it and no second "color" is made.
  std::vector nodes{NodeFor(entry.data, root)};
  for (const auto& child : entry.children) nodes.push_back(NodeFor(child.data, root));
  // Throws if one of the paths has no step, before anything has been written into the target.
  auto tree = OverrideInfoNode::BuildTree(std::move(nodes), "");
  ReflectionOverrides::GetModifiedObject(target, tree);
}

Value PrefabOverrides::DeserializeValue(const PropertyData& data, std::type_index memberType,
                                        Transform* root) {
  // Text that can't be read costs only this one member: the empty value means that nothing is
  // written, and the tree's other nodes go on.
  try {
    return Read(data, memberType, root);
  } catch (const std::exception& error) {
    LogError(
        Format("Error deserializing value {0}({1}) as {2} for serializedPropertyType: {3}: {4}",
               data.serializedValue, "string", ReflectionUtils::NameOf(memberType),
               ToText(data.serializedPropertyType), error.what()));
    return {};
  }
}

}  // namespace zevrin::content::objects

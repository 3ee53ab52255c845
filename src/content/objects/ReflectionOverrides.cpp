/*
 * Writes a tree of overrides into the members of an object or a plain value. GetModifiedObject
 * looks up a member for each child node and hands it to WriteMember, which rewrites a list, sets a
 * whole value, sends a record through the scene reader or descends into the member with
 * GetModifiedObject again. Lists and plain values are changed as copies and then set back, from
 * the innermost outwards. Members that are missing or don't fit are logged and passed over, but a
 * bad size or index throws through all levels, and what was set before it stays set.
 */
#include "content/objects/ReflectionOverrides.h"

#include <algorithm>
#include <stdexcept>

#include "content/objects/Reflection.h"
#include "engine/core/Console.h"
#include "engine/scene/ReferenceReader.h"
#include "engine/text/Format.h"

namespace zevrin::content::objects {
namespace {

using namespace engine;
using Node = OverrideInfoNode;

constexpr int kLongestList = 65536;  // lengths come with downloaded scenes

// True only for a reference that is null. A value of another kind, even none, doesn't count as
// missing.
bool IsMissing(const Value& value) {
  const auto* reference = value.Exactly<Ref<Object>>();
  return reference && !*reference;
}

// A node whose value comes out as none writes nothing, so the member keeps what it has.
void WriteWhole(Value& target, const Member& member, Node& node) {
  const Value& value = node.UpdateDeserializedValue(member.type, target);
  if (!value.IsNone()) ReflectionUtils::SetMemberValue(target, member, value);
}

/// Most records are known only to the reader of scene files. It changes the fields that it is given
/// and leaves the others, so their part of the tree goes that way.
class RecordReader : public ReferenceReader {
 public:
  Json Fields(const Value& target, Node& node);
  std::optional<Object*> Refer(const Json& json, bool (*fits)(const Object&)) override;

 private:
  template <class... Known>
  Json AsJson(const Value& value);
  void WhenUnknown() override { LogError("Member " + Path() + " not found"); }
  void WhenProblem(const std::string& text) override {
    LogError("Failed to set value for " + text);
  }

  std::vector<Ref<Object>> references_;  // in the JSON they are numbers: {"reference": 0}
};

template <class... Known>
Json RecordReader::AsJson(const Value& value) {
  // An object has no JSON form, so its index in references_ stands for it until Refer looks it up.
  // The reader that built the fields must therefore also read them.
  if (const auto* reference = value.Exactly<Ref<Object>>()) {
    references_.push_back(*reference);
    return Json::Object{{"reference", static_cast<std::int64_t>(references_.size() - 1)}};
  }
  // At most one of the types matches. If none does, the JSON stays null, which Fields takes for a
  // value that can't be written.
  Json json;
  ((value.Exactly<Known>() ? void(json = ToJson(*value.Exactly<Known>())) : void()), ...);
  return json;
}

// Mirrors the nodes as nested JSON: a node "color" with a child "r" of 0.5 gives {"color": {"r":
// 0.5}}. Only fields with a value are set, because the reader leaves those alone that it isn't
// given. The target stays the outer object at every depth, and the type passed on is void, since
// the types of the fields aren't known here.
Json RecordReader::Fields(const Value& target, Node& node) {
  Json fields = Json::Object();
  for (Node& child : node.Children) {
    const Json field =
        !child.Children.empty()
            ? Fields(target, child)
            : AsJson<bool, int, float, double, std::string, Vector2, Vector3, Quaternion, Color>(
                  child.UpdateDeserializedValue(typeid(void), target));
    if (!field.IsNull()) {
      fields.Set(child.Path, field);
    } else if (!child.Value.IsNone()) {
      LogError(Format("'{0}' can't be written into '{1}'", child.Path, node.Path));
    }
  }
  return fields;
}

// The way back from the number to the object. Null is a proper answer, for a reference that is
// meant to be empty; no value at all goes with a problem that has been reported.
std::optional<Object*> RecordReader::Refer(const Json& json, bool (*fits)(const Object&)) {
  const auto* number = json["reference"].As<std::int64_t>();
  if (!number || *number < 0 || *number >= std::ssize(references_)) {
    Problem("expected an object");
    return std::nullopt;
  }
  Object* given = references_[static_cast<std::size_t>(*number)].Get();
  if (!given) return nullptr;
  if (Object* part = ReflectionUtils::FindPart(*given, fits)) return part;
  Problem(given->Describe() + " has nothing that fits");
  return std::nullopt;
}

/// A list that is being changed.
class ListWriter {
 public:
  // Works on the split elements, so the member's own list is untouched until the caller sets what
  // Write returns. The member and the form are held by reference and must outlive the writer.
  ListWriter(const Value& target, const Member& member, const ListForm& form)
      : target_(target), member_(member), form_(form), elements_(form.split(member.get(target))) {}

  // Sizes go first, wherever they stand among the nodes, because Resize may refill the list. With
  // 2 elements, "size" 4 and "[3]", the other order would find index 3 out of bounds, and elements
  // already written would be lost.
  Value Write(std::vector<Node>& nodes) {
    for (Node& node : nodes) {
      if (node.Path == "size") Resize(node);
    }
    for (Node& node : nodes) {
      if (node.Path != "size") WriteElement(node);
    }
    return form_.join(elements_);
  }

 private:
  void Resize(Node& node) {
    const int* size = node.UpdateDeserializedValue(member_.type, target_).Exactly<int>();
    // Only an exact int passes, from 0 to kLongestList inclusive. The check stands before the
    // allocation, so a huge length never gets that far.
    if (!size || *size < 0 || *size > kLongestList) {
      throw std::invalid_argument('"' + node.Value.ToText() + "\" is no size of " + member_.name);
    }
    // An equal size keeps the elements. Any other replaces them all, even those that would still
    // have room: from 3 to 5 gives five new ones.
    if (*size != std::ssize(elements_)) elements_.assign(*size, form_.newElement());
  }

  void WriteElement(Node& node) {
    if (!node.Path.starts_with('[') || !node.Path.ends_with(']')) {
      return LogWarning(
          Format("Array element path {0}.{1} {2} is not in the format '[index]'. "
                 "Skipping modification.",
                 target_.ToText(), member_.name, node.Path));
    }
    // "[2]" gives 2. "[-1]" throws and ends the writing of this list, whereas "[7]" in a list of 3
    // is only a warning and the other elements are still written.
    const auto index = ParseNumber<int>(node.Path.substr(1, node.Path.size() - 2));
    if (!index || *index < 0) throw std::invalid_argument(node.Path + " is no index");
    if (*index >= std::ssize(elements_)) {
      return LogWarning(
          Format("Index {0} is out of bounds for array {1}.{2}. Skipping modification.", *index,
                 target_.ToText(), member_.name));
    }
    Value& element = elements_[*index];
    // Only a warning, since a node without children can still fill the empty place. One with
    // children finds nothing to change there and is passed over.
    if (IsMissing(element)) LogWarning(Format("Array element at index {0} is null.", *index));
    if (node.Children.empty()) return Replace(element, node);
    if (element.GetKind() == Value::Kind::Other && !TypeRegistry::HasFields(element.Type())) {
      RecordReader reader;
      const JsonReader::Step step(reader, member_.name);
      element = form_.read(element, reader.Fields(target_, node), reader);
    } else if (!IsMissing(element)) {
      // Has to be stored again: a plain value is changed only in the copy that comes back.
      element = ReflectionOverrides::GetModifiedObject(element, node);
    }
  }

  // Dresses the element up as a member, so that it gets the checks and log lines of
  // SetMemberValue, under a name such as "points[2]". The trip through join and split has the real
  // list type judge the value. SetWhole relies on what that throws when it tries the parts of an
  // object one after the other.
  void Replace(Value& element, Node& node) {
    const auto get = [&](const Value&) { return element; };
    const auto set = [&](Value&, const Value& value) {
      element = form_.split(form_.join({value})).front();  // throws for what the list can't hold
    };
    WriteWhole(target_, {member_.name + node.Path, form_.elementType, get, set}, node);
  }

  Value target_;
  const Member& member_;
  const ListForm& form_;
  std::vector<Value> elements_;
};

// False means that nothing was written and the caller must go another way: the target is a plain
// value, the member can't be set or is a container, or its fields are registered and can be
// reached one by one.
bool WriteAsRecord(const Value& target, const Member& member, Node& node) {
  const auto* object = target.Exactly<Ref<Object>>();
  // A container would be replaced, not changed.
  const bool isContainer = ReflectionUtils::NameOf(member.type).starts_with("std::");
  if (!object || !member.set || isContainer || TypeRegistry::HasFields(member.type)) return false;
  RecordReader reader;
  const JsonReader::Step step(reader, member.name);
  const MemberOfType& known = *Types::Of(**object)->FindMember(member.name);
  Types::Set(**object, known, reader.Fields(target, node), reader);
  return true;
}

// The order of the cases matters. A list goes first and is written through its children alone, so
// a value on its own node is ignored. A node without children then replaces the value whole, even
// a null reference, before the test for null below turns away changes to what isn't there.
void WriteMember(Value& target, const Member& member, Node& node) {
  if (const ListForm* list = member.list) {
    LogInfo(
        Format("Child {0}.{1} is an array. Recursively modifying it.", target.ToText(), node.Path));
    const Value changed = ListWriter(target, member, *list).Write(node.Children);
    return ReflectionUtils::SetMemberValue(target, member, changed);
  }
  const Value present = ReflectionUtils::GetMemberValue(target, member);
  const bool isRecord = present.GetKind() == Value::Kind::Other;
  if (node.Children.empty()) {
    if (!isRecord || TypeRegistry::IsKnownEngineType(member.type)) {
      return WriteWhole(target, member, node);
    }
  } else if (isRecord && WriteAsRecord(target, member, node)) {
    return;
  }
  if (IsMissing(present)) {
    return LogWarning(
        Format("Child object {0}.{1} is null. Can't modify it.", target.ToText(), node.Path));
  }
  // For "color.r" the colour read above is a copy: r is changed in it, and only this call brings
  // the colour into the target.
  ReflectionUtils::SetMemberValue(target, member,
                                  ReflectionOverrides::GetModifiedObject(present, node));
}

}  // namespace

Value ReflectionOverrides::GetModifiedObject(Value target, Node& node) {
  // A node that is a leaf itself names a member of the target. A root with an empty path skips
  // this and has only its children written.
  if (!node.Path.empty() && node.Children.empty()) {
    if (const auto member = ReflectionUtils::GetMember(target, node.Path)) {
      WriteWhole(target, *member, node);
    } else {
      LogError("Member " + node.Path + " not found in " + ReflectionUtils::TypeNameOf(target));
    }
  }
  for (Node& child : node.Children) {
    if (const auto member = ReflectionUtils::GetMember(target, child.Path)) {
      WriteMember(target, *member, child);
    } else {
      LogError(
          Format("Member '{0}' not found in '{1}' while processing child overrides for {2} "
                 "'{3}'",
                 child.Path, ReflectionUtils::TypeNameOf(target), target.ToText(), node.Path));
    }
  }
  return target;
}

// The map hands over the values sorted by path, not in the order in which they were given.
Value ReflectionOverrides::ModifyFields(Value target, const Values& propertyValues) {
  std::vector<Node> nodes;
  for (const auto& [path, value] : propertyValues) nodes.push_back({path, value});
  Node root = Node::BuildTree(std::move(nodes), "");
  return GetModifiedObject(std::move(target), root);
}

void ReflectionOverrides::PrintDebugWithIdentations(
    const std::map<std::string, Values>& structModifications) {
  std::string text;
  for (const auto& [path, values] : structModifications) {
    // Two spaces for each dot: "a.b.c" is indented by 4 and its values by 6. The map's order puts
    // "a" before "a.b", so a parent stands above its children.
    const std::string indent(2 * std::ranges::count(path, '.'), ' ');
    text += indent + path + '\n';
    for (const auto& [name, value] : values) {
      text += indent + "  " + name + ": " + value.ToText() + '\n';
    }
  }
  LogInfo(text);
}

}  // namespace zevrin::content::objects

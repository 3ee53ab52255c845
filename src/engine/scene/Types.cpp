/*
 * Keeps one registry of class descriptions, through which an object's public members can be read,
 * written, copied and called by name. Types::Enter() creates or resets a Type, and Type::Add()
 * then turns rows of constant tables into members and operations whose closures do the work.
 * Look-ups hand out plain pointers into the registry, so registration has to be finished before
 * them. Types::Call(), Set() and Copy() check whether whoever acts may change the object before
 * they run such a closure. A field is written in place, while a property goes through a temporary
 * value that is handed to its setter. The rest turns texts and references into values and types
 * into readable names.
 */
#include "engine/scene/Types.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <map>
#include <memory>
#include <stdexcept>
#include <unordered_map>

#include "engine/core/Console.h"
#include "engine/scene/Filling.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Rights.h"
#include "engine/text/Numbers.h"

namespace engine {
namespace {

// byType owns the descriptions and the other two only point to them. That holds because no entry
// is ever erased, and a class entered again keeps its address.
struct Registry {
  std::unordered_map<std::type_index, std::unique_ptr<Type>> byType;
  std::vector<const Type*> all;
  std::map<std::string, const Type*, std::less<>> byName;  // short and full ones
};

// Made at the first use and never destroyed, so it can be used while static objects are still
// being built or already being torn down, in whatever order that happens.
Registry& TheRegistry() {
  static auto* registry = new Registry;
  return *registry;
}

/// Whether a text can be read as a flag or number, if such a one is wanted.
bool Spells(const std::string& text, std::type_index type) {
  if (type == typeid(bool)) return ParseFlag(text).has_value();
  const bool isNumber = type == typeid(int) || type == typeid(float) || type == typeid(double);
  return !isNumber || ParseNumber<double>(text);
}

// The overload that the arguments fit best; of two that fit alike, the one that takes more of them.
const Operation* ChooseOverload(const Type& type, std::string_view name,
                                const std::vector<Value>& arguments) {
  const Operation* best = nullptr;
  // Starts below 0 so that an overload without parameters, whose fit is 0, can still win.
  int bestFit = -1;
  for (const auto& operation : type.Operations()) {
    if (operation.name != name) continue;
    int fit = 0;
    for (std::size_t i = 0; i < operation.parameters.size(); ++i) {
      if (i >= arguments.size()) {
        // A parameter left out must have a fallback, and it adds nothing to the fit. So without
        // arguments, f() and f(x = 1) both score 0.
        if (!operation.parameters[i].fallback.IsNone()) continue;
        fit = -1;
        break;
      }
      const int one = operation.fits(i, arguments[i]);
      if (one == 0) {
        fit = -1;
        break;
      }
      fit += one;
    }
    // Strictly greater, so of equal fits the one registered first stays. Surplus arguments don't
    // count against an overload: given one argument that fits, f() scores 0 and f(x) more, so f(x)
    // is called.
    if (fit > bestFit) {
      bestFit = fit;
      best = &operation;
    }
  }
  return best;
}

void CheckActor(const Object& object) {
  if (MayChangeByName(object)) return;
  throw std::invalid_argument("a space can't change " + object.Describe());
}

// What a call sets. No list: whoever calls may be going through it.
const MemberOfType* FindSettable(const Type& type, std::string_view name) {
  const MemberOfType* member = type.FindMember(name);
  return member && member->CanBeSet() && !member->list ? member : nullptr;
}

// Somebody may be going through a list, or have kept a part of it, once callbacks have run.
void CheckUse(const Object& object, const MemberOfType& member) {
  const auto* component = dynamic_cast<const Component*>(&object);
  // Only a component has a beginning to wait for. Any other object counts as in use from the
  // start.
  const bool isInUse = !component || component->HasBegun();
  if (!isInUse || !member.hasList || !Foreign::Acts()) return;
  throw std::invalid_argument("a space can't change " + member.name + " of " + object.Describe() +
                              " while it is in use");
}

void SetProperty(const detail::MemberEntry& entry, Object& object, void* place) {
  const Filling filling(object);
  entry.set(object, place);
}

// A named type instead of a lambda, because TurnOf() recognises writable properties by finding it
// inside the std::function.
struct PropertyCopier {
  detail::MemberEntry entry;

  void operator()(const Object& from, Object& to, const Copying& copying) const {
    entry.get(from, [&](void* place) {
      // Copies the value onto itself. It is already a temporary from the getter, and this pass is
      // what lets `copying` redirect it before the setter of the target sees it.
      entry.access->copy(place, place, copying);
      SetProperty(entry, to, place);
    });
  }
};

/// What changes a member.
struct Setter {
  detail::MemberEntry entry;

  void operator()(Object& object, const Value& value) const {
    if (entry.find) return entry.access->set(entry.find(object), value);
    // The getter is run only to get a temporary of the right type. Its value is overwritten and
    // then given to the setter.
    entry.get(object, [&](void* place) {
      entry.access->set(place, value);
      SetProperty(entry, object, place);
    });
  }
  /// Throws std::invalid_argument when the member can't have that value.
  void Try(Object& object, const Value& value) const {
    // For a property the conversion is tried on the temporary alone and the setter isn't called,
    // so what the setter itself would refuse goes unnoticed here.
    if (!entry.find)
      return entry.get(object, [&](void* place) { entry.access->set(place, value); });
    void* place = entry.find(object);
    const Value before = entry.access->get(place);
    // If the conversion throws, nothing has been assigned yet, so the field needs restoring only
    // after a success.
    entry.access->set(place, value);
    entry.access->set(place, before);
  }
};

bool TakesValue(const std::function<void(Object&, const Value&)>& set, Object& object,
                const Value& value) {
  try {
    // target() is null for anything but a Setter, so `set` must come from a member that can be
    // set, as FindSettable() makes sure.
    set.target<Setter>()->Try(object, value);
  } catch (const std::invalid_argument&) {
    return false;
  } catch (const std::exception&) {
    // Its value can't be read yet.
  }
  return true;
}

}  // namespace

MemberOfType::MemberOfType(const detail::MemberEntry& entry)
    : name(entry.name),
      type(entry.access->type),
      list(entry.access->list),
      hasList(entry.access->hasList) {
  entry.find ? BeField(entry) : BeProperty(entry);
}

void MemberOfType::BeField(const detail::MemberEntry& entry) {
  const auto* access = entry.access;
  const auto find = entry.find;
  // `find` wants a mutable object, but get and copy only read from the place it returns.
  const auto look = [find](const Object& object) { return find(const_cast<Object&>(object)); };
  // Events have no get in their access table. They end up with neither get nor set_, yet can still
  // be read from JSON and copied.
  if (access->get) {
    get = [=](const Object& object) { return access->get(look(object)); };
    set_ = Setter{entry};
  } else {
    event = find;
  }
  // The closures capture copies, never the entry by reference, since TypeEntry::Property() and
  // Field() pass one that lives on their stack.
  read_ = [=](Object& object, const Json& json, JsonReader& reader) {
    access->read(reader, json, find(object));
  };
  copy = [=](const Object& from, Object& to, const Copying& copying) {
    access->copy(look(from), find(to), copying);
  };
}

void MemberOfType::BeProperty(const detail::MemberEntry& entry) {
  const auto* access = entry.access;
  const auto getter = entry.get;
  get = [=](const Object& object) {
    Value value;
    getter(object, [&](void* place) { value = access->get(place); });
    return value;
  };
  // A property without a setter keeps set_, read_ and copy empty, which is how CanBeSet() and
  // CanBeRead() tell.
  if (!entry.set) return;
  set_ = Setter{entry};
  read_ = [=](Object& object, const Json& json, JsonReader& reader) {
    // The JSON is read over the current value, and the result reaches the object through the
    // setter, as with any other change.
    getter(object, [&](void* place) {
      access->read(reader, json, place);
      SetProperty(entry, object, place);
    });
  };
  copy = PropertyCopier{entry};
}

Operation::Operation(const detail::MethodEntry& entry)
    : name(entry.name), fits(entry.fits), call_(entry.call) {
  for (const auto* type : entry.parameters) parameters.push_back({"", *type, {}});
}

// May move the members already there, so pointers from FindMember() don't outlast a further Add().
void Type::Add(std::span<const detail::MemberEntry> members) {
  for (const auto& entry : members) members_.push_back(MemberOfType(entry));
}

void Type::Add(std::span<const detail::MethodEntry> methods) {
  for (const auto& entry : methods) {
    operations_.push_back(Operation(entry));
  }
}

// Works on the operation added last, so it has to follow its Add() directly. Names count from the
// first parameter and defaults from the end: with three parameters and one default, index is 3 - 1
// = 2, and the third gets it. Too many of either make at() throw std::out_of_range.
void Type::NameParameters(std::initializer_list<const char*> names,
                          std::initializer_list<Value> lastDefaults) {
  auto& parameters = operations_.back().parameters;
  std::size_t index = 0;
  for (const char* name : names) parameters.at(index++).name = name;
  index = parameters.size() - lastDefaults.size();
  for (const Value& fallback : lastDefaults) parameters.at(index++).fallback = fallback;
}

const MemberOfType* Type::FindMember(std::string_view member) const {
  const auto found = std::ranges::find(members_, member, &MemberOfType::name);
  return found == members_.end() ? nullptr : &*found;
}

// Fields, events, read-only properties and unknown names share turn 0. A writable property gets
// its position plus one, so the member at index 2 has turn 3.
int TurnOf(const Type& type, std::string_view member) {
  const MemberOfType* found = type.FindMember(member);
  if (!found || !found->copy.target<PropertyCopier>()) return 0;
  // Enter() adds "enabled" ahead of the described members, so by position it would come first
  // among the properties. This puts it behind all of them.
  if (member == "enabled") return std::numeric_limits<int>::max();
  return 1 + static_cast<int>(found - type.Members().data());
}

Type& Types::Enter(const std::type_info& type, bool hasShortName, bool isComponent) {
  const Type* namesake = hasShortName ? Find(NameOf(type)) : nullptr;
  // Entering the same class again is allowed; only another class with that short name is refused.
  if (namesake && namesake != Find(type)) {
    throw std::logic_error(FullNameOf(type) + " can't have the name of " + namesake->fullName);
  }
  auto& entry = TheRegistry().byType[type];
  // Only a new class is allocated and listed. A known one is reset in place, so pointers to it
  // stay valid and All() doesn't name it twice.
  if (!entry) {
    entry = std::make_unique<Type>();
    TheRegistry().all.push_back(entry.get());
  }
  *entry = Type();
  entry->name = NameOf(type);
  entry->fullName = FullNameOf(type);
  entry->isForSpaces = ForSpaces::IsMeant();
  // The template Enter() replaces this for classes that have a default constructor and aren't
  // abstract.
  entry->make_ = []() -> Object* { return nullptr; };  // files may name a class that can't be made
  TheRegistry().byName[entry->fullName] = entry.get();
  if (hasShortName) TheRegistry().byName[entry->name] = entry.get();
  if (isComponent) {
    TypeEntry<Component>(*entry).Property<&Component::IsEnabled, &Component::SetEnabled>("enabled");
  }
  return *entry;
}

const Type* Types::Find(const std::type_info& type) {
  const auto found = TheRegistry().byType.find(type);
  return found == TheRegistry().byType.end() ? nullptr : found->second.get();
}

const Type* Types::Find(std::string_view name) {
  const auto found = TheRegistry().byName.find(name);
  return found == TheRegistry().byName.end() ? nullptr : found->second;
}

const Type& Types::Get(std::string_view name) {
  if (const Type* type = Find(name)) return *type;
  throw std::invalid_argument("There is no type " + std::string(name));
}

const Type& Types::Get(std::type_index type) {
  const auto found = TheRegistry().byType.find(type);
  if (found == TheRegistry().byType.end())
    throw std::invalid_argument("A required type isn't registered");
  return *found->second;
}

const std::vector<const Type*>& Types::All() {
  return TheRegistry().all;
}

// Says nothing about arguments, and is false for a class that isn't registered, where Takes()
// throws.
bool Types::Has(const Object& object, std::string_view operation) {
  const Type* type = Of(object);
  if (!type) return false;
  const auto& operations = type->Operations();
  if (std::ranges::find(operations, operation, &Operation::name) != operations.end()) return true;
  return FindSettable(*type, operation);
}

bool Types::Takes(const Object& object, std::string_view operation, const Value& argument) {
  const Type& type = Get(typeid(object));
  // No argument means a call without any. Members are left out, as setting one needs a value.
  if (argument.IsNone()) return ChooseOverload(type, operation, {});
  const Operation* chosen = ChooseOverload(type, operation, {argument});
  if (!chosen) {
    const MemberOfType* member = FindSettable(type, operation);
    // The const_cast is bearable because the trial puts a field back to its former value and keeps
    // a property's in a temporary.
    return member && TakesValue(member->set_, const_cast<Object&>(object), argument);
  }
  const auto* text = argument.Exactly<std::string>();
  // A fit looks at the kind of argument, not at what a text says, so "abc" for a number is caught
  // here. Without parameters the text is dropped and can't be wrong.
  return !text || chosen->parameters.empty() || Spells(*text, chosen->parameters.front().type);
}

Value Types::Call(Object& object, std::string_view name, const std::vector<Value>& arguments) {
  CheckActor(object);
  return CallAnyway(object, name, arguments);
}

Value Types::Call(Object& object, const Operation& operation, const std::vector<Value>& arguments) {
  CheckActor(object);
  // Holds until the call returns. Taking the greater of the two means that a call can't lower what
  // is already in force.
  const Acting as(std::max(object.ActsFor(), Acting::Now()));
  return operation.call_(object, arguments);
}

// Leaves out CheckActor(), so the caller answers for whether the object may be changed. The check
// for lists in use still applies.
Value Types::CallAnyway(Object& object, std::string_view name,
                        const std::vector<Value>& arguments) {
  const auto refuse = [&](const char* why) {
    return std::invalid_argument(object.Describe() + " has no " + std::string(name) + why);
  };
  const Type* type = Of(object);
  if (!type) throw refuse("");
  const Acting as(std::max(object.ActsFor(), Acting::Now()));
  if (const Operation* operation = ChooseOverload(*type, name, arguments)) {
    // call_ indexes its arguments without a range check, so their number must match exactly. For
    // f(a, b = 5), {1} becomes {1, 5} and {1, 2, 3} becomes {1, 2}.
    std::vector<Value> fitting;
    for (std::size_t i = 0; i < operation->parameters.size(); ++i) {
      fitting.push_back(i < arguments.size() ? arguments[i] : operation->parameters[i].fallback);
    }
    return operation->call_(object, fitting);
  }
  const auto* member = FindSettable(*type, name);
  if (!member || arguments.empty()) throw refuse(" that takes these arguments");
  // FindSettable() has ruled out members that are lists themselves. This stops those that are
  // records with a list inside.
  CheckUse(object, *member);
  member->set_(object, arguments.front());
  return {};
}

// The member must belong to the object's class and be settable: an empty set_ throws
// std::bad_function_call. The same goes for read_ and copy below.
void Types::Set(Object& object, const MemberOfType& member, const Value& value) {
  CheckActor(object);
  CheckUse(object, member);
  member.set_(object, value);
}

void Types::Set(Object& object, const MemberOfType& member, const Json& json, JsonReader& reader) {
  CheckActor(object);
  CheckUse(object, member);
  member.read_(object, json, reader);
}

// Both checks concern the target alone.
void Types::Copy(const Object& from, Object& to, const MemberOfType& member) {
  CheckActor(to);
  CheckUse(to, member);
  member.copy(from, to, {});
}

void detail::ReadText(const std::string& text, bool mayBeJson, const std::type_info& type,
                      bool (*read)(JsonReader&, const Json&, void*), void* place) {
  // Starts as a JSON string and stays one if parsing throws. So "[1, 2]" becomes a list, while
  // "noon" is read as a text.
  Json json(text);
  try {
    if (mayBeJson) json = ParseJson(text);
  } catch (const std::exception&) {
    // Dates and their like stand in JSON as texts.
  }
  JsonReader reader;
  if (!read(reader, json, place)) {
    throw std::invalid_argument('"' + text + "\" is no " + NameOf(type));
  }
}

void Value::StoreText(std::string text) {
  Store(std::move(text));
}

// Stored as Ref<Object> whatever the object's class, because ReferredObject() looks for exactly
// that type.
void Value::StoreReference(Object* object) {
  Store(Ref<Object>(object));
}

// Null also stands for a value that is none; any other value that isn't a reference throws.
// `wanted` only serves the message, so whether the object is of that class is left to the caller.
Object* Value::ReferredObject(const std::type_info& wanted) const {
  if (const auto* reference = Exactly<Ref<Object>>()) return reference->Get();
  if (!IsNone()) DoesNotFit(wanted);
  return nullptr;
}

void Value::DoesNotFit(const std::type_info& type) const {
  throw std::invalid_argument("\"" + ToText() + "\" is no " + NameOf(type));
}

std::string FullNameOf(const std::type_info& type) {
  // The demangled name comes from malloc(), hence std::free as the deleter. It is null on failure,
  // and then the mangled name is used.
  const std::unique_ptr<char, void (*)(void*)> text(
      abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
  return text ? text.get() : type.name();
}

std::string NameOf(const std::type_info& type) {
  const std::string full = FullNameOf(type);
  const auto arguments = full.find('<');
  // Searches backwards from the first '<', so colons within template arguments don't count:
  // "a::Box<b::Item>" gives "Box<b::Item>". Without a '<' the search starts at the end of the
  // name.
  const auto colon = full.rfind(':', arguments);
  return colon == std::string::npos ? full : full.substr(colon + 1);
}

}  // namespace engine

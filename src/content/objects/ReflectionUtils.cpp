/*
 * Finds, reads and writes members by name, with one Member form for engine objects and plain
 * values. A target that is a reference is looked up in engine::Types, any other in TypeRegistry. A
 * write reads the present value, compares the kinds in CheckFit and then goes through SetWhole,
 * which for an object may end at one of its components. The standard exceptions thrown on that way
 * end in SetMemberValue as an error line, so its callers aren't told whether the write succeeded.
 */
#include <boost/core/demangle.hpp>
#include <map>
#include <stdexcept>

#include "content/objects/Reflection.h"
#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneReader.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"

namespace zevrin::content::objects {

using engine::LogError;
using engine::Object;
using engine::Ref;
using engine::Value;

namespace {

// The target must refer to an object; a plain value or a null reference has none to give.
Object& ObjectOf(const Value& target) {
  return *target.As<Ref<Object>>();
}

// The setter keeps a reference to the entry, so that must outlive the Member. Without a setter
// `set` stays empty, which is how SetMemberValue knows a member that can only be read.
Member AsMember(const engine::MemberOfType& known) {
  Member member{known.name, known.type,
                [get = known.get](const Value& target) { return get(ObjectOf(target)); }};
  member.list = known.list;
  if (known.CanBeSet()) {
    member.set = [&known](Value& target, const Value& value) {
      engine::Types::Set(ObjectOf(target), known, value);
    };
  }
  return member;
}

template <class... Numbers>
bool IsNoneOf(std::type_index type) {
  return ((type != typeid(Numbers) && type != typeid(std::make_unsigned_t<Numbers>)) && ...);
}

// Enumerations are whole numbers that keep their own type. A 3 of type int or unsigned int is
// none; a 3 of a type outside this list is.
bool IsEnumeration(const Value& value) {
  return value.GetKind() == Value::Kind::Whole &&
         IsNoneOf<signed char, short, int, long, long long>(value.Type());
}

/// What of an object a member can refer to is known only by trying.
void SetWhole(Value& target, const Member& member, const Value& value) {
  const auto* reference = value.Exactly<Ref<Object>>();
  if (!reference || !*reference) return member.set(target, value);
  std::exception_ptr misfit;
  const auto fits = [&](const Object& part) {
    try {
      // The try is the write itself: the first part that doesn't throw has been set, and the
      // search ends there.
      member.set(target, &part);
      return true;
    } catch (const std::invalid_argument&) {
      // The first misfit is kept for the log, rather than that of whichever component came last.
      if (!misfit) misfit = std::current_exception();
      return false;
    }
  };
  if (!ReflectionUtils::FindPart(**reference, fits)) std::rethrow_exception(misfit);
}

}  // namespace

// Only types that were found are cached, each under the name as it was asked for. An unknown name
// is thus searched and logged anew each time, and can still be found once its type is there.
const engine::Type* ReflectionUtils::FindType(const std::string& typeName) {
  static std::map<std::string, const engine::Type*> typeCache;
  if (typeName.empty()) {
    LogError("TypeName is null or empty");
    return nullptr;
  }
  if (const auto cached = typeCache.find(typeName); cached != typeCache.end()) {
    return cached->second;
  }
  const engine::Type* type = engine::Types::Find(typeName);
  if (!type) {
    engine::LogWarning("Type '" + typeName +
                       "' not found using Type.GetType(). Attempting to search loaded assemblies.");
    type = engine::Types::Find(engine::Replace(typeName, ".", "::"));
  }
  if (!type) {
    LogError("Type '" + typeName + "' not found");
    return nullptr;
  }
  return typeCache[typeName] = type;
}

std::optional<Member> ReflectionUtils::GetMember(const Value& target, const std::string& name) {
  if (target.GetKind() != Value::Kind::Reference) {
    const Member* field = TypeRegistry::FindField(target.Type(), name);
    return field ? std::optional(*field) : std::nullopt;
  }
  const engine::Type* type = engine::Types::Of(ObjectOf(target));
  const engine::MemberOfType* member = type ? type->FindMember(name) : nullptr;
  if (!member || !member->get) return std::nullopt;  // an event has no value
  return AsMember(*member);
}

Value ReflectionUtils::GetMemberValue(const Value& target, const Member& member) {
  return member.get(target);
}

void ReflectionUtils::SetMemberValue(Value& target, const Member& member, const Value& newValue) {
  bool isEnumName = false;
  try {
    if (!member.set) throw std::invalid_argument("It can only be read");
    const Value present = member.get(target);
    CheckFit(present, newValue);
    // Noted after CheckFit and before the write, so that the line about the enumeration appears
    // only when the setter refuses the name.
    isEnumName = IsEnumeration(present) && newValue.GetKind() == Value::Kind::Text;
    SetWhole(target, member, newValue);
  } catch (const std::exception& error) {
    LogError(isEnumName ? engine::Format("Enum.Parse failed for {0} of type {1}", newValue.ToText(),
                                         NameOf(member.type))
                        : engine::Format(
                              "Failed to set value for '{0}' in '{1}' with value '{2}'. {3}",
                              member.name, TypeNameOf(target), newValue.ToText(), error.what()));
  }
}

// Anything but a SceneObject is tested by itself. For a SceneObject the reader serves only for its
// search, with "." meaning the object set as current.
Object* ReflectionUtils::FindPart(Object& object, const std::function<bool(const Object&)>& fits) {
  auto* owner = dynamic_cast<engine::SceneObject*>(&object);
  if (!owner) return fits(object) ? &object : nullptr;
  engine::SceneReader reader("");
  reader.current = owner;
  return reader.Find(".", fits);
}

void ReflectionUtils::CheckFit(const Value& present, const Value& newValue) {
  using enum Value::Kind;
  const auto have = present.GetKind(), get = newValue.GetKind();
  // References count as alike whatever they refer to, and so do whole numbers of different types;
  // the setter judges the rest. Values of kind Other need the same type, so a vector is no colour.
  const bool isAlike = have == get && (have != Other || present.Type() == newValue.Type());
  // A whole 1 may go into a float, but 1.5 not into an int. A text passes only for an enumeration.
  if (isAlike || (have == Real && get == Whole) || (IsEnumeration(present) && get == Text)) return;
  throw std::invalid_argument(NameOf(newValue.Type()) + " is no " + NameOf(present.Type()));
}

// WriteAsRecord tests this name for a leading "std::", so changing its form changes what counts as
// a container there.
std::string ReflectionUtils::NameOf(std::type_index type) {
  return type == typeid(std::string) ? "string" : boost::core::demangle(type.name());
}

std::string ReflectionUtils::TypeNameOf(const Value& target) {
  const auto* reference = target.Exactly<Ref<Object>>();
  if (!reference || !*reference) return NameOf(target.Type());
  const Object& object = **reference;
  // typeid on the object itself gives its actual class, where the Value knows only a reference to
  // Object.
  return engine::NameOf(typeid(object));
}

}  // namespace zevrin::content::objects

#pragma once
#include <functional>
#include <optional>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/scene/Types.h"

// Members by name, of objects and of plain values alike. A target is a Value: a reference to an
// object, or a value such as a colour, which is then changed in that Value.

namespace zevrin::content::objects {

/// A public field or property.
struct Member {
  std::string name;
  std::type_index type;
  std::function<engine::Value(const engine::Value& target)> get;
  std::function<void(engine::Value& target, const engine::Value& value)> set;  // may be none
  const engine::ListForm* list = nullptr;                                      // if it is one
};

/// What is known of plain values; engine::Types knows the objects.
class TypeRegistry {
 public:
  /// Values of a known type can be written whole, those of others only member by member. The
  /// engine's vectors, colours and shapes are known from the start.
  static void RegisterKnownType(std::type_index type);
  static bool IsKnownEngineType(std::type_index type);

  /// Needed only for records that hold lists themselves.
  template <class Record, class Field>
  static void RegisterField(std::string name, Field Record::*field);
  static const Member* FindField(std::type_index record, const std::string& name);
  static bool HasFields(std::type_index record);

 private:
  static void Enter(std::type_index record, Member field);
};

class ReflectionUtils {
 public:
  /// By its name in scene files, or in full: "engine::Light" or "engine.Light". None, with an error
  /// line, if there is none.
  static const engine::Type* FindType(const std::string& typeName);

  static std::optional<Member> GetMember(const engine::Value& target, const std::string& name);
  static std::type_index GetUnderlyingType(const Member& member) { return member.type; }
  static engine::Value GetMemberValue(const engine::Value& target, const Member& member);
  /// What goes wrong is an error line, and the member stays as it is.
  static void SetMemberValue(engine::Value& target, const Member& member,
                             const engine::Value& newValue);
  /// What a reference to an object means, as in a scene's file: the object, or else the first of
  /// its components that fits. None if nothing does.
  static engine::Object* FindPart(engine::Object& object,
                                  const std::function<bool(const engine::Object&)>& fits);

  /// Throws std::invalid_argument unless a value may stand where `present` does. Calls by name are
  /// more lenient: here a number is no flag, and a text is no number.
  static void CheckFit(const engine::Value& present, const engine::Value& newValue);

  /// For log lines.
  static std::string NameOf(std::type_index type);
  static std::string TypeNameOf(const engine::Value& target);
};

template <class Record, class Field>
void TypeRegistry::RegisterField(std::string name, Field Record::*field) {
  using engine::Value;
  const auto get = [field](const Value& record) { return Value(record.Exactly<Record>()->*field); };
  const auto set = [field](Value& record, const Value& value) {
    Record changed = *record.Exactly<Record>();
    changed.*field = value.As<Field>();
    record = changed;
  };
  Enter(typeid(Record),
        Member{std::move(name), typeid(Field), get, set, engine::ListFormOf<Field>()});
}

}  // namespace zevrin::content::objects

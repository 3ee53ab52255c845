#pragma once
#include <string>
#include <typeindex>

#include "engine/scene/Types.h"

namespace engine {

/// Names a field, property, method or event of a component, object or asset. In a scene file:
///   {"of": "Tower/Bell", "on": "Timer", "member": "interval"}
/// "on" is needed only where several components of the object have such a member.
///
/// Using one that is not assigned throws MissingObject; using it for what the member can't do
/// throws std::invalid_argument.
struct MemberReference {
  Ref<Object> target;
  std::string name;

  /// It names something, and that is still there.
  bool IsAssigned() const { return target && !name.empty(); }

  /// The member's value, or what the method answers without arguments.
  Value Get() const;
  /// Sets the member, or calls the method with this argument.
  void Set(const Value& value) const;

  /// The event, for adding listeners and raising it.
  template <class... Args>
  Event<Args...>& GetEvent() const {
    return *static_cast<Event<Args...>*>(FindEvent(typeid(Event<Args...>)));
  }

 private:
  void* FindEvent(std::type_index kind) const;
};
BOOST_DESCRIBE_STRUCT(MemberReference, (), (target, name))

template <>
struct JsonForm<MemberReference> {
  static bool Read(JsonReader& reader, const Json& json, MemberReference& reference);
  static Json Write(const MemberReference& reference);
};

}  // namespace engine

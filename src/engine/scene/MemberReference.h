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

  /// The event, for adding listeners and raising it. Its class must have had ExposeEvents().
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

namespace detail {
/// `find` answers none for an object of another class.
void ExposeEvent(const char* name, std::type_index kind, void* (*find)(Object&));
}  // namespace detail

/// Lets member references reach the described events of a class, and of those derived from it.
template <class T>
void ExposeEvents() {
  using namespace boost::describe;
  boost::mp11::mp_for_each<describe_members<T, mod_public | mod_inherited>>([]<class M>(M) {
    using Field = std::remove_cvref_t<decltype(std::declval<T&>().*M::pointer)>;
    if constexpr (isEvent<Field>) {
      detail::ExposeEvent(M::name, typeid(Field), [](Object& object) -> void* {
        auto* typed = dynamic_cast<T*>(&object);
        return typed ? &(typed->*M::pointer) : nullptr;
      });
    }
  });
}

}  // namespace engine

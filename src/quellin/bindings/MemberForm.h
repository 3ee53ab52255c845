#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "quellin/bindings/INetworkedObject.h"
#include "quellin/interpolation/ValueKinds.h"

namespace quellin::bindings {

/// How members of scripts, and parameters of their commands, stand as replicated values of a Kind.
/// FromMember() leaves a value alone that still fits, so that an unchanged text costs no memory.
template <class Member>
struct MemberForm;

template <interpolation::ValueKind T>
struct MemberForm<T> {
  using Kind = T;
  static void FromMember(const INetworkedObject&, const T& member, T& value) { value = member; }
  static const T& ToMember(const INetworkedObject&, const T& value) { return value; }
};

template <class Enum>
  requires std::is_enum_v<Enum>
struct MemberForm<Enum> {
  using Kind = std::int32_t;
  static void FromMember(const INetworkedObject&, Enum member, Kind& value) {
    value = static_cast<Kind>(member);
  }
  static Enum ToMember(const INetworkedObject&, Kind value) { return static_cast<Enum>(value); }
};

/// Shared as values. A missing one is an empty member.
template <class Member, interpolation::ValueKind Shared>
struct SharedForm {
  using Kind = Shared;
  static void FromMember(const INetworkedObject& object, const Member& member, Kind& value) {
    if (ToMember(object, value) != member) value = std::make_shared<Member>(member);
  }
  static const Member& ToMember(const INetworkedObject&, const Kind& value) {
    static const Member kEmpty;
    return value ? *value : kEmpty;
  }
};
template <>
struct MemberForm<std::string> : SharedForm<std::string, interpolation::Text> {};
template <>
struct MemberForm<std::vector<std::uint8_t>>
    : SharedForm<std::vector<std::uint8_t>, interpolation::Bytes> {};

/// Member and value never share the octets: a change inside them has to be noticed.
template <>
struct MemberForm<interpolation::Bytes> {
  using Kind = interpolation::Bytes;
  static void FromMember(const INetworkedObject&, const Kind& member, Kind& value) {
    if (!member || !value || *member != *value) value = CopyOf(member);
  }
  static Kind ToMember(const INetworkedObject&, const Kind& value) { return CopyOf(value); }

 private:
  static Kind CopyOf(const Kind& octets) {
    return octets ? std::make_shared<Kind::element_type>(*octets) : nullptr;
  }
};

/// A reference to a networked scene object, or to one of its components, travels as the entity. It
/// reads as none where that is not known.
template <class T>
struct MemberForm<engine::Ref<T>> {
  using Kind = Entity;
  static void FromMember(const INetworkedObject& object, const engine::Ref<T>& member,
                         Entity& value) {
    const engine::SceneObject* target = nullptr;
    if constexpr (std::same_as<T, engine::SceneObject>) {
      target = member.Get();
    } else if (member) {
      target = &member->Owner();
    }
    value = object.EngineObjectToEntityId(target);
  }
  static engine::Ref<T> ToMember(const INetworkedObject& object, Entity value) {
    engine::SceneObject* target = object.EntityIdToEngineObject(value);
    if constexpr (std::same_as<T, engine::SceneObject>) {
      return target;
    } else {
      return target ? target->Get<T>() : nullptr;
    }
  }
};

}  // namespace quellin::bindings

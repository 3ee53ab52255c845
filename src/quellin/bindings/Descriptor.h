#pragma once
#include <concepts>
#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>
#include <utility>

#include "quellin/bindings/MemberForm.h"
#include "quellin/bindings/ValueBinding.h"

namespace quellin::bindings {

/// A member of a component class that can replicate. A template lists its members in a table, by
/// pointers to them; a script may name a method that hears the old and the new value:
///
///   Field<&QuellinPawn::playerName, &QuellinPawn::OnNameValueSynced>("playerName")
///   Property<&AbstractPawn::LookRotation, &AbstractPawn::SetLookRotation>("lookRotation")
struct Descriptor {
  std::string_view name;  // a literal
  SchemaType type;
  Range range;  // of the values of an enumeration
  ComponentFinder find;
  std::unique_ptr<Binding> (*make)(const BindingParts& parts);

  /// Throws std::invalid_argument when there is no such component.
  std::unique_ptr<Binding> InstantiateBinding(const BindingSettings& settings, SchemaField field,
                                              INetworkedObject& object) const {
    return make({*this, settings, field, object});
  }

  bool operator==(const Descriptor& other) const {
    return name == other.name && make == other.make;
  }
};

template <class Class>
engine::Component* FindComponent(engine::Component& component) {
  if (dynamic_cast<Class*>(&component)) return &component;
  return dynamic_cast<engine::Component*>(component.Owner().Get<Class>());
}

/// A component that FindComponent() has found, as the class.
template <class Class>
Class& As(engine::Component& component) {
  if constexpr (std::derived_from<Class, engine::Component>) {
    return static_cast<Class&>(component);
  } else {
    return dynamic_cast<Class&>(component);
  }
}

namespace detail {

template <class Class, class Member>
std::type_identity<Class> ClassOf(Member Class::*);

/// An enumeration whose values can be added up.
template <class Enum>
concept Flags = requires(Enum flag) {
  { flag | flag } -> std::same_as<Enum>;
};

/// What a member of a component class is and does, worked out from pointers to it.
template <auto Get, auto Set, auto Callback>
struct MemberTraits {
  using Class = typename decltype(ClassOf(Get))::type;
  using Member = std::decay_t<std::invoke_result_t<decltype(Get), const Class&>>;
  using Form = MemberForm<Member>;
  using Kind = typename Form::Kind;

  static Class& In(const Binding& binding) { return As<Class>(*binding.settings.engineComponent); }

  static void Read(const Binding& binding, Kind& value) {
    Form::FromMember(binding.QuellinSync(), std::invoke(Get, std::as_const(In(binding))), value);
  }

  static void Write(const Binding& binding, const Kind& value) {
    auto&& member = Form::ToMember(binding.QuellinSync(), value);
    if constexpr (std::is_null_pointer_v<decltype(Set)>) {
      In(binding).*Get = member;
    } else {
      std::invoke(Set, In(binding), member);
    }
  }

  static void Tell(const Binding& binding, const Kind& oldValue, const Kind& newValue) {
    auto&& oldMember = Form::ToMember(binding.QuellinSync(), oldValue);
    auto&& newMember = Form::ToMember(binding.QuellinSync(), newValue);
    // Two entities may both be unknown here.
    if (oldMember != newMember) std::invoke(Callback, In(binding), oldMember, newMember);
  }

  static std::unique_ptr<Binding> Make(const BindingParts& parts) {
    MemberAccess<Kind> access{Read, Write, nullptr};
    if constexpr (!std::is_null_pointer_v<decltype(Callback)>) access.tell = Tell;
    return std::make_unique<ValueBinding<Kind>>(parts, access);
  }

  static Descriptor Describe(std::string_view name) {
    Descriptor descriptor{name, GetSchemaType(Kind()), {}, FindComponent<Class>, Make};
    if constexpr (std::is_enum_v<Member>) {
      descriptor.type = SchemaType::Enum;
      if constexpr (engine::DescribedEnum<Member>) {
        descriptor.range = GetRangeForEnum(engine::EnumNames<Member>(), Flags<Member>);
      }
    }
    return descriptor;
  }
};

}  // namespace detail

template <auto Pointer, auto Callback = nullptr>
Descriptor Field(std::string_view name) {
  return detail::MemberTraits<Pointer, nullptr, Callback>::Describe(name);
}
template <auto Get, auto Set, auto Callback = nullptr>
Descriptor Property(std::string_view name) {
  return detail::MemberTraits<Get, Set, Callback>::Describe(name);
}

}  // namespace quellin::bindings

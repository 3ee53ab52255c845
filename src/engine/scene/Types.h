#pragma once
#include <boost/describe/bases.hpp>
#include <boost/describe/class.hpp>
#include <boost/describe/members.hpp>
#include <boost/mp11/algorithm.hpp>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/json/JsonForm.h"
#include "engine/scene/Component.h"
#include "engine/scene/Copying.h"
#include "engine/scene/SceneReader.h"
#include "engine/scene/Value.h"

namespace engine {

/// "Timer" or "zevrin::ui::Timer" for a class.
std::string NameOf(const std::type_info& type);
std::string FullNameOf(const std::type_info& type);

/// A public field or property of a class, by name. What it can't do is none.
struct MemberOfType {
  std::string name;
  std::type_index type;
  Value (*get)(const Object&) = nullptr;
  void (*set)(Object&, const Value&) = nullptr;
  void (*read)(Object&, const Json&, JsonReader&) = nullptr;  // from a scene file
  void (*copy)(const Object& from, Object& to, const Copying&) = nullptr;
  void* (*event)(Object&) = nullptr;  // where it lies, if it is one
};

/// What an operation takes.
struct Parameter {
  std::string name;
  std::type_index type;
  Value fallback;  // none: it must be given
};

/// A public method of a class, by name.
struct Operation {
  std::string name;
  std::vector<Parameter> parameters;
  int (*fits)(std::size_t parameter, const Value&);
  Value (*call)(Object&, const std::vector<Value>&);  // exactly as many as there are parameters
};

/// What the engine knows of a class of components or assets: enough to make one, and to read, write
/// and call its public members by name.
class Type {
 public:
  std::string name;      // "Timer"
  std::string fullName;  // "zevrin::ui::Timer"
  int order = 0;         // components with a lower number get their callbacks first

  const MemberOfType* FindMember(std::string_view member) const;
  const std::vector<MemberOfType>& Members() const { return members_; }
  const std::vector<Operation>& Operations() const { return operations_; }
  const std::vector<std::type_index>& Required() const { return required_; }

  /// A new object of the class, with its constructor's values.
  Object* Make() const { return make_(); }
  /// Whether the object is one of this class or of a class derived from it.
  bool Covers(const Object& object) const { return covers_(object); }

 private:
  friend class Types;
  template <class>
  friend class TypeEntry;

  Object* (*make_)() = nullptr;
  bool (*covers_)(const Object&) = nullptr;
  std::vector<MemberOfType> members_;
  std::vector<Operation> operations_;
  std::vector<std::type_index> required_;
};

template <class T>
class TypeEntry;

/// The one registry of classes. Each room fills it with plain calls at the start of the program,
/// before the first look-up: `Types::Add<Timer>()` takes what BOOST_DESCRIBE_STRUCT(Timer,
/// (Component), (interval, OnElapsed, Restart)) names: fields, events and methods, inherited ones
/// too.
class Types {
 public:
  template <class T>
  static TypeEntry<T> Add();

  /// By class; by name, or by full name where two classes share one. None if there is none; Get()
  /// throws std::invalid_argument.
  static const Type* Find(const std::type_info& type);
  static const Type* Find(std::string_view name);
  static const Type& Get(std::string_view name);
  static const Type& Get(std::type_index type);
  static const Type* Of(const Object& object) { return Find(typeid(object)); }
  static const std::vector<const Type*>& All();

  /// Calls an operation, or sets a property with the first argument. Surplus arguments are dropped,
  /// the others become what the operation takes, and of several with one name the best fitting is
  /// called. Throws std::invalid_argument when there is none that takes them.
  static Value Call(Object& object, std::string_view operation,
                    const std::vector<Value>& arguments);
  static bool Has(const Object& object, std::string_view operation);

 private:
  static Type& Enter(const std::type_info& type);
};

/// Completes an entry with what a description can't say.
template <class T>
class TypeEntry {
 public:
  explicit TypeEntry(Type& type) : type_(type) {}

  TypeEntry& Order(int order) {
    type_.order = order;
    return *this;
  }
  /// The component puts these on its object first when they are missing.
  template <class... Others>
  TypeEntry& Requires() {
    (type_.required_.push_back(typeid(Others)), ...);
    return *this;
  }
  template <auto Get, auto Set = nullptr>
  TypeEntry& Property(std::string name);
  template <auto Pointer>
  TypeEntry& Field(std::string name);
  /// Names and default values of the parameters, where somebody needs them.
  template <auto Pointer>
  TypeEntry& Method(std::string name, std::vector<std::string> parameterNames = {},
                    std::vector<Value> lastDefaults = {});

 private:
  Type& type_;
};

template <class T>
T FromText(const std::string& text) {
  if constexpr (std::is_same_v<T, bool>) {
    if (const auto flag = ParseFlag(text)) return *flag;
  }
  T value{};
  JsonReader reader;
  const bool isRecord = !std::is_arithmetic_v<T> && !std::is_enum_v<T>;
  if (!JsonForm<T>::Read(reader, isRecord ? ParseJson(text) : Json(text), value)) {
    throw std::invalid_argument("\"" + text + "\" is no " + NameOf(typeid(T)));
  }
  return value;
}

namespace detail {

template <class M>
struct PointerFacts;
template <class C, class F>
struct PointerFacts<F C::*> {
  using Class = C;
  using Field = F;
};

template <class M>
struct MethodFacts;
template <class C, class R, class... P>
struct MethodFacts<R (C::*)(P...)> {
  using Class = C;
  using Result = R;
  using Parameters = std::tuple<std::decay_t<P>...>;
};
template <class C, class R, class... P>
struct MethodFacts<R (C::*)(P...) const> : MethodFacts<R (C::*)(P...)> {};

template <auto Pointer>
MemberOfType FieldMember(std::string name) {
  using C = typename PointerFacts<decltype(Pointer)>::Class;
  using F = typename PointerFacts<decltype(Pointer)>::Field;
  MemberOfType member{std::move(name), typeid(F)};
  if constexpr (isEvent<F>) {
    member.event = [](Object& object) -> void* { return &(dynamic_cast<C&>(object).*Pointer); };
  } else {
    member.get = [](const Object& object) -> Value {
      return dynamic_cast<const C&>(object).*Pointer;
    };
    member.set = [](Object& object, const Value& value) {
      dynamic_cast<C&>(object).*Pointer = value.As<F>();
    };
  }
  member.read = [](Object& object, const Json& json, JsonReader& reader) {
    JsonForm<F>::Read(reader, json, dynamic_cast<C&>(object).*Pointer);
  };
  member.copy = [](const Object& from, Object& to, const Copying& copying) {
    F& field = dynamic_cast<C&>(to).*Pointer;
    field = dynamic_cast<const C&>(from).*Pointer;
    copying.Redirect(field);
  };
  return member;
}

template <auto Pointer>
Operation MethodOperation(std::string name) {
  using Facts = MethodFacts<decltype(Pointer)>;
  using C = typename Facts::Class;
  using P = typename Facts::Parameters;
  Operation operation{std::move(name), {}, nullptr, nullptr};
  boost::mp11::mp_for_each<boost::mp11::mp_transform<std::type_identity, P>>([&](auto parameter) {
    operation.parameters.push_back({"", typeid(typename decltype(parameter)::type), {}});
  });
  operation.fits = [](std::size_t index, const Value& value) {
    int fits = 0;
    [&]<std::size_t... I>(std::index_sequence<I...>) {
      ((I == index ? void(fits = value.Fits<std::tuple_element_t<I, P>>()) : void()), ...);
    }
    (std::make_index_sequence<std::tuple_size_v<P>>());
    return fits;
  };
  operation.call = [](Object& object, const std::vector<Value>& arguments) -> Value {
    auto& target = dynamic_cast<C&>(object);
    return [&]<std::size_t... I>(std::index_sequence<I...>)->Value {
      if constexpr (std::is_void_v<typename Facts::Result>) {
        (target.*Pointer)(arguments[I].template As<std::tuple_element_t<I, P>>()...);
        return {};
      } else {
        return (target.*Pointer)(arguments[I].template As<std::tuple_element_t<I, P>>()...);
      }
    }
    (std::make_index_sequence<std::tuple_size_v<P>>());
  };
  return operation;
}

}  // namespace detail

template <class T>
template <auto Get, auto Set>
TypeEntry<T>& TypeEntry<T>::Property(std::string name) {
  using F = std::decay_t<decltype((std::declval<const T&>().*Get)())>;
  MemberOfType member{std::move(name), typeid(F)};
  member.get = [](const Object& object) -> Value {
    return (dynamic_cast<const T&>(object).*Get)();
  };
  if constexpr (!std::is_null_pointer_v<decltype(Set)>) {
    member.set = [](Object& object, const Value& value) {
      (dynamic_cast<T&>(object).*Set)(value.As<F>());
    };
    member.read = [](Object& object, const Json& json, JsonReader& reader) {
      F value = (dynamic_cast<T&>(object).*Get)();
      JsonForm<F>::Read(reader, json, value);
      (dynamic_cast<T&>(object).*Set)(value);
    };
    member.copy = [](const Object& from, Object& to, const Copying& copying) {
      F value = (dynamic_cast<const T&>(from).*Get)();
      copying.Redirect(value);
      (dynamic_cast<T&>(to).*Set)(value);
    };
  }
  type_.members_.push_back(std::move(member));
  return *this;
}

template <class T>
template <auto Pointer>
TypeEntry<T>& TypeEntry<T>::Field(std::string name) {
  type_.members_.push_back(detail::FieldMember<Pointer>(std::move(name)));
  return *this;
}

template <class T>
template <auto Pointer>
TypeEntry<T>& TypeEntry<T>::Method(std::string name, std::vector<std::string> parameterNames,
                                   std::vector<Value> lastDefaults) {
  auto operation = detail::MethodOperation<Pointer>(std::move(name));
  auto& parameters = operation.parameters;
  for (std::size_t i = 0; i < parameterNames.size(); ++i) parameters[i].name = parameterNames[i];
  for (std::size_t i = 0; i < lastDefaults.size(); ++i) {
    parameters[parameters.size() - lastDefaults.size() + i].fallback = lastDefaults[i];
  }
  type_.operations_.push_back(std::move(operation));
  return *this;
}

template <class T>
TypeEntry<T> Types::Add() {
  Type& type = Enter(typeid(T));
  type.covers_ = [](const Object& object) { return dynamic_cast<const T*>(&object) != nullptr; };
  if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>) {
    type.make_ = []() -> Object* { return new T; };
  }
  TypeEntry<T> entry(type);
  if constexpr (std::is_base_of_v<Component, T>) {
    entry.template Property<&Component::IsEnabled, &Component::SetEnabled>("enabled");
  }
  if constexpr (boost::describe::has_describe_members<T>::value) {
    using namespace boost::describe;
    constexpr auto kind = mod_public | mod_inherited;
    boost::mp11::mp_for_each<describe_members<T, kind>>(
        [&](auto member) { entry.template Field<decltype(member)::pointer>(member.name); });
    boost::mp11::mp_for_each<describe_members<T, kind | mod_function>>(
        [&](auto method) { entry.template Method<decltype(method)::pointer>(method.name); });
  }
  return entry;
}

}  // namespace engine

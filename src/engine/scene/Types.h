#pragma once
#include <boost/describe/bases.hpp>
#include <boost/describe/class.hpp>
#include <boost/describe/members.hpp>
#include <functional>
#include <span>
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

/// How a std::vector in a Value is taken apart and put together.
struct ListForm {
  const std::type_info& elementType;
  Value (*newElement)();
  std::vector<Value> (*split)(const Value& list);
  Value (*join)(const std::vector<Value>& elements);
  /// The element with what the JSON says of it changed.
  Value (*read)(const Value& element, const Json&, JsonReader&);
};

namespace detail {
struct MemberEntry;
struct MethodEntry;
}  // namespace detail

/// A public field or property of a class, by name. What it can't do is none. Types::Set() writes
/// it.
class MemberOfType {
 public:
  std::string name;
  std::type_index type;
  std::function<Value(const Object&)> get;
  std::function<void(const Object& from, Object& to, const Copying&)> copy;
  void* (*event)(Object&) = nullptr;  // where it lies, if it is one
  const ListForm* list = nullptr;     // if it is a std::vector
  bool hasList = false;               // itself or within its record

  bool CanBeSet() const { return set_ != nullptr; }
  bool CanBeRead() const { return read_ != nullptr; }  // from a scene file

 private:
  friend class Type;
  friend class Types;
  friend void ReadMembers(Object& object, const Json& json, SceneReader& reader);
  explicit MemberOfType(const detail::MemberEntry& entry);
  void BeField(const detail::MemberEntry& entry);
  void BeProperty(const detail::MemberEntry& entry);

  std::function<void(Object&, const Value&)> set_;
  std::function<void(Object&, const Json&, JsonReader&)> read_;
};

/// What an operation takes.
struct Parameter {
  std::string name;
  std::type_index type;
  Value fallback;  // none: it must be given
};

/// A public method of a class, by name. Types::Call() calls it.
class Operation {
 public:
  std::string name;
  std::vector<Parameter> parameters;
  int (*fits)(std::size_t parameter, const Value&);

 private:
  friend class Type;
  friend class Types;
  explicit Operation(const detail::MethodEntry& entry);

  Value (*call_)(Object&, const std::vector<Value>&);  // exactly as many as there are parameters
};

/// What the engine knows of a class of components or assets: enough to make one, and to read, write
/// and call its public members by name.
class Type {
 public:
  std::string name;          // "Timer"
  std::string fullName;      // "zevrin::ui::Timer"
  int order = 0;             // components with a lower number get their callbacks first
  bool isForSpaces = false;  // see ForSpaces
  bool isOnlyLent = false;   // to spaces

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

  void Add(std::span<const detail::MemberEntry> members);
  void Add(std::span<const detail::MethodEntry> methods);
  void NameParameters(std::initializer_list<const char*> names,
                      std::initializer_list<Value> lastDefaults);

  Object* (*make_)() = nullptr;
  bool (*covers_)(const Object&) = nullptr;
  std::vector<MemberOfType> members_;
  std::vector<Operation> operations_;
  std::vector<std::type_index> required_;
};

template <class T>
class TypeEntry;

/// The one registry of classes. Each module fills it with plain calls at the start of the program,
/// before the first look-up: `Types::Add<Timer>()` takes what BOOST_DESCRIBE_STRUCT(Timer,
/// (Component), (interval, OnElapsed, Restart)) names: fields, events and methods, inherited ones
/// too.
class Types {
 public:
  template <class T>
  static TypeEntry<T> Add();
  /// For a class whose short name belongs to another: files know it by its full name only. Add()
  /// throws std::logic_error for a name that is taken.
  template <class T>
  static TypeEntry<T> AddByFullName();

  /// By class, name or full name. None if there is none; Get() throws std::invalid_argument.
  static const Type* Find(const std::type_info& type);
  static const Type* Find(std::string_view name);
  static const Type& Get(std::string_view name);
  static const Type& Get(std::type_index type);
  static const Type* Of(const Object& object) { return Find(typeid(object)); }
  static const std::vector<const Type*>& All();

  /// Calls an operation, or sets a property with the first argument. Surplus arguments are dropped,
  /// the others become what the operation takes, and of several with one name the best fitting is
  /// called. Throws std::invalid_argument when there is none that takes them, and when whoever acts
  /// may not change the object.
  static Value Call(Object& object, std::string_view operation,
                    const std::vector<Value>& arguments);
  /// The same with one that has been looked up, and with exactly what it takes.
  static Value Call(Object& object, const Operation& operation,
                    const std::vector<Value>& arguments);
  /// Sets a member, or what the JSON says of it. Throws std::invalid_argument when it can't have
  /// that, and when whoever acts may not change the object. Somebody may be going through a list,
  /// so strangers change one only before the callbacks of its component, and none of an asset.
  static void Set(Object& object, const MemberOfType& member, const Value& value);
  static void Set(Object& object, const MemberOfType& member, const Json& json, JsonReader& reader);
  /// The same to what it is in another object of the class.
  static void Copy(const Object& from, Object& to, const MemberOfType& member);
  static bool Has(const Object& object, std::string_view operation);
  /// Whether Call() finds one for such an argument. What that says may still be wrong.
  static bool Takes(const Object& object, std::string_view operation, const Value& argument);

 private:
  friend class SceneObject;
  static Value CallAnyway(Object& object, std::string_view operation,
                          const std::vector<Value>& arguments);

  template <class T>
  static TypeEntry<T> Enter(bool hasShortName);
  static Type& Enter(const std::type_info& type, bool hasShortName, bool isComponent);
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
  /// Spaces have it within the program's templates. Their own files can't name, fill or call it.
  TypeEntry& OnlyLent() {
    type_.isOnlyLent = true;
    return *this;
  }
  template <auto Get, auto Set = nullptr>
  TypeEntry& Property(std::string_view name);
  template <auto Pointer>
  TypeEntry& Field(std::string_view name);
  /// Names and default values of the parameters, where somebody needs them.
  template <auto Pointer>
  TypeEntry& Method(std::string_view name, std::initializer_list<const char*> parameterNames = {},
                    std::initializer_list<Value> lastDefaults = {});

 private:
  Type& type_;
};

// There are thousands of members, and whatever is compiled for each of them decides how long a
// build takes. So a member is a row in a constant table, with one tiny function that finds it in an
// object; the work is done by what all members of one kind share.
namespace detail {

/// What can be done with a value of some type, the type forgotten. An event has no get and set.
struct ValueAccess {
  const std::type_info& type;
  Value (*get)(const void* place);
  void (*set)(void* place, const Value&);
  bool (*read)(JsonReader&, const Json&, void* place);
  void (*copy)(const void* from, void* to, const Copying&);
  const ListForm* list;
  bool hasList;
};

/// Is given the place of a property's value while that exists.
using PlaceUser = std::function<void(void* place)>;

/// A field has `find`; a property has `get`, and `set` unless it can only be read.
struct MemberEntry {
  std::string_view name;
  const ValueAccess* access;
  void* (*find)(Object&) = nullptr;
  void (*get)(const Object&, const PlaceUser&) = nullptr;
  void (*set)(Object&, void* place) = nullptr;
};

struct MethodEntry {
  std::string_view name;
  std::span<const std::type_info* const> parameters;
  int (*fits)(std::size_t parameter, const Value&);
  Value (*call)(Object&, const std::vector<Value>&);
};

/// Throws std::invalid_argument when the form refuses it.
void ReadText(const std::string& text, bool mayBeJson, const std::type_info& type,
              bool (*read)(JsonReader&, const Json&, void*), void* place);

template <class F>
bool ReadValue(JsonReader& reader, const Json& json, void* place) {
  return JsonForm<F>::Read(reader, json, *static_cast<F*>(place));
}
template <class F>
Value GetValue(const void* place) {
  return *static_cast<const F*>(place);
}
template <class F>
void SetValue(void* place, const Value& value) {
  *static_cast<F*>(place) = value.As<F>();
}
template <class F>
void CopyValue(const void* from, void* to, const Copying& copying) {
  copying.Redirect(*static_cast<F*>(to) = *static_cast<const F*>(from));
}

template <class E>
inline constexpr ListForm kListForm{typeid(E), [] { return Value(E()); },
                                    [](const Value& list) {
                                      std::vector<Value> elements;
                                      for (const E& element : *list.Exactly<std::vector<E>>())
                                        elements.push_back(Value(element));
                                      return elements;
                                    },
                                    [](const std::vector<Value>& elements) {
                                      std::vector<E> list(elements.size());
                                      for (std::size_t i = 0; i < list.size(); ++i)
                                        list[i] = elements[i].As<E>();
                                      return Value(std::move(list));
                                    },
                                    [](const Value& element, const Json& json, JsonReader& reader) {
                                      E changed = element.As<E>();
                                      ReadValue<E>(reader, json, &changed);
                                      return Value(changed);
                                    }};

template <class F>
inline constexpr const ListForm* kListOf = nullptr;
template <class E>
inline constexpr const ListForm* kListOf<std::vector<E>> = &kListForm<E>;

template <class F>
constexpr bool HasList();
template <class Record, template <class...> class List, class... D>
constexpr bool HasListAmong(List<D...>) {
  return (HasList<std::decay_t<decltype(std::declval<Record>().*D::pointer)>>() || ...);
}
template <class F>
constexpr bool HasList() {
  using namespace boost::describe;
  if constexpr (requires(const F& value) { value.begin(); }) {
    return !std::is_same_v<F, std::string>;
  } else if constexpr (has_describe_members<F>::value) {
    return HasListAmong<F>(describe_members<F, mod_public | mod_inherited>());
  } else {
    return false;
  }
}

template <class F>
inline constexpr ValueAccess kAccess{typeid(F),    GetValue<F>, SetValue<F>, ReadValue<F>,
                                     CopyValue<F>, kListOf<F>,  HasList<F>()};
template <class... Args>
inline constexpr ValueAccess kAccess<Event<Args...>>{
    typeid(Event<Args...>), nullptr, nullptr, ReadValue<Event<Args...>>, CopyValue<Event<Args...>>};
template <class F>
inline constexpr ValueAccess kReadOnlyAccess{typeid(F), GetValue<F>};

/// The registry calls a member only with objects of its class.
template <class C>
C& As(Object& object) {
  if constexpr (requires { static_cast<C&>(object); }) {
    return static_cast<C&>(object);
  } else {
    return dynamic_cast<C&>(object);
  }
}

template <auto Pointer, class C>
void* FindField(Object& object) {
  return &(As<C>(object).*Pointer);
}
template <auto Pointer, class C, class F>
constexpr MemberEntry FieldEntry(std::string_view name, F C::*) {
  return {name, &kAccess<F>, FindField<Pointer, C>};
}

template <class T, class F, auto Get>
void GetProperty(const Object& object, const PlaceUser& use) {
  F value = (As<T>(const_cast<Object&>(object)).*Get)();
  use(&value);
}
template <class T, class F, auto Set>
void SetProperty(Object& object, void* place) {
  (As<T>(object).*Set)(*static_cast<F*>(place));
}

template <class... P>
inline constexpr const std::type_info* kParameterTypes[] = {&typeid(P)..., nullptr};

template <class... P>
int FitsParameter([[maybe_unused]] std::size_t index, [[maybe_unused]] const Value& value) {
  [[maybe_unused]] std::size_t each = 0;
  int fits = 0;
  ((each++ == index ? void(fits = value.Fits<P>()) : void()), ...);
  return fits;
}

template <auto Pointer, class C, class R, class Indices, class... P>
struct MethodCall;
template <auto Pointer, class C, class R, std::size_t... I, class... P>
struct MethodCall<Pointer, C, R, std::index_sequence<I...>, P...> {
  static Value Call(Object& object, [[maybe_unused]] const std::vector<Value>& arguments) {
    if constexpr (std::is_void_v<R>) {
      (As<C>(object).*Pointer)(arguments[I].template As<P>()...);
      return {};
    } else {
      return (As<C>(object).*Pointer)(arguments[I].template As<P>()...);
    }
  }
  static constexpr MethodEntry Entry(std::string_view name) {
    return {name, {kParameterTypes<P...>, sizeof...(P)}, FitsParameter<P...>, Call};
  }
};
template <auto Pointer, class C, class R, class... P>
MethodCall<Pointer, C, R, std::index_sequence_for<P...>, std::decay_t<P>...> CallOf(R (C::*)(P...));
template <auto Pointer, class C, class R, class... P>
MethodCall<Pointer, C, R, std::index_sequence_for<P...>, std::decay_t<P>...> CallOf(R (C::*)(P...)
                                                                                        const);
template <auto Pointer>
using CallFor = decltype(CallOf<Pointer>(Pointer));

template <template <class...> class List, class... D>
std::span<const MemberEntry> FieldsOf(List<D...>) {
  static constexpr MemberEntry fields[] = {FieldEntry<D::pointer>(D::name, D::pointer)..., {}};
  return {fields, sizeof...(D)};
}
template <template <class...> class List, class... D>
std::span<const MethodEntry> MethodsOf(List<D...>) {
  static constexpr MethodEntry methods[] = {CallFor<D::pointer>::Entry(D::name)..., {}};
  return {methods, sizeof...(D)};
}

}  // namespace detail

/// None unless T is a std::vector.
template <class T>
constexpr const ListForm* ListFormOf() {
  return detail::kListOf<T>;
}

template <class T>
T FromText(const std::string& text) {
  if constexpr (std::is_same_v<T, bool>) {
    if (const auto flag = ParseFlag(text)) return *flag;
  }
  T value{};
  const bool mayBeJson = !std::is_arithmetic_v<T> && !std::is_enum_v<T>;
  detail::ReadText(text, mayBeJson, typeid(T), detail::ReadValue<T>, &value);
  return value;
}

template <class T>
template <auto Get, auto Set>
TypeEntry<T>& TypeEntry<T>::Property(std::string_view name) {
  using F = std::decay_t<decltype((std::declval<const T&>().*Get)())>;
  detail::MemberEntry entry{.name = name, .get = detail::GetProperty<T, F, Get>};
  if constexpr (std::is_null_pointer_v<decltype(Set)>) {
    entry.access = &detail::kReadOnlyAccess<F>;
  } else {
    entry.access = &detail::kAccess<F>;
    entry.set = detail::SetProperty<T, F, Set>;
  }
  type_.Add({&entry, 1});
  return *this;
}

template <class T>
template <auto Pointer>
TypeEntry<T>& TypeEntry<T>::Field(std::string_view name) {
  const detail::MemberEntry entry = detail::FieldEntry<Pointer>(name, Pointer);
  type_.Add({&entry, 1});
  return *this;
}

template <class T>
template <auto Pointer>
TypeEntry<T>& TypeEntry<T>::Method(std::string_view name,
                                   std::initializer_list<const char*> parameterNames,
                                   std::initializer_list<Value> lastDefaults) {
  const detail::MethodEntry entry = detail::CallFor<Pointer>::Entry(name);
  type_.Add({&entry, 1});
  type_.NameParameters(parameterNames, lastDefaults);
  return *this;
}

template <class T>
TypeEntry<T> Types::Add() {
  return Enter<T>(true);
}
template <class T>
TypeEntry<T> Types::AddByFullName() {
  return Enter<T>(false);
}

template <class T>
TypeEntry<T> Types::Enter(bool hasShortName) {
  Type& type = Enter(typeid(T), hasShortName, std::is_base_of_v<Component, T>);
  type.covers_ = [](const Object& object) { return dynamic_cast<const T*>(&object) != nullptr; };
  if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>) {
    type.make_ = []() -> Object* { return new T; };
  }
  if constexpr (boost::describe::has_describe_members<T>::value) {
    using namespace boost::describe;
    constexpr auto kind = mod_public | mod_inherited;
    type.Add(detail::FieldsOf(describe_members<T, kind>()));
    type.Add(detail::MethodsOf(describe_members<T, kind | mod_function>()));
  }
  return TypeEntry<T>(type);
}

}  // namespace engine

#pragma once
#include <any>
#include <concepts>
#include <cstdint>
#include <string>
#include <type_traits>
#include <typeindex>

#include "engine/core/Ref.h"
#include "engine/text/Numbers.h"

namespace engine {

template <class T>
inline constexpr bool isRef = false;
template <class T>
inline constexpr bool isRef<Ref<T>> = true;

/// How a text becomes a T: numbers, flags, enumerations by name, records from JSON. Throws
/// std::invalid_argument when the text spells none. Defined in Types.h.
template <class T>
T FromText(const std::string& text);

/// One value of any kind, as calls by name carry it. It remembers its exact type and can be read as
/// another where that makes sense: numbers as each other, whole numbers as enumerations, texts as
/// what they spell, references as a class or interface that the object has.
class Value {
 public:
  enum class Kind { None, Flag, Whole, Real, Text, Reference, Other };

  Value() = default;

  template <class T>
    requires(!std::same_as<std::remove_cvref_t<T>, Value>)
  Value(T&& value) {
    using Plain = std::decay_t<T>;
    if constexpr (std::is_same_v<Plain, const char*> || std::is_same_v<Plain, char*>) {
      StoreText(value);
    } else if constexpr (std::is_null_pointer_v<Plain>) {
      StoreReference(nullptr);
    } else if constexpr (std::is_pointer_v<Plain>) {
      StoreReference(AsObject(value));
    } else if constexpr (isRef<Plain>) {
      StoreReference(AsObject(value.Get()));
    } else if constexpr (std::is_same_v<Plain, std::string>) {
      StoreText(std::forward<T>(value));
    } else {
      Store(Plain(std::forward<T>(value)));
    }
  }

  Kind GetKind() const { return facts_->kind; }
  bool IsNone() const { return facts_->kind == Kind::None; }
  std::type_index Type() const { return data_.type(); }

  /// The value itself if it is exactly of this type, else none.
  template <class T>
  const T* Exactly() const {
    return std::any_cast<T>(&data_);
  }

  /// How well the value fits a T: 0 not at all, 3 exactly. Overloads are chosen by it.
  template <class T>
  int Fits() const {
    const Kind kind = GetKind();
    if constexpr (std::is_same_v<T, Value>) {
      return 1;
    } else if constexpr (std::is_pointer_v<T> || isRef<T>) {
      return kind == Kind::Reference && CanRefer<T>() ? 3 : 0;
    } else {
      if (data_.type() == typeid(T)) return 3;
      if constexpr (std::is_same_v<T, std::string>)
        return kind < Kind::Reference && kind != Kind::None;
      if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) {
        if (kind == (std::is_integral_v<T> ? Kind::Whole : Kind::Real)) return 2;
        return kind != Kind::None && kind < Kind::Reference;
      }
      if constexpr (std::is_same_v<T, bool> || std::is_enum_v<T>) {
        return kind == Kind::Whole || kind == Kind::Text;
      }
      return kind == Kind::Text;
    }
  }

  /// The value as a T. Throws std::invalid_argument when it doesn't fit.
  template <class T>
  T As() const {
    if constexpr (std::is_same_v<T, Value>) {
      return *this;
    } else if constexpr (std::is_pointer_v<T> || isRef<T>) {
      Object* object = ReferredObject(typeid(T));
      auto* referred = dynamic_cast<Referred<T>*>(object);
      if (object && !referred) DoesNotFit(typeid(T));
      return referred;
    } else {
      if (const T* exact = Exactly<T>()) return *exact;
      if constexpr (std::is_same_v<T, std::string>) return ToText();
      if (const auto* text = Exactly<std::string>()) return FromText<T>(*text);
      if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        if (GetKind() == Kind::Real) return static_cast<T>(facts_->real(data_));
        if (GetKind() == Kind::Whole || GetKind() == Kind::Flag) {
          return static_cast<T>(facts_->whole(data_));
        }
      }
      DoesNotFit(typeid(T));
    }
  }

  /// How it reads in a text: True, 15, 0.1.
  std::string ToText() const { return facts_->text(data_); }

 private:
  struct Facts {
    Kind kind;
    std::int64_t (*whole)(const std::any&);
    double (*real)(const std::any&);
    std::string (*text)(const std::any&);
  };

  template <class T>
  struct ReferredBy;
  template <class T>
  struct ReferredBy<T*> {
    using type = T;
  };
  template <class T>
  struct ReferredBy<Ref<T>> {
    using type = T;
  };
  template <class T>
  using Referred = typename ReferredBy<T>::type;

  template <class T>
  static Object* AsObject(T* object) {
    if constexpr (std::is_convertible_v<T*, const Object*>) {
      return const_cast<Object*>(static_cast<const Object*>(object));
    } else {
      return const_cast<Object*>(dynamic_cast<const Object*>(object));
    }
  }

  template <class T>
  bool CanRefer() const {
    Object* object = ReferredObject(typeid(T));
    return !object || dynamic_cast<Referred<T>*>(object);
  }

  template <class T>
  static constexpr Kind KindOf() {
    if (std::is_same_v<T, bool>) return Kind::Flag;
    if (std::is_integral_v<T> || std::is_enum_v<T>) return Kind::Whole;
    if (std::is_floating_point_v<T>) return Kind::Real;
    if (std::is_same_v<T, std::string>) return Kind::Text;
    if (std::is_same_v<T, Ref<Object>>) return Kind::Reference;
    return Kind::Other;
  }

  template <class T, class Number>
  static Number NumberOf(const std::any& data) {
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
      return static_cast<Number>(*std::any_cast<T>(&data));
    } else {
      return 0;
    }
  }

  template <class T>
  static std::string TextOf(const std::any& data) {
    const T& value = *std::any_cast<T>(&data);
    if constexpr (std::is_same_v<T, bool>) {
      return engine::ToText(value);
    } else if constexpr (std::is_same_v<T, std::string>) {
      return value;
    } else if constexpr (std::is_same_v<T, Ref<Object>>) {
      return value ? value->Describe() : "";
    } else if constexpr (std::is_enum_v<T>) {
      return std::to_string(static_cast<std::int64_t>(value));
    } else if constexpr (std::is_arithmetic_v<T>) {
      return engine::ToText(value);
    } else {
      return "";
    }
  }

  template <class T>
  void Store(T value) {
    static constexpr Facts facts{KindOf<T>(), NumberOf<T, std::int64_t>, NumberOf<T, double>,
                                 TextOf<T>};
    data_ = std::move(value);
    facts_ = &facts;
  }

  void StoreText(std::string text);
  void StoreReference(Object* object);
  /// None for no value at all; throws for one that is no reference.
  Object* ReferredObject(const std::type_info& wanted) const;
  [[noreturn]] void DoesNotFit(const std::type_info& type) const;

  static constexpr Facts kNone{Kind::None, [](const std::any&) { return std::int64_t{0}; },
                               [](const std::any&) { return 0.0; },
                               [](const std::any&) { return std::string(); }};

  std::any data_;
  const Facts* facts_ = &kNone;
};

}  // namespace engine

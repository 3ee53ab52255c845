#pragma once
#include <any>
#include <concepts>
#include <optional>
#include <stdexcept>
#include <string>
#include <type_traits>

#include "quellin/periphery/storage/StorageError.h"
#include "quellin/periphery/storage/StoredForm.h"

namespace quellin::periphery::storage {

/// Names an item of a storage object.
struct Key {
  static constexpr std::size_t MaxLength = 4096;  // that the cloud takes; not checked here

  Key(std::string content) : content(std::move(content)) {}
  Key(const char* content) : content(content) {}

  const std::string& ToString() const { return content; }
  friend bool operator==(const Key&, const Key&) = default;

  /// For those who have rules for their keys.
  static StorageException GetException(const std::string& message) {
    return {StorageErrorType::InvalidKey, message};
  }

  std::string content;
};

/// What an item holds: a text as it is, anything else as its JSON. One that was made here also
/// keeps what it was made from, and reads as that type only.
class Value {
 public:
  static constexpr std::size_t MaxJsonLength = 4096;  // that the cloud takes; not checked here
  static const Value None;

  Value(std::string text) : json_(text), kept_(std::move(text)) {}
  Value(const char* text) : Value(text ? Value(std::string(text)) : Value(nullptr)) {}
  Value(std::nullptr_t) : json_("null"), kept_(nullptr) {}
  /// Throws a StorageException when it cannot be written.
  template <class T>
    requires(!std::same_as<T, Value> && !std::convertible_to<const T&, std::string>)
  explicit(!std::is_scalar_v<T>) Value(const T& content)
      : json_(Serialize(content)), kept_(content) {}

  /// One that has come from the storage. It reads as every type that the text fits.
  static Value FromJson(std::string json) {
    Value value;
    value.json_ = std::move(json);
    return value;
  }

  const std::string& Json() const { return json_; }
  const std::string& ToString() const { return json_; }

  /// None if it is no T. Null is a std::optional without a value.
  template <class T>
  std::optional<T> As() const {
    if (const auto* kept = std::any_cast<T>(&kept_)) return std::optional<T>(std::in_place, *kept);
    if constexpr (requires(T nullable) { nullable = std::nullopt; }) {
      if (kept_.type() == typeid(nullptr)) return std::optional<T>(std::in_place);
      const auto* kept = std::any_cast<typename T::value_type>(&kept_);
      if (kept) return std::optional<T>(std::in_place, *kept);
    }
    if (kept_.has_value()) return std::nullopt;
    try {
      return std::optional<T>(std::in_place, FromStoredText<T>(json_));
    } catch (const std::exception&) {
      return std::nullopt;
    }
  }

  /// As a flag, number or enumeration. Throws std::runtime_error if it is none.
  template <class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>)
  explicit operator T() const {
    if (const auto value = As<T>()) return *value;
    throw std::runtime_error(TextOf("Failed not cast ", json_, " to ", KindName<T>(), "."));
  }

  template <class T>
  bool ValueEquals(const T& other) const {
    return As<T>() == other;
  }
  bool operator==(const Value& other) const { return json_ == other.json_; }
  template <class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>)
  bool operator==(T other) const { return ValueEquals(other); }

 private:
  Value() = default;

  template <class T>
  static std::string Serialize(const T& content) {
    try {
      return ToStoredText(content);
    } catch (const std::exception&) {
      throw StorageException(StorageErrorType::InvalidValue,
                             TextOf("Failed to serialize value of type ", TypeName<T>(),
                                    ". Make sure that the type has the [Serializable] attribute "
                                    "and is supported by JsonForm."),
                             std::current_exception());
    }
  }

  template <class T>
  static std::string KindName() {
    if (std::is_enum_v<T>) return "Enum";
    if (std::same_as<T, std::uint8_t>) return "byte";
    return std::same_as<T, short> ? "short" : TypeName<T>();
  }

  std::string json_;
  std::any kept_;
};

inline const Value Value::None;

struct StorageItem {
  Key key;
  Value value;

  std::string ToString() const { return TextOf("{ ", key, ": ", value, " }"); }
  friend bool operator==(const StorageItem&, const StorageItem&) = default;
};

}  // namespace quellin::periphery::storage

template <>
struct std::hash<quellin::periphery::storage::Key> {
  std::size_t operator()(const quellin::periphery::storage::Key& key) const {
    return std::hash<std::string>()(key.content);
  }
};

#pragma once
#include <boost/describe/class.hpp>
#include <boost/describe/members.hpp>
#include <optional>
#include <span>

#include "engine/json/Json.h"
#include "engine/json/JsonReader.h"
#include "engine/text/Enumeration.h"

// Records and JSON. A record names its fields once, beneath it, and can then be read and written:
//
//   struct Place {
//     std::string name;
//     int floor = 1;
//   };
//   BOOST_DESCRIBE_STRUCT(Place, (), (name, floor))
//
//   const auto place = FromJson<Place>(ParseJson(text));
//   const std::string text = WriteJson(ToJson(place));

namespace engine {

/// How values of one type stand in JSON. Specialise it for a type that is no described record:
///   static bool Read(JsonReader& reader, const Json& json, T& value);
///   static Json Write(const T& value);
/// Where it cannot take the JSON, Read leaves the value alone and ends with `return
/// reader.Problem("expected a colour")`, or just false for null.
template <class T>
struct JsonForm;

/// Reads what fits: members by their exact names, in any order. Whatever is missing, null, unknown
/// or of another kind leaves the value as it is; texts and numbers stand for one another.
template <class T>
void FromJson(const Json& json, T& value, JsonReader& reader) {
  JsonForm<T>::Read(reader, json, value);
}
template <class T>
void FromJson(const Json& json, T& value) {
  JsonReader reader;
  FromJson(json, value, reader);
}
template <class T>
T FromJson(const Json& json) {
  T value{};
  FromJson(json, value);
  return value;
}

/// All members in declared order.
template <class T>
Json ToJson(const T& value) {
  return JsonForm<T>::Write(value);
}

template <class T>
concept DescribedRecord = boost::describe::has_describe_members<T>::value;

/// A field of some record, its type forgotten.
struct JsonField {
  struct Access {
    bool (*read)(JsonReader& reader, const Json& json, void* value);
    Json (*write)(const void* value);
  };

  const char* name;
  void* value;
  const Access* access;
};

template <class T>
inline constexpr JsonField::Access kJsonAccess{
    [](JsonReader& reader, const Json& json, void* value) {
      return JsonForm<T>::Read(reader, json, *static_cast<T*>(value));
    },
    [](const void* value) { return JsonForm<T>::Write(*static_cast<const T*>(value)); }};

/// A record may call fields something else in JSON:
///   static constexpr engine::JsonName jsonNames[] = {{"roomId", "room_id"}};
struct JsonName {
  std::string_view field;
  const char* name;
};

template <class Record>
constexpr const char* NameInJson(const char* field) {
  if constexpr (requires { Record::jsonNames; }) {
    for (const auto& [renamed, name] : Record::jsonNames) {
      if (renamed == field) return name;
    }
  }
  return field;
}

/// The described public fields of a record or component, those of its bases first.
template <class Record>
auto JsonFields(const Record& record) {
  using namespace boost::describe;
  return [&record]<template <class...> class List, class... Field>(List<Field...>) {
    return std::array<JsonField, sizeof...(Field)>{
        JsonField{NameInJson<Record>(Field::name),
                  const_cast<void*>(static_cast<const void*>(&(record.*Field::pointer))),
                  &kJsonAccess<std::remove_cvref_t<decltype(record.*Field::pointer)>>}...};
  }(describe_members<Record, mod_public | mod_inherited>());
}

bool ReadFields(JsonReader& reader, const Json& json, std::span<const JsonField> fields);
Json WriteFields(std::span<const JsonField> fields);

// The forms of common types.

template <DescribedRecord Record>
struct JsonForm<Record> {
  static bool Read(JsonReader& reader, const Json& json, Record& record) {
    return ReadFields(reader, json, JsonFields(record));
  }
  static Json Write(const Record& record) { return WriteFields(JsonFields(record)); }
};

/// Any value, kept as it is.
template <>
struct JsonForm<Json> {
  static bool Read(JsonReader&, const Json& json, Json& value) {
    value = json;
    return true;
  }
  static Json Write(const Json& value) { return value; }
};

template <>
struct JsonForm<bool> {
  static bool Read(JsonReader& reader, const Json& json, bool& value);
  static Json Write(bool value) { return value; }
};

template <class Number>
bool ReadNumber(JsonReader& reader, const Json& json, Number& value);

template <class Number>
  requires std::is_arithmetic_v<Number>
struct JsonForm<Number> {
  static bool Read(JsonReader& reader, const Json& json, Number& value) {
    return ReadNumber(reader, json, value);
  }
  static Json Write(Number value) { return value; }
};

/// Null reads as "".
template <>
struct JsonForm<std::string> {
  static bool Read(JsonReader& reader, const Json& json, std::string& value);
  static Json Write(const std::string& value) { return value; }
};

/// A number. A described enumeration is read by name as well.
template <class Enum>
  requires std::is_enum_v<Enum>
struct JsonForm<Enum> {
  static bool Read(JsonReader& reader, const Json& json, Enum& value) {
    if constexpr (DescribedEnum<Enum>) {
      if (const auto* text = json.As<std::string>()) {
        const auto named = ParseEnum<Enum>(*text);
        if (!named) return reader.Problem("unknown name \"" + *text + '"');
        value = *named;
        return true;
      }
    }
    std::underlying_type_t<Enum> number;
    if (!JsonForm<decltype(number)>::Read(reader, json, number)) return false;
    value = static_cast<Enum>(number);
    return true;
  }
  static Json Write(Enum value) { return static_cast<std::underlying_type_t<Enum>>(value); }
};

/// Null when there is none, but a missing text is written as "".
template <class T>
struct JsonForm<std::optional<T>> {
  static bool Read(JsonReader& reader, const Json& json, std::optional<T>& value) {
    T present{};
    if (json.IsNull()) {
      value.reset();
    } else if (JsonForm<T>::Read(reader, json, present)) {
      value = std::move(present);
    } else {
      return false;
    }
    return true;
  }
  static Json Write(const std::optional<T>& value) {
    if (value) return JsonForm<T>::Write(*value);
    if constexpr (std::is_same_v<T, std::string>) return "";
    return nullptr;
  }
};

/// Reads the items of a list into as many new values, which `make` puts there.
bool ReadItems(JsonReader& reader, const Json& json, const JsonField::Access& access,
               std::size_t size, void* list, void* (*make)(void* list, std::size_t count));
Json WriteItems(const void* first, std::size_t count, std::size_t size,
                const JsonField::Access& access);

/// Null reads as an empty list. An item that does not fit is a new T, so that the others keep their
/// places.
template <class T>
struct JsonForm<std::vector<T>> {
  static bool Read(JsonReader& reader, const Json& json, std::vector<T>& values) {
    return ReadItems(reader, json, kJsonAccess<T>, sizeof(T), &values,
                     [](void* list, std::size_t count) -> void* {
                       auto& values = *static_cast<std::vector<T>*>(list);
                       values = std::vector<T>(count);
                       return values.data();
                     });
  }
  static Json Write(const std::vector<T>& values) {
    return WriteItems(values.data(), values.size(), sizeof(T), kJsonAccess<T>);
  }
};

/// An object with any names. Null reads as an empty map.
template <class Map>
  requires std::same_as<typename Map::key_type, std::string> && requires {
    typename Map::mapped_type;
  }
struct JsonForm<Map> {
  static bool Read(JsonReader& reader, const Json& json, Map& map) {
    if (!json.IsNull() && !json.IsObject()) return reader.Problem("expected an object");
    map.clear();
    for (const auto& [name, json] : json.Members()) {
      const JsonReader::Step step(reader, name);
      JsonForm<typename Map::mapped_type>::Read(reader, json, map[name]);
    }
    return true;
  }
  static Json Write(const Map& map) {
    Json::Object members;
    for (const auto& [name, value] : map) {
      members.push_back({name, JsonForm<typename Map::mapped_type>::Write(value)});
    }
    return members;
  }
};

}  // namespace engine

/*
 * Turns C++ values into JSON or text and back, with the form chosen at compile time from the type.
 * ReadStored, WriteStored and the two text functions go through StoredForm, whose specialisations
 * call StoredForm again for fields, elements and mapped values, so a rule for one type holds at
 * each depth. What matches no specialisation falls back to engine::JsonForm. StoredType puts the
 * same functions behind void pointers for callers without the static type.
 */
#pragma once
#include <array>
#include <concepts>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "quellin/foundation/EngineConverters.h"
#include "quellin/foundation/QuellinJson.h"
#include "quellin/foundation/TypeName.h"

namespace quellin::periphery::storage {

/// How values of one type stand in the storage: as in any JSON, but vectors, rotations and colours
/// are texts such as "1,2,3", however deep they lie in records, lists and maps.
template <class T>
struct StoredForm : engine::JsonForm<T> {};

/// Throws std::runtime_error for what does not fit.
template <class T>
T ReadStored(const engine::Json& json) {
  QuellinJson::Reader reader;
  T value{};
  // At the outermost level a false from Read becomes an error; lists and maps ignore it and keep
  // the default value instead.
  if (!StoredForm<T>::Read(reader, json, value)) reader.Problem("expected a value, not null");
  return value;
}

/// Throws std::runtime_error for a number that is none or infinite: JSON would make it null.
void ExpectFiniteNumbers(const engine::Json& json);

/// Throws std::runtime_error for what could not be read back.
template <class T>
engine::Json WriteStored(const T& value) {
  auto json = StoredForm<T>::Write(value);
  // The check runs on the finished JSON. Vectors are texts by then, so one with an infinite part
  // passes, while a bare infinite double throws.
  ExpectFiniteNumbers(json);
  return json;
}

/// A text is itself, everything else its JSON.
template <class T>
std::string ToStoredText(const T& value) {
  // A string gets no quotes: bob stays bob. A vector is a JSON text and keeps them, as "1,2,3".
  if constexpr (std::same_as<T, std::string>) {
    return value;
  } else {
    return engine::WriteJson(WriteStored(value));
  }
}
template <class T>
T FromStoredText(const std::string& text) {
  if constexpr (std::same_as<T, std::string>) {
    return text;
  } else {
    return ReadStored<T>(engine::ParseJson(text));
  }
}

/// A type that can be stored, for code that knows it only at run time.
struct StoredType {
  std::string name;
  // The result owns a new object and still destroys it as its real type, because make_shared made
  // it.
  std::shared_ptr<const void> (*read)(const engine::Json& json);
  // The pointer must be to an object of the type this StoredType was made for; the cast does not
  // check it.
  engine::Json (*write)(const void* object);
  /// Throws a pointer to the object: catching that is the one way to ask for a base of its type.
  void (*throwPointer)(const void* object);

  /// The same one each time.
  template <class T>
  static const StoredType& Of() {
    // The lambdas capture nothing, so they convert to the plain function pointers above.
    static const StoredType type{
        TypeName<T>(),
        [](const engine::Json& json) -> std::shared_ptr<const void> {
          return std::make_shared<T>(ReadStored<T>(json));
        },
        [](const void* object) { return WriteStored(*static_cast<const T*>(object)); },
        [](const void* object) { throw static_cast<const T*>(object); }};
    return type;
  }
};

template <class T>
concept EngineValue = std::same_as<T, engine::Vector2> || std::same_as<T, engine::Vector3> ||
    std::same_as<T, engine::Quaternion> || std::same_as<T, engine::Color> ||
    std::same_as<T, engine::Color32>;

// A std::string has push_back too and would otherwise be stored as a list of characters.
template <class T>
concept StoredList = !std::same_as<T, std::string> && requires(T list, typename T::value_type v) {
  list.push_back(v);
};

template <class T>
concept StoredMap = requires {
  typename T::key_type;
  typename T::mapped_type;
};

template <EngineValue T>
struct StoredForm<T> {
  static bool Read(engine::JsonReader&, const engine::Json& json, T& value) {
    const auto read = EngineValueConverter<T>::ReadJson(json);
    if (read) value = *read;
    return read.has_value();
  }
  static engine::Json Write(const T& value) { return EngineValueConverter<T>::WriteJson(value); }
};

// Engine values are left out because a type that met both constraints would make the choice of
// specialisation ambiguous.
template <class Record>
  requires(engine::DescribedRecord<Record> && !EngineValue<Record>)
struct StoredForm<Record> {
  static bool Read(engine::JsonReader& reader, const engine::Json& json, Record& record) {
    return engine::ReadFields(reader, json, Fields(record));
  }
  static engine::Json Write(const Record& record) { return engine::WriteFields(Fields(record)); }

 private:
  template <class T>
  static engine::JsonField Field(const char* name, const T& field) {
    // Static, because the returned field keeps just the address of this table. The const_cast
    // below lets Read and Write share Fields: Read passes a record that may be changed.
    static constexpr engine::JsonField::Access access{
        [](engine::JsonReader& reader, const engine::Json& json, void* value) {
          return StoredForm<T>::Read(reader, json, *static_cast<T*>(value));
        },
        [](const void* value) { return StoredForm<T>::Write(*static_cast<const T*>(value)); }};
    return {engine::NameInJson<Record>(name), const_cast<T*>(&field), &access};
  }
  // Inherited public members are included, so a derived record also stores the fields of its base.
  static auto Fields(const Record& record) {
    using namespace boost::describe;
    return [&]<template <class...> class List, class... Member>(List<Member...>) {
      return std::array<engine::JsonField, sizeof...(Member)>{
          Field(Member::name, record.*Member::pointer)...};
    }(describe_members<Record, mod_public | mod_inherited>());
  }
};

template <class T>
struct StoredForm<std::optional<T>> {
  static bool Read(engine::JsonReader& reader, const engine::Json& json, std::optional<T>& value) {
    value.reset();
    // emplace runs only if the JSON is not null, so null leaves the optional empty and still
    // counts as read.
    return json.IsNull() || StoredForm<T>::Read(reader, json, value.emplace());
  }
  static engine::Json Write(const std::optional<T>& value) {
    return value ? StoredForm<T>::Write(*value) : engine::Json();
  }
};

template <StoredList List>
struct StoredForm<List> {
  using Element = typename List::value_type;

  static bool Read(engine::JsonReader& reader, const engine::Json& json, List& list) {
    // Null passes this check, so a list that is null in the JSON is no error.
    if (!json.IsNull() && !json.IsList()) return reader.Problem("expected a list");
    list.clear();
    for (const auto& item : json.Items()) {
      const engine::JsonReader::Step step(reader, list.size());
      Element element{};
      // The result is not looked at: an item without a value stays in the list as Element{}, so
      // later items keep their index.
      StoredForm<Element>::Read(reader, item, element);
      list.push_back(std::move(element));
    }
    return true;
  }
  static engine::Json Write(const List& list) {
    engine::Json::List items;
    for (const auto& element : list) items.push_back(StoredForm<Element>::Write(element));
    return items;
  }
};

template <StoredMap Map>
struct StoredForm<Map> {
  using Mapped = StoredForm<typename Map::mapped_type>;

  static bool Read(engine::JsonReader& reader, const engine::Json& json, Map& map) {
    if (!json.IsNull() && !json.IsObject()) return reader.Problem("expected an object");
    map.clear();
    for (const auto& [name, member] : json.Members()) {
      const engine::JsonReader::Step step(reader, name);
      // Member names are texts, so the key is read back from one: "7" becomes the int 7, and a
      // string key is taken as it is.
      Mapped::Read(reader, member, map[FromStoredText<typename Map::key_type>(name)]);
    }
    return true;
  }
  static engine::Json Write(const Map& map) {
    engine::Json::Object members;
    for (const auto& [key, value] : map) {
      members.push_back({ToStoredText(key), Mapped::Write(value)});
    }
    return members;
  }
};

}  // namespace quellin::periphery::storage

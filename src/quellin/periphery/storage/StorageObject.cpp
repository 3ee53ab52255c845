/*
 * Holds one record of the storage as a typed object, as the JSON that came from the cloud, or as
 * separate items, and turns one form into another. FromData keeps the JSON and tries it as one
 * type; To() in the header reads the same JSON again when another type is wanted. Data() goes the
 * other way and picks what is sent: the object first, then JSON that did not fit, then the items.
 * Add and Set change the items only and leave the object as it was.
 */
#include "quellin/periphery/storage/StorageObject.h"

#include <algorithm>
#include <map>
#include <tuple>

namespace quellin::periphery::storage {

StorageObject::StorageObject(StorageObjectId objectId, const std::vector<StorageItem>& items)
    : objectId_(std::move(objectId)) {
  for (const auto& item : items) Add(item);
}

StorageObject StorageObject::FromData(StorageObjectId objectId, const engine::Json* data,
                                      const StoredType& type) {
  StorageObject result(std::move(objectId));
  result.loaded_ =
      std::make_shared<std::optional<engine::Json>>(data ? std::optional(*data) : std::nullopt);
  try {
    // The type is set only after the read has succeeded, so a type always comes with its object.
    // After a failure loaded_ still holds the JSON, and To() meets the same exception when it
    // reads it again.
    result.object_ = result.ReadLoaded(type);
    result.objectType_ = &type;
  } catch (const StorageException&) {
  }
  return result;
}

std::shared_ptr<const void> StorageObject::ReadLoaded(const StoredType& type) const {
  // Needs loaded_ to be set, which FromData does first and To() checks. The optional inside may
  // still be empty.
  const auto& data = *loaded_;
  try {
    // Thrown inside the try, so that missing data ends in the same DeserializationFailed as data
    // that does not fit.
    if (!data) throw std::runtime_error("there is no data");
    return type.read(*data);
  } catch (const std::exception& problem) {
    throw StorageException(
        StorageErrorType::DeserializationFailed,
        TextOf("Failed to deserialize json as type ", type.name, ".\nJson: \"",
               data ? engine::WriteJson(*data) : "", "\"\nException: ", problem));
  }
}

const StoredType& StorageObject::ObjectType() const {
  return objectType_ ? *objectType_ : StoredType::Of<std::map<std::string, std::string>>();
}

engine::Json StorageObject::Data() const {
  try {
    if (objectType_) return objectType_->write(object_.get());
  } catch (const std::exception& problem) {
    throw StorageException(
        StorageErrorType::SerializationFailed,
        TextOf(kSaveCall, " failed to serialize ", objectId_, " to JSON.\n", problem));
  }
  // JSON that could not be read as the wanted type goes back unchanged. A single added item is
  // enough to have the items written instead.
  if (loaded_ && *loaded_ && items_.empty()) return **loaded_;  // it did not fit
  engine::Json::Object members;
  // Each value goes in as text, even a number: an item made from 5 becomes the text "5".
  for (const auto& [key, value] : items_) members.push_back({key.content, value.Json()});
  return members;
}

std::vector<StorageItem> StorageObject::Items() const {
  std::vector<StorageItem> items;
  for (const auto& [key, value] : items_) items.push_back({key, value});
  return items;
}

std::vector<StorageItem> StorageObject::ItemsInListOrder() const {
  auto items = Items();
  std::ranges::sort(items, {}, [](const StorageItem& item) {
    const std::string_view key = item.key.content;
    const auto index = engine::ParseNumber<std::uint64_t>(key);
    // False sorts before true, so numbers come first and by size: "2", "10", "x", where plain text
    // order would put "10" before "2". Join needs this to rebuild a list longer than ten elements
    // in its order.
    return std::tuple(!index, index.value_or(0), key);
  });
  return items;
}

std::vector<Key> StorageObject::Keys() const {
  std::vector<Key> keys;
  for (const auto& item : items_) keys.push_back(item.first);
  return keys;
}

std::vector<Value> StorageObject::Values() const {
  std::vector<Value> values;
  for (const auto& item : items_) values.push_back(item.second);
  return values;
}

bool StorageObject::Contains(const StorageItem& item) const {
  // Values are compared by their JSON text, so an item made from the number 5 equals one made from
  // the text "5".
  return ContainsKey(item.key) && items_.at(item.key) == item.value;
}

const Value& StorageObject::operator[](const Key& key) const {
  if (ContainsKey(key)) return items_.at(key);
  throw StorageException(
      StorageErrorType::KeyNotFound,
      TextOf("No item with the key '", key, "' exists in the storage ", objectId_,
             ".\nYou can use ContainsKey to check whether a storage object contains key or not, "
             "before attempting to retrieve the value associated with it.\nYou can also use "
             "TryGetValue to safely get a value if one exists, without an exception being thrown, "
             "if it doesn't."));
}

void StorageObject::Add(const StorageItem& item) {
  if (items_.emplace(item.key, item.value).second) return;
  throw std::invalid_argument(TextOf("There is an item with the key '", item.key, "' already"));
}

void StorageObject::Set(const Key& key, const Value& value) {
  const auto [item, isNew] = items_.emplace(key, value);
  // The emplace leaves a known key's old value alone, so it is overwritten here. Add relies on the
  // same behaviour to refuse the key without changing anything.
  if (!isNew) item->second = value;
}

void StorageObject::SetItems(const std::vector<StorageItem>& items) {
  for (const auto& [key, value] : items) Set(key, value);
}

void StorageObject::FailToWriteKey(const std::string& key) {
  // Split calls this from its catch block; outside of one there would be no current exception to
  // report.
  throw StorageException(StorageErrorType::SerializationFailed,
                         TextOf(kSaveCall, " failed to serialize dictionary key '", key,
                                "' to JSON.\n", std::current_exception()));
}

void StorageObject::FailToReadPart(std::string_view role, const std::string& text,
                                   const std::string& type) {
  throw StorageException(StorageErrorType::DeserializationFailed,
                         TextOf(kLoadCall, " failed to deserialize ", role, " '", text,
                                "' to type ", type, ".\n", std::current_exception()));
}

void StorageObject::FailToConvert(const std::string& type, std::string_view reason) {
  throw StorageException(StorageErrorType::DeserializationFailed,
                         TextOf("Failed to convert loaded data to type ", type, ".",
                                reason.empty() ? "" : "\n", reason));
}

}  // namespace quellin::periphery::storage

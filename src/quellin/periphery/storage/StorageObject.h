#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "quellin/periphery/storage/StorageItem.h"

namespace quellin::periphery::storage {

enum class StorageObjectMutationType {
  Full,     // the object replaces what is stored
  Partial,  // its items replace those of the same keys
};

/// One record of the storage. It has two faces: an object of some type, and items that are read and
/// written one by one. What is stored is the object if there is one, else the items.
class StorageObject {
 public:
  using Ptr = std::shared_ptr<StorageObject>;

  /// One of items. Throws std::invalid_argument for a key that repeats.
  explicit StorageObject(StorageObjectId objectId, const std::vector<StorageItem>& items = {});

  /// What a save of this object sends. For a partial one a list or map is also split into items.
  /// Throws a StorageException.
  template <class T>
  static StorageObject From(StorageObjectId objectId, StorageObjectMutationType mutationType,
                            const T& object);
  /// What the cloud has sent, read as a type. If it does not fit it has no object, and To() tells
  /// why: so it fails nobody but who asks for this one.
  static StorageObject FromData(StorageObjectId objectId, const engine::Json* data,
                                const StoredType& type);

  const StorageObjectId& ObjectId() const { return objectId_; }
  /// Of the object; for items a map from text to text.
  const StoredType& ObjectType() const;
  /// What the cloud is to keep. Throws a StorageException if that could not be read back.
  engine::Json Data() const;

  /// The object, if it is a T or derived from it.
  template <class T>
  const T* TryGetObject() const;
  /// The object, or what the cloud has sent, or a list or map made of the items. Throws a
  /// StorageException.
  template <class T>
  T To() const;

  std::size_t Count() const { return items_.size(); }
  std::vector<StorageItem> Items() const;  // in the order of adding
  std::vector<Key> Keys() const;
  std::vector<Value> Values() const;
  bool ContainsKey(const Key& key) const { return items_.contains(key); }
  bool Contains(const StorageItem& item) const;

  /// Throws a StorageException for a key that is not there.
  const Value& operator[](const Key& key) const;
  /// None unless it is there and a T.
  template <class T = Value>
  std::optional<T> TryGetValue(const Key& key) const;

  /// Throws std::invalid_argument for a key that is there.
  void Add(const StorageItem& item);
  void Set(const Key& key, const Value& value);
  void SetItems(const std::vector<StorageItem>& items);

  /// These tell what they have removed. An item is removed only where the value is the same.
  bool Remove(const Key& key) { return items_.erase(key) > 0; }
  bool Remove(const StorageItem& item) { return Contains(item) && Remove(item.key); }
  template <class KeysOrItems>
  int RemoveItems(const KeysOrItems& all) {
    int count = 0;
    for (const auto& one : all) count += Remove(one);
    return count;
  }
  /// Removes the items; the object stays.
  void Clear() { items_.clear(); }

 private:
  template <class T>
  void Split(const T& object);
  template <class T>
  T Join() const;
  template <class T>
  static T ReadPart(std::string_view role, const std::string& text);

  std::shared_ptr<const void> ReadLoaded(const StoredType& type) const;

  /// Indices by their number, other keys behind them by their text.
  std::vector<StorageItem> ItemsInListOrder() const;

  // The first two tell of the exception that is being handled.
  [[noreturn]] static void FailToWriteKey(const std::string& key);
  [[noreturn]] static void FailToReadPart(std::string_view role, const std::string& text,
                                          const std::string& type);
  [[noreturn]] static void FailToConvert(const std::string& type, std::string_view reason = {});

  StorageObjectId objectId_;
  engine::OrderedMap<Key, Value> items_;
  const StoredType* objectType_ = nullptr;  // none for one of items
  std::shared_ptr<const void> object_;
  // For those who want it as another type. Empty when the cloud has sent an object without data.
  std::shared_ptr<const std::optional<engine::Json>> loaded_;
};

template <class T>
StorageObject StorageObject::From(StorageObjectId objectId, StorageObjectMutationType mutationType,
                                  const T& object) {
  StorageObject result(std::move(objectId));
  result.objectType_ = &StoredType::Of<T>();
  result.object_ = std::make_shared<T>(object);
  if (mutationType != StorageObjectMutationType::Full) result.Split(object);
  return result;
}

template <class T>
void StorageObject::Split(const T& object) {
  if constexpr (StoredList<T>) {
    for (const auto& element : object) Set(std::to_string(Count()), Value(element));
  } else if constexpr (StoredMap<T>) {
    for (const auto& [key, value] : object) {
      std::string text;
      try {
        text = ToStoredText(key);
      } catch (const std::exception&) {
        if constexpr (requires { key.ToString(); }) FailToWriteKey(key.ToString());
        FailToWriteKey(TypeName<typename T::key_type>());
      }
      Set(text, Value(value));
    }
  }
}

template <class T>
const T* StorageObject::TryGetObject() const {
  if (!objectType_) return nullptr;
  if (objectType_ == &StoredType::Of<T>()) return static_cast<const T*>(object_.get());
  try {
    objectType_->throwPointer(object_.get());
  } catch (const T* base) {
    return base;
  } catch (const void*) {  // of another family
  }
  return nullptr;
}

template <class T>
T StorageObject::To() const {
  if (const auto* object = TryGetObject<T>()) return *object;
  if (loaded_) return *std::static_pointer_cast<const T>(ReadLoaded(StoredType::Of<T>()));
  if constexpr (StoredList<T> || StoredMap<T>) {
    return Join<T>();
  } else {
    FailToConvert(TypeName<T>());
  }
}

template <class T>
T StorageObject::Join() const {
  T result;
  if constexpr (StoredList<T>) {
    for (const auto& item : ItemsInListOrder()) {
      result.push_back(ReadPart<typename T::value_type>("list element", item.value.Json()));
    }
  } else {
    for (const auto& [key, value] : items_) {
      const auto name = ReadPart<typename T::key_type>("dictionary key", key.content);
      auto content = ReadPart<typename T::mapped_type>("dictionary value", value.Json());
      if (result.emplace(name, std::move(content)).second) continue;
      FailToConvert(TypeName<T>(), TextOf("The key '", key, "' repeats an earlier one."));
    }
  }
  return result;
}

template <class T>
T StorageObject::ReadPart(std::string_view role, const std::string& text) {
  try {
    return FromStoredText<T>(text);
  } catch (const std::exception&) {
    FailToReadPart(role, text, TypeName<T>());
  }
}

template <class T>
std::optional<T> StorageObject::TryGetValue(const Key& key) const {
  const auto item = items_.find(key);
  if (item == items_.end()) return std::nullopt;
  if constexpr (std::same_as<T, Value>) {
    return item->second;
  } else {
    return item->second.template As<T>();
  }
}

}  // namespace quellin::periphery::storage

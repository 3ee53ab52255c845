#pragma once
#include <optional>
#include <vector>

#include "quellin/periphery/storage/StorageObject.h"
#include "quellin/periphery/storage/StorageOperation.h"

// What can be asked of the storage, many at a time.

namespace quellin::periphery::storage {

/// The keys that a deletion or a query is about. None means the whole object; an empty list means
/// nothing of it.
using KeyFilter = std::optional<std::vector<Key>>;

/// Asks to save an object. It shares that with whoever made it: `mutation->Set("score", 5)`.
struct StorageObjectMutation {
  StorageObjectMutation(StorageObject::Ptr storageObject, StorageObjectMutationType type)
      : objectId(storageObject->ObjectId()), storageObject(std::move(storageObject)), type(type) {}
  /// Of a new object without items.
  StorageObjectMutation(const StorageObjectId& objectId, StorageObjectMutationType type)
      : StorageObjectMutation(std::make_shared<StorageObject>(objectId), type) {}

  bool IsPartial() const { return type != StorageObjectMutationType::Full; }
  StorageObject* operator->() const { return storageObject.get(); }

  StorageObjectId objectId;
  StorageObject::Ptr storageObject;
  StorageObjectMutationType type;
};

/// Asks to delete an object, or some of its keys.
struct StorageObjectDeletion {
  StorageObjectDeletion(StorageObjectId objectId, KeyFilter filter = {})
      : objectId(std::move(objectId)), filter(std::move(filter)) {}

  bool IsPartial() const { return filter.has_value(); }

  StorageObjectId objectId;
  KeyFilter filter;
};

/// Asks to load an object as some type, or some of its keys.
struct StorageObjectQuery {
  StorageObjectQuery(StorageObjectId objectId, const StoredType& objectType, KeyFilter filter = {})
      : objectId(std::move(objectId)), objectType(&objectType), filter(std::move(filter)) {}

  bool IsPartial() const { return filter.has_value(); }

  StorageObjectId objectId;
  const StoredType* objectType;
  KeyFilter filter;
};

using Mutations = std::vector<StorageObjectMutation>;
using Deletions = std::vector<StorageObjectDeletion>;
using Queries = std::vector<StorageObjectQuery>;
using StorageObjects = std::vector<StorageObject>;

/// The objects that mutations, deletions or queries are about, in their order.
template <class Batch>
StorageObjectIds Ids(const Batch& batch) {
  StorageObjectIds ids;
  for (const auto& entry : batch) ids.push_back(entry.objectId);
  return ids;
}

/// Sends a batch as one request. Whatever goes wrong is the failure of the operation.
class IStorageOperationBatchProcessor {
 public:
  virtual StorageOperation<> DeleteBatchAsync(Deletions deletions, engine::CancelToken cancel) = 0;
  virtual StorageOperation<> SaveBatchAsync(Mutations mutations, engine::CancelToken cancel) = 0;
  /// Those that there are, in the cloud's order.
  virtual StorageOperation<StorageObjects> LoadBatchAsync(Queries queries,
                                                          engine::CancelToken cancel) = 0;

 protected:
  ~IStorageOperationBatchProcessor() = default;
};

}  // namespace quellin::periphery::storage

#pragma once
#include <memory>
#include <variant>
#include <vector>

#include "quellin/periphery/storage/StorageBatch.h"

namespace quellin::periphery::storage {

/// Gathers what is asked of the storage within a frame and sends it as few requests, one batch
/// after the other. What concerns the same object is merged, and its writes reach the cloud in the
/// order in which they were asked for. Loads are a stream of their own and do not wait for writes.
/// Main thread only.
class StorageOperationQueue : public std::enable_shared_from_this<StorageOperationQueue> {
 public:
  /// Before the processor goes, what is queued must be cancelled.
  explicit StorageOperationQueue(IStorageOperationBatchProcessor& cloudStorage)
      : cloudStorage_(cloudStorage) {}

  /// Whether nothing waits for a batch.
  bool IsEmpty() const { return writes_.empty() && loads_.empty(); }

  /// These end when all their entries have been answered.
  engine::Task<> EnqueueSaveOperation(const Mutations& mutations, engine::CancelToken cancel = {});
  engine::Task<> EnqueueDeleteOperation(const Deletions& deletions,
                                        engine::CancelToken cancel = {});
  /// Leaves out what was not found.
  engine::Task<StorageObjects> EnqueueLoadOperation(Queries queries,
                                                    engine::CancelToken cancel = {});

  void CancelAllQueuedOperations();
  /// Fails them because their player has logged out: they must not be sent in the next one's name.
  void RefuseAllQueuedOperations();

 private:
  struct DeferredMutation {
    StorageObjectMutation mutation;
    std::vector<StorageItem> items;  // as they were when it was enqueued
  };
  struct DeferredWrite {
    StorageObjectId objectId;
    std::variant<DeferredMutation, StorageObjectDeletion> change;
    engine::CancelToken cancel;
    engine::TaskSource<> source;
  };
  struct DeferredLoad {
    Queries queries;
    engine::CancelToken cancel;
    engine::TaskSource<StorageObjects> source;
  };
  class WriteBatch;

  engine::Task<> Enqueue(std::vector<DeferredWrite> writes);
  engine::Task<> SendMutationsOrDeletionsLoop();
  engine::Task<> SendQueriesLoop();
  engine::Task<> SendNextMutationsOrDeletions();
  engine::Task<> SendNextQueries();

  IStorageOperationBatchProcessor& cloudStorage_;
  std::vector<DeferredWrite> writes_;  // the oldest first
  std::vector<DeferredLoad> loads_;
  bool isWriting_ = false;
  bool isLoading_ = false;
};

}  // namespace quellin::periphery::storage

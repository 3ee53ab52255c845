/*
 * Gathers saves, deletions and loads and sends them to the cloud in batches. Enqueuing puts a
 * request with a task source in a list and starts a loop unless one is running; the loop waits a
 * frame, takes the whole list, merges what concerns the same object, makes the calls and waits for
 * them before the next round. Writes and loads have a loop each, so a load is not ordered against
 * writes queued before it. Each caller's task is ended through its own source, even when requests
 * were merged.
 */
#include "quellin/periphery/storage/StorageOperationQueue.h"

#include <algorithm>
#include <unordered_set>

namespace quellin::periphery::storage {
namespace {

using engine::Task;
using Sources = std::vector<engine::TaskSource<>>;

bool Covers(const KeyFilter& filter, const Key& key) {
  // No filter means the whole object and covers every key; a filter without keys covers none.
  return !filter || std::ranges::find(*filter, key) != filter->end();
}

bool CoversAny(const KeyFilter& filter, const std::vector<StorageItem>& items) {
  return std::ranges::any_of(items, [&](const auto& item) { return Covers(filter, item.key); });
}

void Widen(KeyFilter& filter, const KeyFilter& other) {
  if (!other) return filter.reset();
  for (const auto& key : *other) {
    // {a, b} widened by {b, c} gives {a, b, c}. A missing filter covers every key, so push_back is
    // reached only when there is a list to add to.
    if (!Covers(filter, key)) filter->push_back(key);
  }
}

/// The entry of a batch, or the loaded object, that has this id. None if there is none.
template <class Batch>
auto* Find(Batch& batch, const StorageObjectId& id) {
  const auto found = std::ranges::find_if(batch, [&](const auto& entry) {
    if constexpr (requires { entry.objectId; }) {
      return entry.objectId == id;
    } else {
      return entry.ObjectId() == id;
    }
  });
  return found == batch.end() ? nullptr : &*found;
}

void Merge(Queries& batch, const StorageObjectQuery& query) {
  auto* known = Find(batch, query.objectId);
  if (!known) return batch.push_back(query);
  // A query for the whole object already brings these items, and its type must stay. Otherwise the
  // later query sets the type, and one for the whole object removes the filter.
  if (query.IsPartial() && !known->IsPartial()) return;
  known->objectType = query.objectType;
  Widen(known->filter, query.filter);
}

StorageObjects GetResultsForQueries(const Queries& queries, const StorageObjects& loaded) {
  StorageObjects results;
  for (const auto& query : queries) {
    const auto* object = Find(loaded, query.objectId);
    // An object that was not found is left out, so there can be fewer results than queries.
    // ToSingleResultOperation turns an empty list into ObjectNotFound.
    if (!object) continue;
    auto items = object->Items();
    // The batch may have loaded more keys than this query named, because others asked for them.
    // With {a} and {b} merged, each caller still gets only its own item.
    std::erase_if(items, [&](const auto& item) { return !Covers(query.filter, item.key); });
    results.push_back(query.IsPartial() ? StorageObject(query.objectId, items) : *object);
  }
  return results;
}

/// What those who wait for a batch fail with; none if it has succeeded.
template <class T>
std::exception_ptr FailureOf(const StorageOperation<T>& batch) {
  if (batch.IsCanceled()) return std::make_exception_ptr(engine::Cancelled());
  // Asking for the error also marks it as observed, so the batch does not log a failure that its
  // callers are told of.
  const auto error = batch.Error();
  return error ? std::make_exception_ptr(error->ToException()) : nullptr;
}

// Takes copies because it outlives the WriteBatch, which is gone once SendNextMutationsOrDeletions
// returns. A failed batch goes to the sources and is not thrown, so the write loop carries on.
Task<> CompleteAll(StorageOperation<> batch, Sources sources) {
  co_await batch.Completion();
  const auto failure = FailureOf(batch);
  for (const auto& source : sources) failure ? source.Fail(failure) : source.Succeed();
}

}  // namespace

/// Writes that can be under way together, because it does not matter which arrives first.
class StorageOperationQueue::WriteBatch {
 public:
  /// False when it has to wait for a later batch; so do all writes of its object behind it.
  bool Take(const DeferredWrite& write) {
    const auto take = [&](const auto& change) { return Take(change, write.source); };
    if (!heldBack_.contains(write.objectId) && std::visit(take, write.change)) return true;
    // Keeps the order of one object's writes. Take save x, delete x, save x: the deletion waits,
    // and without this the second save would join the first, only to be deleted by the next batch.
    heldBack_.insert(write.objectId);
    return false;
  }

  Task<> Send(IStorageOperationBatchProcessor& processor) const {
    // Both go out before anybody hears of an outcome, for he might end the processor.
    std::optional<StorageOperation<>> deleting, saving;
    // The call may serve several callers, so no caller's token goes with it. A write that has been
    // sent is no longer cancelled from here.
    if (!deletions_.empty()) deleting = processor.DeleteBatchAsync(deletions_, {});
    if (!mutations_.empty()) saving = processor.SaveBatchAsync(mutations_, {});
    std::vector<Task<>> ends;
    if (deleting) ends.push_back(CompleteAll(*deleting, deletionSources_));
    if (saving) ends.push_back(CompleteAll(*saving, mutationSources_));
    return engine::WhenAll(std::move(ends));
  }

 private:
  bool Take(const StorageObjectDeletion& deletion, const engine::TaskSource<>& source) {
    const auto* save = Find(mutations_, deletion.objectId);
    // Both can go together only if both are partial and share no key: a save of {hp} goes with a
    // deletion of {mp}, but not with one of {hp}. The check precedes every change, so a refused
    // write leaves no trace in the batch.
    if (save && (!save->IsPartial() || !deletion.IsPartial() ||
                 CoversAny(deletion.filter, (*save)->Items()))) {
      return false;
    }
    if (auto* known = Find(deletions_, deletion.objectId)) {
      Widen(known->filter, deletion.filter);
    } else {
      deletions_.push_back(deletion);
    }
    deletionSources_.push_back(source);
    return true;
  }

  bool Take(const DeferredMutation& save, const engine::TaskSource<>& source) {
    const auto& mutation = save.mutation;
    const auto* deletion = Find(deletions_, mutation.objectId);
    if (deletion && (!deletion->IsPartial() || !mutation.IsPartial() ||
                     CoversAny(deletion->filter, save.items))) {
      return false;
    }
    // Saves of one object become one entry. Partial {a: 1} followed by partial {a: 2, b: 3} is
    // sent as {a: 2, b: 3}; a full save takes the entry's place, since it would replace what is
    // stored anyway.
    auto* known = Find(mutations_, mutation.objectId);
    if (!known) {
      mutations_.push_back(mutation);
    } else if (mutation.IsPartial()) {
      (*known)->SetItems(save.items);
    } else {
      *known = mutation;
    }
    mutationSources_.push_back(source);
    return true;
  }

  // Each list has at most one entry per object. An object that is in both has only partial entries
  // without a common key.
  Mutations mutations_;
  Deletions deletions_;
  Sources mutationSources_, deletionSources_;
  std::unordered_set<StorageObjectId> heldBack_;
};

Task<> StorageOperationQueue::EnqueueSaveOperation(const Mutations& mutations,
                                                   engine::CancelToken cancel) {
  std::vector<DeferredWrite> writes;
  // The items are copied now; Take uses this copy to find conflicts and to merge.
  for (const auto& mutation : mutations) {
    writes.push_back(
        {mutation.objectId, DeferredMutation{mutation, mutation->Items()}, cancel, {}});
  }
  return Enqueue(std::move(writes));
}

Task<> StorageOperationQueue::EnqueueDeleteOperation(const Deletions& deletions,
                                                     engine::CancelToken cancel) {
  std::vector<DeferredWrite> writes;
  for (const auto& deletion : deletions)
    writes.push_back({deletion.objectId, deletion, cancel, {}});
  return Enqueue(std::move(writes));
}

Task<> StorageOperationQueue::Enqueue(std::vector<DeferredWrite> writes) {
  std::vector<Task<>> ends;
  for (auto& write : writes) {
    // Taken before the write, and its source with it, is moved into the queue.
    ends.push_back(write.source.Get());
    writes_.push_back(std::move(write));
  }
  SendMutationsOrDeletionsLoop().Forget();
  return engine::WhenAll(std::move(ends));
}

Task<StorageObjects> StorageOperationQueue::EnqueueLoadOperation(Queries queries,
                                                                 engine::CancelToken cancel) {
  const engine::TaskSource<StorageObjects> source;
  loads_.push_back({std::move(queries), std::move(cancel), source});
  SendQueriesLoop().Forget();
  return source.Get();
}

Task<> StorageOperationQueue::SendMutationsOrDeletionsLoop() {
  if (std::exchange(isWriting_, true)) co_return;
  // Keeps the queue alive while the loop is suspended; it therefore has to be owned by a
  // shared_ptr.
  const auto self = shared_from_this();
  while (!writes_.empty()) {
    // Lets all writes of the current frame gather, so that they share a batch.
    co_await engine::NextFrame();
    co_await SendNextMutationsOrDeletions();
  }
  isWriting_ = false;
}

Task<> StorageOperationQueue::SendQueriesLoop() {
  if (std::exchange(isLoading_, true)) co_return;
  const auto self = shared_from_this();
  while (!loads_.empty()) {
    co_await engine::NextFrame();
    co_await SendNextQueries();
  }
  isLoading_ = false;
}

Task<> StorageOperationQueue::SendNextMutationsOrDeletions() {
  WriteBatch batch;
  Sources unwanted;
  // The list is emptied first, so writes that have to wait go back into it in their old order. A
  // cancelled write is dropped without holding back those behind it.
  for (auto& write : std::exchange(writes_, {})) {
    if (write.cancel.IsCancelled()) {
      unwanted.push_back(write.source);
    } else if (!batch.Take(write)) {
      writes_.push_back(std::move(write));
    }
  }
  const auto sent = batch.Send(cloudStorage_);
  // Told only after sending, when writes_ is complete again, as a callback may queue more or end
  // the processor.
  for (const auto& source : unwanted) source.Cancel();
  return sent;
}

Task<> StorageOperationQueue::SendNextQueries() {
  const auto loads = std::exchange(loads_, {});
  Queries queries;
  for (const auto& load : loads) {
    if (load.cancel.IsCancelled()) continue;
    for (const auto& query : load.queries) Merge(queries, query);
  }
  std::optional<StorageOperation<StorageObjects>> batch;
  if (!queries.empty()) batch = cloudStorage_.LoadBatchAsync(queries, {});
  for (const auto& load : loads) {
    // These need not wait for the cloud to answer.
    if (load.cancel.IsCancelled()) load.source.Cancel();
  }

  std::exception_ptr failure;
  StorageObjects loaded;
  if (batch) {
    co_await batch->Completion();
    failure = FailureOf(*batch);
    loaded = batch->Result();
  }
  for (const auto& load : loads) {
    // Looked at again, as the token may have been cancelled while the batch was under way. A load
    // without queries also gets here and succeeds with an empty list.
    if (load.cancel.IsCancelled()) {
      load.source.Cancel();
    } else if (failure) {
      load.source.Fail(failure);
    } else {
      load.source.Succeed(GetResultsForQueries(load.queries, loaded));
    }
  }
}

void StorageOperationQueue::CancelAllQueuedOperations() {
  // Both lists are emptied before anybody is told, so what a callback enqueues lands in a new list
  // and is not cancelled along with the rest. Batches under way are not touched, and a loop that
  // wakes to an empty list makes no call.
  const auto writes = std::exchange(writes_, {});
  const auto loads = std::exchange(loads_, {});
  for (const auto& write : writes) write.source.Cancel();
  for (const auto& load : loads) load.source.Cancel();
}

void StorageOperationQueue::RefuseAllQueuedOperations() {
  const auto writes = std::exchange(writes_, {});
  const auto loads = std::exchange(loads_, {});
  for (const auto& write : writes) {
    // Each write fails by itself, naming its object and the call it came from; a load fails once
    // with all its ids.
    const auto call =
        std::holds_alternative<DeferredMutation>(write.change) ? kSaveCall : kDeleteCall;
    write.source.Fail(StorageException::NotLoggedIn({write.objectId}, call));
  }
  for (const auto& load : loads) {
    load.source.Fail(StorageException::NotLoggedIn(Ids(load.queries), kLoadCall));
  }
}

}  // namespace quellin::periphery::storage

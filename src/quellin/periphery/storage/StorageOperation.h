#pragma once
#include <concepts>
#include <type_traits>
#include <utility>
#include <vector>

#include "quellin/cloud/CloudOperation.h"
#include "quellin/foundation/Then.h"
#include "quellin/foundation/TypeName.h"
#include "quellin/periphery/storage/StorageError.h"

namespace quellin::periphery::storage {

/// The error of an operation with a result of this type.
template <class T>
struct StorageErrorFor : StorageError {
  explicit StorageErrorFor(const std::exception_ptr& failure)
      : StorageError(failure, std::is_void_v<T> ? Wording::Advice : Wording::FullStory) {}
};

/// A call to the storage. It can be polled, given callbacks or awaited; awaiting gives the
/// operation itself and never throws. Callbacks for one that has ended run at once.
template <class T = void>
class StorageOperation : public cloud::CloudOperation<T, StorageErrorFor<T>> {
 public:
  /// Once the token is cancelled, no callback runs and no failure logs itself.
  StorageOperation(engine::Task<T> task,
                   engine::CancelToken cancel = engine::Application::ExitToken())
      : cloud::CloudOperation<T, StorageErrorFor<T>>(task), task_(task), cancel_(cancel) {
    task_.WhenDone([self = *this] {
      if (self.cancel_.IsCancelled()) self.MarkErrorAsObserved();
    });
  }
  /// One that has failed already.
  StorageOperation(const StorageException& failure) : StorageOperation(Failed(failure)) {}

  /// Calls back for the outcomes wanted. The action may take the operation. A failure for which it
  /// runs counts as looked at.
  template <class Action>
  StorageOperation ContinueWith(Action action, ContinueWhen when = ContinueWhen::Always) const {
    task_.WhenDone([self = *this, action = std::move(action), when]() mutable {
      if (self.cancel_.IsCancelled() || !Admits(when, self.task_.Status())) return;
      self.MarkErrorAsObserved();
      if constexpr (std::invocable<Action&, const StorageOperation&>) {
        action(self);
      } else {
        action();
      }
    });
    return *this;
  }

  /// The action takes the result, if there is one. Like every question about the outcome this keeps
  /// a failure from logging itself.
  template <class Action>
  StorageOperation OnSuccess(Action action) const {
    return ContinueWith([action = std::move(action)](const StorageOperation& ended) mutable {
      if (!ended.IsCompletedSuccessfully()) return;
      if constexpr (std::is_void_v<T>) {
        action();
      } else {
        action(ended.task_.Result());
      }
    });
  }

  StorageOperation OnFail(std::function<void(const StorageError&)> action) const {
    return ContinueWith([action](const StorageOperation& ended) { action(*ended.Error()); },
                        ContinueWhen::OnlyOnFaulted);
  }

  auto operator co_await() const { return Ended(*this).operator co_await(); }

  /// For code that would rather have a failure thrown. It then does not log itself from here.
  engine::Task<T> AsTask() const {
    MarkErrorAsObserved();
    return task_;
  }

  void MarkErrorAsObserved() const { this->Error(); }

  std::string ToString() const {
    const bool hasResult = !std::is_void_v<T> && this->IsCompletedSuccessfully();
    return hasResult ? "Result: " + TypeName<T>() : this->StateText();
  }

 private:
  static engine::Task<T> Failed(const StorageException& failure) {
    const engine::TaskSource<T> source;
    source.Fail(failure);
    return source.Get();
  }
  static engine::Task<StorageOperation> Ended(StorageOperation operation) {
    co_await operation.Completion();
    co_return operation;
  }

  engine::Task<T> task_;
  engine::CancelToken cancel_;
};

namespace detail {

template <class T>
engine::Task<T> OnlyResult(engine::Task<std::vector<T>> task, StorageObjectId id) {
  const auto results = co_await task;
  if (results.empty()) throw StorageException::StorageObjectNotFound({id});
  if (results.size() == 1) co_return results.front();
  throw std::logic_error(TextOf("StorageOperation<", TypeName<T>(),
                                "[]> results array should only be converted to a single result "
                                "when exactly one storage object is being requested."));
}

}  // namespace detail

/// The one object that an operation was asked for. A failure is reported by the new operation only.
template <class T>
StorageOperation<T> ToSingleResultOperation(const StorageOperation<std::vector<T>>& operation,
                                            const StorageObjectId& id) {
  return detail::OnlyResult(operation.AsTask(), id);
}

}  // namespace quellin::periphery::storage

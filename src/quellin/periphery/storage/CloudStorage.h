#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/CloudFeature.h"
#include "quellin/periphery/storage/StorageOperationQueue.h"

namespace quellin::periphery::storage {

/// Keeps objects of the application in the cloud: `services->Get<CloudStorage>()`. Whatever has a
/// StoredForm can be kept. No call throws; what goes wrong is the error of its operation. Main
/// thread only.
class CloudStorage final : public cloud::CloudFeature,
                           public IStorageOperationBatchProcessor,
                           public std::enable_shared_from_this<CloudStorage> {
 public:
  /// Without a queue each call is a request of its own.
  explicit CloudStorage(std::shared_ptr<cloud::AuthClient> auth, bool hasQueue = true);
  ~CloudStorage() override { Dispose(); }

  bool IsReady() const;
  /// Whether something waits to be sent or answered.
  bool IsBusy() const override;

  /// Does not wait for saves that are under way.
  template <class T>
  StorageOperation<T> LoadObjectAsync(const StorageObjectId& objectId,
                                      engine::CancelToken cancel = {}) {
    return Converted<T>(Load({objectId, StoredType::Of<T>()}, std::move(cancel)));
  }

  /// Saves the object as it is now. For a pointer or an optional that is what it holds.
  template <class T>
  StorageOperation<> SaveObjectAsync(const StorageObjectId& objectId, const T& object,
                                     engine::CancelToken cancel = {}) {
    constexpr auto kFull = StorageObjectMutationType::Full;
    constexpr bool canBeNull = !std::is_array_v<T> && requires {
      object ? &*object : nullptr;
    };
    if constexpr (canBeNull) {
      if (!object) return NullObject();
    }
    if constexpr (std::convertible_to<const T&, std::string_view>) {
      return Save(StorageObject::From(objectId, kFull, std::string(object)), std::move(cancel));
    } else if constexpr (canBeNull) {
      return SaveObjectAsync(objectId, *object, std::move(cancel));
    } else {
      return Save(StorageObject::From(objectId, kFull, object), std::move(cancel));
    }
  }

  StorageOperation<> DeleteObjectAsync(const StorageObjectId& objectId,
                                       engine::CancelToken cancel = {});
  StorageOperation<> DeleteAsync(Deletions deletions, engine::CancelToken cancel = {});

  /// Refuses all calls from now on and cancels what is queued. What has been sent goes on.
  void Dispose();
  /// The same; if wanted only when it is no longer busy, and until then it takes calls.
  engine::Task<> DisposeAsync(bool waitForOngoingOperationsToFinish);

  /// The cloud keeps whole objects only, so partial deletions and mutations are refused.
  StorageOperation<> DeleteBatchAsync(Deletions deletions, engine::CancelToken cancel) override;
  StorageOperation<> SaveBatchAsync(Mutations mutations, engine::CancelToken cancel) override;
  StorageOperation<StorageObjects> LoadBatchAsync(Queries queries,
                                                  engine::CancelToken cancel) override;

 protected:
  void WhenLoggedOut() override;
  void WhenDisposed() override { Dispose(); }

 private:
  template <class T>
  static engine::Task<T> Converted(engine::Task<StorageObject> loading) {
    const auto object = co_await loading;
    co_return object.template To<T>();
  }
  static StorageException NullObject();

  engine::Task<StorageObject> Load(StorageObjectQuery query, engine::CancelToken cancel);
  StorageOperation<> Save(StorageObject object, engine::CancelToken cancel);

  /// The answer's body. Fails with a StorageException that names the call and the objects.
  engine::Task<std::string> Send(cloud::Request request, std::string_view call,
                                 StorageObjectIds ids, engine::CancelToken cancel);

  const std::shared_ptr<cloud::AuthClient> auth_;
  const std::shared_ptr<StorageOperationQueue> operationQueue_;  // may be none
  int requestsInProgress_ = 0;
  bool isDisposed_ = false;
};

}  // namespace quellin::periphery::storage

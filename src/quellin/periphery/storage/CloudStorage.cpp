/*
 * Saves, loads and deletes cloud objects, either through an operation queue or with a request per
 * call. A public call checks its arguments, wraps them in a batch and gives it to the queue, or
 * without one straight to the batch methods. Those build a JSON body and pass it to Send;
 * ReadObjects or IgnoreAnswer then turns the answer into the operation's result. Send counts the
 * requests under way, and IsBusy and DisposeAsync rely on that count.
 */
#include "quellin/periphery/storage/CloudStorage.h"

#include <algorithm>

namespace quellin::periphery::storage {
namespace {

using engine::CancelToken;
using engine::Json;
using engine::Task;

constexpr const char* kBasePath = "/cloudstorage";

StorageException Disposed(std::string_view call) {
  return {StorageErrorType::CloudStorageHasBeenDisposed,
          TextOf(call, " was called after the CloudStorage object has already been disposed.")};
}

/// No request can name keys, so the cloud would delete or replace the whole object.
template <class Batch>
std::optional<StorageException> RefusalOfPartial(const Batch& batch, std::string_view call) {
  const auto partial = std::ranges::find_if(batch, &Batch::value_type::IsPartial);
  if (partial == batch.end()) return {};
  return Key::GetException(TextOf(call, " cannot change single keys of ", partial->objectId,
                                  ": the cloud keeps whole objects only."));
}

std::string BodyNaming(const StorageObjectIds& ids) {
  return engine::WriteJson(Json::Object{{"object_ids", engine::ToJson(ids)}});
}

std::string BodySaving(const Mutations& mutations) {
  Json::List objects;
  for (const auto& mutation : mutations) {
    auto& object = objects.emplace_back(engine::ToJson(mutation.objectId));
    object.Set("data", mutation->Data());
    object.Set("owner_id", nullptr);
    object.Set("version", nullptr);
  }
  return engine::WriteJson(Json::Object{{"objects", std::move(objects)}});
}

// The element names its type and id, and the query with the same id supplies the type that its
// data is read as. An object that was not queried has no such type, so it fails the whole answer.
StorageObject ReadObject(const Json& element, const Queries& queries) {
  const StorageObjectId id(element["type"].Text(), element["id"].Text());
  const auto query = std::ranges::find(queries, id, &StorageObjectQuery::objectId);
  if (query == queries.end()) {
    throw StorageException(
        StorageErrorType::RequestException,
        TextOf("Received unexpected object ", id, " from the server, instead of the ones queried ",
               Ids(queries), "."));
  }
  return StorageObject::FromData(id, element.Find("data"), *query->objectType);
}

Task<StorageObjects> ReadObjects(Task<std::string> request, Queries queries) {
  // Awaited outside the try, so that failures of Send, a cancellation included, pass through as
  // they are. The try is for answers that cannot be read.
  const auto text = co_await request;
  StorageObjects objects;
  try {
    const auto answer = engine::ParseJson(text);
    if (!answer["data"].IsList()) throw std::runtime_error("The answer has no list of objects.");
    for (const auto& item : answer["data"].Items()) objects.push_back(ReadObject(item, queries));
  } catch (const std::exception&) {
    throw StorageException::From(std::current_exception(), Ids(queries));
  }
  // Missing objects are an error only when none came: if the answer holds two of three queried
  // objects, the caller gets a list of two.
  if (objects.empty()) throw StorageException::StorageObjectNotFound(Ids(queries));
  co_return objects;
}

Task<> IgnoreAnswer(Task<std::string> request) {
  co_await request;
}

Task<> Done() {
  co_return;
}

}  // namespace

CloudStorage::CloudStorage(std::shared_ptr<cloud::AuthClient> auth, bool hasQueue)
    : auth_(std::move(auth)),
      operationQueue_(hasQueue ? std::make_shared<StorageOperationQueue>(*this) : nullptr) {}

bool CloudStorage::IsReady() const {
  return auth_->IsReady();
}

bool CloudStorage::IsBusy() const {
  return requestsInProgress_ > 0 || (operationQueue_ && !operationQueue_->IsEmpty());
}

Task<StorageObject> CloudStorage::Load(StorageObjectQuery query, CancelToken cancel) {
  if (isDisposed_) throw Disposed(kLoadCall);
  const Queries queries(1, query);
  const auto loading = operationQueue_ ? operationQueue_->EnqueueLoadOperation(queries, cancel)
                                       : LoadBatchAsync(queries, cancel).AsTask();
  const auto objects = co_await loading;
  if (objects.empty()) throw StorageException::StorageObjectNotFound(Ids(queries));
  co_return objects.front();
}

StorageException CloudStorage::NullObject() {
  return {StorageErrorType::NullArgument, TextOf(kSaveCall, " was called with a null object.")};
}

StorageOperation<> CloudStorage::Save(StorageObject object, CancelToken cancel) {
  if (isDisposed_) return Disposed(kSaveCall);
  try {
    object.Data();  // here already, or it would spoil a batch for others
  } catch (const StorageException& failure) {
    return failure;
  }
  const Mutations mutations{
      {std::make_shared<StorageObject>(std::move(object)), StorageObjectMutationType::Full}};
  if (!operationQueue_) return SaveBatchAsync(mutations, std::move(cancel));
  return operationQueue_->EnqueueSaveOperation(mutations, std::move(cancel));
}

StorageOperation<> CloudStorage::DeleteObjectAsync(const StorageObjectId& objectId,
                                                   CancelToken cancel) {
  return DeleteAsync(Deletions(1, objectId), std::move(cancel));
}

StorageOperation<> CloudStorage::DeleteAsync(Deletions deletions, CancelToken cancel) {
  if (deletions.empty()) {
    return StorageException(
        StorageErrorType::EmptyArgument,
        TextOf(kDeleteCall,
               " was called with an empty deletions argument. Please make sure to provide one or "
               "more queries when calling this method."));
  }
  if (isDisposed_) return Disposed(kDeleteCall);
  // An empty filter asks for nothing, but IsPartial counts it as partial, so it has to go before
  // the refusal below. Of three deletions, one without a filter, one with an empty filter and one
  // for the key "score", the second is dropped and the third gets the whole call refused, the
  // first included.
  std::erase_if(deletions, [](const auto& one) { return one.filter && one.filter->empty(); });
  if (deletions.empty()) return Done();
  // Here already, or it would spoil a batch for others.
  if (const auto refusal = RefusalOfPartial(deletions, kDeleteCall)) return *refusal;
  if (!operationQueue_) return DeleteBatchAsync(std::move(deletions), std::move(cancel));
  return operationQueue_->EnqueueDeleteOperation(deletions, std::move(cancel));
}

void CloudStorage::Dispose() {
  // The body runs once, though the destructor, WhenDisposed and DisposeAsync may each come here.
  // The flag is set before the queue cancels, so a call made in response to a cancellation is
  // refused already.
  if (std::exchange(isDisposed_, true)) return;
  if (operationQueue_) operationQueue_->CancelAllQueuedOperations();
}

Task<> CloudStorage::DisposeAsync(bool waitForOngoingOperationsToFinish) {
  // Keeps the object alive across the frames waited for, since the loop reads its members after
  // each one; it must therefore be owned by a shared_ptr. The loop also ends when somebody else
  // disposes of the object meanwhile.
  const auto self = shared_from_this();
  while (waitForOngoingOperationsToFinish && !isDisposed_ && IsBusy()) co_await engine::NextFrame();
  Dispose();
}

void CloudStorage::WhenLoggedOut() {
  if (operationQueue_) operationQueue_->RefuseAllQueuedOperations();
}

StorageOperation<> CloudStorage::DeleteBatchAsync(Deletions deletions, CancelToken cancel) {
  // Checked again because this method is public and can be reached without DeleteAsync. An empty
  // filter is refused here too, as nothing has dropped it.
  if (const auto refusal = RefusalOfPartial(deletions, kDeleteCall)) return *refusal;
  const auto ids = Ids(deletions);
  const cloud::Request request{.name = "CloudStorage.DeleteObjectAsync",
                               .method = "POST",
                               .basePath = kBasePath,
                               .pathParams = "/delete",
                               .body = BodyNaming(ids),
                               .canRepeat = true};
  return IgnoreAnswer(Send(request, kDeleteCall, ids, std::move(cancel)));
}

StorageOperation<> CloudStorage::SaveBatchAsync(Mutations mutations, CancelToken cancel) {
  if (const auto refusal = RefusalOfPartial(mutations, kSaveCall)) return *refusal;
  cloud::Request request{
      .name = std::string(kSaveCall), .method = "PUT", .basePath = kBasePath, .canRepeat = true};
  // Data() may throw while the body is written. Caught here, that becomes the operation's error
  // and nothing is sent.
  try {
    request.body = BodySaving(mutations);
  } catch (...) {
    return StorageException::From(std::current_exception(), Ids(mutations));
  }
  return IgnoreAnswer(Send(std::move(request), kSaveCall, Ids(mutations), std::move(cancel)));
}

StorageOperation<StorageObjects> CloudStorage::LoadBatchAsync(Queries queries, CancelToken cancel) {
  const auto ids = Ids(queries);
  const cloud::Request request{.name = std::string(kLoadCall),
                               .method = "POST",
                               .basePath = kBasePath,
                               .body = BodyNaming(ids),
                               .canRepeat = true};
  return ReadObjects(Send(request, kLoadCall, ids, std::move(cancel)), std::move(queries));
}

// The coroutine owns its arguments by value while it is suspended, except for the name of the
// call: that is a view, so its text must outlive the request.
Task<std::string> CloudStorage::Send(cloud::Request request, std::string_view call,
                                     StorageObjectIds ids, CancelToken cancel) {
  if (!auth_->LoggedIn()) throw StorageException::NotLoggedIn(ids, call);
  const auto self = shared_from_this();
  const auto player = auth_->GetPlayerAccountId();
  std::string answer;
  std::exception_ptr failure;
  // From here to the decrement whatever throws has to stay inside the try, or the count never
  // returns to zero and IsBusy stays true for good.
  ++requestsInProgress_;
  try {
    const auto cooldown =
        auth_->GetRequestFactory().WaitForCooldown(request.Path(), request.method, cancel);
    co_await cooldown;
    // The wait can span a logout and another login. Without comparing the account, a request meant
    // for one player would act on the objects of the next.
    if (!auth_->LoggedIn() || auth_->GetPlayerAccountId() != player) {
      throw StorageException::NotLoggedIn(ids, call);
    }
    const auto sending = auth_->SendRequest(std::move(request));
    answer = co_await sending;
  } catch (const engine::Cancelled&) {
    failure = std::current_exception();
  } catch (...) {
    failure = std::make_exception_ptr(StorageException::From(std::current_exception(), ids));
  }
  --requestsInProgress_;
  // Cancellation outranks both the answer and a failure. It is checked after the decrement, as it
  // leaves the coroutine by throwing.
  cancel.ThrowIfCancelled();
  if (failure) std::rethrow_exception(failure);
  co_return answer;
}

}  // namespace quellin::periphery::storage

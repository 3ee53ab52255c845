/*
 * Converts caught failures into StorageException and StorageError, each with a type and a text.
 * Extract looks for a wanted kind of exception through nested StorageExceptions, and From,
 * MessageOf and the StorageError constructor build on it to classify the failure, word it and keep
 * the request's own exception. ToException goes the other way and makes an exception of an error,
 * with the request's exception inside again.
 */
#include "quellin/periphery/storage/StorageError.h"

#include "quellin/foundation/RuntimeSettings.h"

namespace quellin::periphery::storage {
namespace {

using cloud::RequestException;

/// The failure, or the one behind it, if it is of this kind.
template <class Wanted>
std::optional<Wanted> Extract(const std::exception_ptr& failure) {
  if (!failure) return {};
  try {
    std::rethrow_exception(failure);
  } catch (const std::exception& error) {
    if (const auto* wanted = dynamic_cast<const Wanted*>(&error)) return *wanted;
    const auto* wrapper = dynamic_cast<const StorageException*>(&error);
    // Follows inner exceptions through StorageException alone. In a StorageException around a
    // RequestException, a search for the latter finds the inner one; a null inner exception ends
    // the recursion with nothing.
    return wrapper ? Extract<Wanted>(wrapper->innerException) : std::nullopt;
  } catch (...) {
    return {};
  }
}

std::string NotFoundMessage(const StorageObjectIds& ids) {
  if (ids.empty()) return "No object with the provided ID was found.";
  if (ids.size() == 1) return TextOf("No object with the provided ID was found: ", ids[0], ".");
  return TextOf("No objects with the provided IDs were found:\n", JoinText(ids, "\n"), ".");
}

std::string DashboardAddress() {
  const auto* settings = RuntimeSettings::TryGet();
  // Without settings a default-constructed one supplies the address.
  return settings ? settings->onlineDashboard : RuntimeSettings().onlineDashboard;
}

std::string Advice(const RequestException& request) {
  switch (request.httpStatusCode) {
    case 401:
      return "You are unauthorized to perform this operation. Please make sure you have logged in "
             "to quellin Cloud in quellin Hub and have a project selected.\n" +
             request.ToString();
    case 403:
      return "You do not have permission to perform this operation. Please check that you have "
             "enabled the 'Persisted Player Accounts' service in the Project Setting section of "
             "the Online Dashboard at " +
             DashboardAddress() + ".\n" + request.ToString();
    case 404:
      return NotFoundMessage({});
    case 500:
      return "Internal Server Error. Please try again later.\n" + request.ToString();
    default:
      return request.ToString();
  }
}

std::string MessageOf(const std::exception_ptr& failure, StorageError::Wording wording) {
  const auto request = Extract<RequestException>(failure);
  const bool isAdvice = wording == StorageError::Wording::Advice;
  // Advice is given for a failed request whenever that wording is wanted, and for a bare
  // RequestException in the other wording too. One wrapped in a StorageException then gets that
  // exception's full text instead, to which ToString adds the request's.
  if (request && (isAdvice || !Extract<StorageException>(failure))) return Advice(*request);
  const auto exception = StorageException::From(failure);
  return isAdvice ? exception.what() : exception.ToString();
}

}  // namespace

StorageException StorageException::From(const std::exception_ptr& failure,
                                        const StorageObjectIds& ids) {
  // Returned unchanged and without regard to the ids, so converting twice neither nests exceptions
  // nor loses the first type.
  if (const auto own = Extract<StorageException>(failure)) return *own;
  const auto request = Extract<RequestException>(failure);
  // Neither a storage nor a request failure: it gets the type None, with the original kept inside.
  if (!request) return {StorageErrorType::None, FailureText(failure), failure};
  if (request->httpStatusCode == 404) {
    return {StorageErrorType::ObjectNotFound, NotFoundMessage(ids), failure};
  }
  return {StorageErrorType::RequestException, request->what(), failure};
}

// Goes through a 404 made here, so that an object missing from an answer ends up with the same
// type and kind of inner exception as a 404 from the server.
StorageException StorageException::StorageObjectNotFound(const StorageObjectIds& ids) {
  return From(std::make_exception_ptr(RequestException(404, NotFoundMessage(ids))), ids);
}

StorageException StorageException::NotLoggedIn(const StorageObjectIds& ids,
                                               std::string_view methodName) {
  return {StorageErrorType::NotLoggedIn,
          TextOf("The user must be logged in to quellin Cloud before ", methodName,
                 " can be used.\nStorage Object IDs: '", ids, "'")};
}

std::string StorageException::ToString() const {
  const auto text = TextOf("StorageException: ", what());
  if (!innerException) return text;
  const auto request = Extract<RequestException>(innerException);
  return TextOf(text, " ---> ", request ? request->ToString() : FailureText(innerException));
}

StorageError::StorageError(const std::exception_ptr& failure, Wording wording)
    : QuellinErrorOf(StorageException::From(failure).errorType, MessageOf(failure, wording),
                     log::Error::StorageOperationError),
      requestException(Extract<RequestException>(failure)) {}

StorageException StorageError::ToException() const {
  // With the request's exception inside, Extract can still find its status code in the result.
  return {Type(), ToString(),
          requestException ? std::make_exception_ptr(*requestException) : nullptr};
}

}  // namespace quellin::periphery::storage

#pragma once
#include <exception>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "quellin/cloud/RequestException.h"
#include "quellin/foundation/QuellinError.h"
#include "quellin/periphery/storage/StorageObjectId.h"

namespace quellin::periphery::storage {

enum class StorageErrorType {
  None,  // neither the storage nor a request is to blame
  NotLoggedIn,
  RequestException,
  InvalidObjectId,
  InvalidKey,
  InvalidValue,
  KeyNotFound,
  ObjectNotFound,
  NullArgument,
  EmptyArgument,
  CloudStorageHasBeenDisposed,
  SerializationFailed,
  DeserializationFailed,
};
BOOST_DESCRIBE_ENUM(StorageErrorType, None, NotLoggedIn, RequestException, InvalidObjectId,
                    InvalidKey, InvalidValue, KeyNotFound, ObjectNotFound, NullArgument,
                    EmptyArgument, CloudStorageHasBeenDisposed, SerializationFailed,
                    DeserializationFailed)

/// What messages call the three things that can be done with the storage.
inline constexpr std::string_view kLoadCall = "CloudStorage.LoadObjectAsync";
inline constexpr std::string_view kSaveCall = "CloudStorage.SaveObjectAsync";
inline constexpr std::string_view kDeleteCall = "CloudStorage.DeleteAsync";

/// A failure of the storage, as it travels in tasks.
struct StorageException : std::runtime_error {
  StorageException(StorageErrorType errorType, const std::string& message,
                   std::exception_ptr innerException = {})
      : runtime_error(message), errorType(errorType), innerException(std::move(innerException)) {}

  /// What any failure means for a call about these objects.
  static StorageException From(const std::exception_ptr& failure, const StorageObjectIds& ids = {});
  static StorageException StorageObjectNotFound(const StorageObjectIds& ids);
  static StorageException NotLoggedIn(const StorageObjectIds& ids, std::string_view methodName);

  std::string ToString() const;  // with what lies behind it

  StorageErrorType errorType;
  std::exception_ptr innerException;
};

/// Why a storage operation failed.
class StorageError : public QuellinErrorOf<StorageErrorType> {
 public:
  enum class Wording {
    Advice,     // what people can do about a refused request
    FullStory,  // the failure with all that lies behind it
  };
  StorageError(const std::exception_ptr& failure, Wording wording);

  StorageException ToException() const;

  /// The request that failed, if it was one.
  const std::optional<cloud::RequestException> requestException;
};

}  // namespace quellin::periphery::storage

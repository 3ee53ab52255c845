#pragma once
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "quellin/cloud/ErrorCode.h"

namespace quellin::cloud {

/// A request to the cloud, or to a local server, that failed. what() tells people why.
class RequestException : public std::runtime_error {
 public:
  /// One that the cloud gave no reason for.
  RequestException(int httpStatusCode, std::string userMessage);
  RequestException(ErrorCode errorCode, int httpStatusCode, std::string userMessage);

  /// Reads the body of a failed answer. None when it gives no reason; an unreadable one is logged.
  static std::optional<RequestException> TryParse(std::string_view body, int httpStatusCode);

  /// With the status and the hint.
  std::string ToString() const;

  int httpStatusCode;  // 0 when there was no answer
  ErrorCode errorCode = ErrorCode::Unknown;
  std::string userMessage;  // what the cloud hints at, or the transport's words
};

}  // namespace quellin::cloud

#pragma once
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "quellin/foundation/QuellinJson.h"

namespace quellin::cloud {

/// The cloud answered something that cannot be understood.
struct ResponseDeserializationException : std::runtime_error {
  using runtime_error::runtime_error;
};

/// Throws a ResponseDeserializationException and logs it. Answers can hold secrets, so no log line
/// shows them.
[[noreturn]] void RefuseAnswer(std::string_view request, const std::exception& problem);

/// Whether an answer is empty or null, as it may be where the cloud has found nothing.
bool IsNothing(std::string_view answer);

/// Reads what the cloud answered to some request.
template <class T>
T ReadAnswer(std::string_view request, std::string_view answer) {
  try {
    return QuellinJson::DeserializeObject<T>(answer);
  } catch (const std::exception& problem) {
    RefuseAnswer(request, problem);
  }
}

/// Reads what the cloud said unasked. None when it cannot be understood, which is logged.
template <class T>
std::optional<T> ReadPush(std::string_view name, std::string_view body) {
  try {
    return ReadAnswer<T>(name, body);
  } catch (const ResponseDeserializationException&) {
    return std::nullopt;
  }
}

}  // namespace quellin::cloud

#include "quellin/cloud/RequestException.h"

#include "engine/web/Http.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin::cloud {
namespace {

struct ErrorResponse {
  engine::Json errorCode;  // whatever stands there must not spoil the hint
  std::string hint;
  static constexpr engine::JsonName jsonNames[] = {{"errorCode", "error_code"}};
};
BOOST_DESCRIBE_STRUCT(ErrorResponse, (), (errorCode, hint))

std::string GenericMessage(int status, std::string_view userMessage) {
  const auto name = engine::StatusName(status);
  const auto number = std::to_string(status);
  return TextOf(userMessage, ", StatusCode: ", name, name == number ? "" : " (" + number + ")");
}

std::string Message(ErrorCode code, const std::string& userMessage) {
  const auto message = MessageOf(code);
  if (!message.empty()) return message;
  return userMessage.empty() ? "Unknown error" : userMessage;
}

std::string OrSomeText(std::string userMessage) {
  return userMessage.empty() ? "Web request failed." : userMessage;
}

}  // namespace

RequestException::RequestException(int httpStatusCode, std::string userMessage)
    : runtime_error(GenericMessage(httpStatusCode, OrSomeText(userMessage))),
      httpStatusCode(httpStatusCode),
      userMessage(OrSomeText(userMessage)) {}

RequestException::RequestException(ErrorCode errorCode, int httpStatusCode, std::string userMessage)
    : runtime_error(Message(errorCode, userMessage)),
      httpStatusCode(httpStatusCode),
      errorCode(errorCode),
      userMessage(std::move(userMessage)) {}

std::string RequestException::ToString() const {
  return TextOf("RequestException (", engine::StatusName(httpStatusCode), "): ", what(),
                userMessage.empty() ? "" : "\n", userMessage);
}

std::optional<RequestException> RequestException::TryParse(std::string_view body,
                                                           int httpStatusCode) {
  if (body.empty()) return std::nullopt;
  try {
    const auto response = QuellinJson::DeserializeObject<ErrorResponse>(body);
    const auto code = ParseErrorCode(response.errorCode.Text());
    if (code == ErrorCode::Unknown && response.hint.empty()) return std::nullopt;
    return RequestException(code, httpStatusCode, response.hint);
  } catch (const std::exception& error) {
    Log::GetLogger<RequestException>().Error(
        log::Error::RuntimeRequestResponse,
        {{"statusCode", httpStatusCode}, {"length", body.size()}, {"exception", error}});
    return std::nullopt;
  }
}

}  // namespace quellin::cloud

#include "quellin/cloud/Request.h"

#include "engine/web/WebRequest.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/foundation/Log.h"

namespace quellin::cloud {
namespace {

constexpr double kTimeout = 15;  // seconds
constexpr double kCustomTimeout = 10;

engine::Task<std::string> AnswerOf(engine::WebRequest request) {
  request.Send();
  co_await request.Completion();
  if (request.Result() == engine::WebResult::Success) co_return request.Body();
  if (auto reason = RequestException::TryParse(request.Body(), request.Status())) throw *reason;
  throw RequestException(request.Status(), request.Error());
}

engine::Task<std::string> LogFailure(engine::Task<std::string> answer, std::string requestId,
                                     std::string path, std::string method, std::string endpoint) {
  try {
    co_return co_await answer;
  } catch (const RequestException& error) {
    Log::GetLogger<Request>().Warning(log::Warning::RuntimeRequestFailed,
                                      {{"requestID", requestId},
                                       {"path", path},
                                       {"method", method},
                                       {"statusCode", error.httpStatusCode},
                                       {"endpoint", endpoint},
                                       {"errorCode", error.errorCode},
                                       {"message", error.what()},
                                       {"userMessage", error.userMessage}});
    throw;
  }
}

engine::Task<std::string> RefuseWithoutKey() {
  Log::GetLogger<Request>().Warning(log::Warning::RuntimeRequestNoKey);
  throw RequestException(503, "No runtime key is set.");
  co_return {};
}

}  // namespace

engine::Task<std::string> Request::Execute(const RuntimeSettings& settings, std::string requestId,
                                           bool silenceWarning) const {
  if (settings.runtimeKey.empty()) return RefuseWithoutKey();

  engine::WebRequest request(method, settings.ApiEndpoint() + Path());
  request.SetTimeout(kTimeout);
  request.SetHeader("Content-Type", "application/json");
  request.SetHeader("X-Quellin-Runtime-Key", settings.runtimeKey);
  request.SetHeader("X-Quellin-Schema-ID", settings.schemaID);
  request.SetHeader("X-Quellin-Client", ClientVersion(settings));
  request.SetHeader("X-Quellin-Engine", settings.RsVersion());
  request.SetHeader(RequestIDHeader, requestId);
  for (const auto& [header, value] : headers) request.SetHeader(header, value);
  if (!sessionToken.empty()) request.SetHeader(SessionTokenHeader, sessionToken);
  request.SetBody(body.value_or(""));

  auto answer = AnswerOf(std::move(request));
  if (silenceWarning) return answer;
  return LogFailure(std::move(answer), std::move(requestId), basePath, method,
                    settings.ApiEndpoint());
}

engine::Task<std::string> Request::ExecuteCustom(const RuntimeSettings& settings,
                                                 std::string_view endpoint, std::string_view path,
                                                 std::string method, std::string body) {
  engine::WebRequest request(std::move(method), TextOf(endpoint, path));
  request.SetTimeout(kCustomTimeout);
  request.SetHeader("Content-Type", "application/json");
  request.SetHeader("Authorization", "Bearer " + settings.localApiToken);
  request.SetBody(std::move(body));
  return AnswerOf(std::move(request));
}

std::string ClientVersion(const RuntimeSettings& settings) {
  return "zevrin-sdk-v" + settings.SdkVersion();
}

}  // namespace quellin::cloud

#pragma once
#include <functional>

#include "engine/json/JsonForm.h"
#include "engine/scene/Types.h"
#include "engine/web/WebRequest.h"

namespace zevrin::session {

/// Sends requests whose answers are texts, as many at a time as one likes. Routines that put a
/// request together by hand let WebRequest_StandardRoutine() carry it out:
///
///   engine::WebRequest request("GET", ApiUrl("/api/v1/quiz"));
///   AddBearer(request);
///   co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
///   if (request.Result() == engine::WebResult::Success) ...
class AbstractZevAPIRequest : public engine::Component {
 public:
  /// Ends with the request. A failure has then been logged, and the host page been told.
  static engine::Routine WebRequest_StandardRoutine(engine::WebRequest request);

  engine::Event<std::string> onConnectionError;
  engine::Event<std::string> onDataProcessingError;
  engine::Event<std::string> onProtocolError;
  engine::Event<std::string> onSuccess;

  /// Where the paths below begin. The backend, unless it is set.
  void SetBaseURL(const std::string& url) { baseUrl_ = url; }
  void SendPostRequest(const std::string& path, const engine::WebForm& form);
  void SendGetRequest(const std::string& path);  // as the person who is signed in

 private:
  std::string UrlOf(const std::string& path) const;
  engine::Routine RequestRoutine(engine::WebRequest request);

  std::string baseUrl_;
};
BOOST_DESCRIBE_STRUCT(AbstractZevAPIRequest, (),
                      (onConnectionError, onDataProcessingError, onProtocolError, onSuccess,
                       SetBaseURL, SendGetRequest))

/// The same for an answer that is a record.
template <class Response>
class ZevApiRequest {
 public:
  static engine::Routine WebRequest_StandardRoutine(
      engine::WebRequest request, std::function<void(const Response&)> callback = {}) {
    co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
    if (callback && request.Result() == engine::WebResult::Success) {
      callback(engine::FromJson<Response>(engine::ParseJson(request.Body())));
    }
  }
};

}  // namespace zevrin::session

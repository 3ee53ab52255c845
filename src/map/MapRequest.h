#pragma once
#include <optional>
#include <string>

#include "engine/json/JsonForm.h"
#include "engine/web/WebRequest.h"

namespace zevrin::map {

/// A list that is asked of the map's services, which tell everybody:
///
///   MapRequest request(ZevMapManager::MapUrl("tags"));
///   co_await request.Completion();
///   const auto answer = request.Answer<ListTagsID>();
class MapRequest {
 public:
  /// Sends it.
  explicit MapRequest(std::string address);
  engine::Task<> Completion() const { return request_.Completion(); }

  /// None when the request failed or brought something else.
  template <class Response>
  std::optional<Response> Answer() {
    const auto json = ReadBody();
    return json ? std::optional(engine::FromJson<Response>(*json)) : std::nullopt;
  }

  // What went wrong, when there was no answer.
  engine::WebResult Result() const { return result_; }
  const std::string& Body() const { return request_.Body(); }
  /// "ProtocolError: [404] HTTP/1.1 404 Not Found http://..."
  std::string Problem() const;
  void TellHost() const;
  /// Whether asking again may help: the network or the service was at fault, not the question.
  bool MayWorkLater() const { return MayWorkLater(request_); }
  static bool MayWorkLater(const engine::WebRequest& failed);

  static constexpr double kPauseAfterFailure = 5;  // seconds

 private:
  std::optional<engine::Json> ReadBody();

  engine::WebRequest request_;
  engine::WebResult result_ = engine::WebResult::InProgress;
  std::string error_;
};

}  // namespace zevrin::map

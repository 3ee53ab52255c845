#include "avatar/AvatarStateRequests.h"

#include "engine/text/Encoding.h"
#include "session/Outcome.h"
#include "session/PlainRequests.h"

namespace zevrin::avatar {

using engine::WebRequest, engine::WebResult;
using session::HasSucceeded, session::Outcome;

AvatarValues AvatarValues::Of(const AvatarCustomizationAPI& avatar) {
  return {avatar.BodyVariant.Get(),
          avatar.BodySubtypeVariant.Get(),
          avatar.ReadyPlayerMeLink.Get(),
          avatar.RPM1.Get(),
          avatar.RPM2.Get(),
          avatar.RPM3.Get(),
          avatar.RPM4.Get(),
          avatar.RPM5.Get()};
}

void GetAvatarApiRequest::Finish(const WebRequest& request) {
  auto outcome = Outcome::Of(request);
  if (outcome.IsDone() && !session::ObjectIn(request)["data"].IsObject()) {
    outcome.Overrule(Outcome::Unknown, "The answer has no data");
  }
  if (outcome.IsDone() || !HasSucceeded(request)) return RequestSender::Finish(request);
  Fail(WebResult::DataProcessingError, outcome.error);
}

void PostAvatarApiRequest::Finish(const WebRequest& request) {
  const auto outcome = Outcome::Of(request);
  if (outcome.IsDone() || !HasSucceeded(request)) return RequestSender::Finish(request);
  Fail(WebResult::DataProcessingError, outcome.error);
}

std::string PostAvatarApiRequest::CreateUrl() {
  AvatarSettings = engine::WriteJson(engine::ToJson(AvatarValues::Of(*avatarCustomizationAPI)));
  engine::LogInfo("PostAvatarApiRequest " + AvatarSettings, this);
  return session::ApiUrl("/api/v1/avatar/state/set?data_state=") +
         engine::PercentEncode(AvatarSettings);
}

engine::WebForm PostAvatarApiRequest::CreateForm() {
  engine::LogInfo("Post Avatar Api Request", this);
  return {};
}

}  // namespace zevrin::avatar

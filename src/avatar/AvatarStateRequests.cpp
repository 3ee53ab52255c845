/*
 * Turns the avatar's present look into the values that the backend keeps, sends them as JSON
 * within the URL, and refuses an answer that holds no data.
 */
#include "avatar/AvatarStateRequests.h"

#include "engine/text/Encoding.h"

namespace zevrin::avatar {

using session::Outcome;

AvatarValues AvatarValues::Of(const AvatarCustomizationAPI& avatar) {
  // These go by position: six texts follow each other, so a swapped pair would compile.
  return {avatar.BodyVariant.Lasting(),
          avatar.BodySubtypeVariant.Lasting(),
          avatar.ReadyPlayerMeLink.Get(),
          avatar.RPM1.Get(),
          avatar.RPM2.Get(),
          avatar.RPM3.Get(),
          avatar.RPM4.Get(),
          avatar.RPM5.Get()};
}

Outcome GetAvatarApiRequest::Judge(const engine::WebRequest& request) const {
  auto judged = session::BaseZevApiBearerGetRequest<AvatarResponse>::Judge(request);
  // Otherwise such an answer could pass for one that says nothing was saved yet.
  if (judged.IsDone() && !session::ObjectIn(request)["data"].IsObject()) {
    judged.Overrule(Outcome::Unknown, "The answer has no data");
  }
  return judged;
}

std::string PostAvatarApiRequest::CreateUrl() {
  AvatarSettings = engine::WriteJson(engine::ToJson(AvatarValues::Of(*avatarCustomizationAPI)));
  engine::LogInfo("PostAvatarApiRequest " + AvatarSettings, this);
  return session::ApiUrl("/api/v1/avatar/state/set?data_state=") +
         engine::PercentEncode(AvatarSettings);
}

// The form stays empty because CreateUrl() has put the whole state into the address.
engine::WebForm PostAvatarApiRequest::CreateForm() {
  engine::LogInfo("Post Avatar Api Request", this);
  return {};
}

}  // namespace zevrin::avatar

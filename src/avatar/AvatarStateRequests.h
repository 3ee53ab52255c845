#pragma once
#include <optional>

#include "avatar/AvatarCustomizationAPI.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::avatar {

/// A person's avatar as the backend keeps it.
struct AvatarValues {
  int Body = 0;     // as BodyVariant
  int BodS = 0;     // as BodySubtypeVariant
  std::string RPM;  // link of the avatar service's model in use; empty: a built-in body
  std::string RPM1, RPM2, RPM3, RPM4, RPM5;

  static AvatarValues Of(const AvatarCustomizationAPI& avatar);
  bool operator==(const AvatarValues&) const = default;
};
BOOST_DESCRIBE_STRUCT(AvatarValues, (), (Body, BodS, RPM, RPM1, RPM2, RPM3, RPM4, RPM5))

struct AvatarState {
  std::optional<AvatarValues> data_state;  // none: nothing was saved yet
};
BOOST_DESCRIBE_STRUCT(AvatarState, (), (data_state))

using AvatarResponse = session::ZevResponse<AvatarState>;

/// Asks for the avatar of who is signed in. An answer without data is a failure.
class GetAvatarApiRequest : public session::BaseZevApiBearerGetRequest<AvatarResponse> {
 protected:
  session::Outcome Judge(const engine::WebRequest& request) const override;
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/avatar/state/get"); }
  bool IsAwaited() const override { return isAwaited; }  // whoever sends it asks again
};
BOOST_DESCRIBE_STRUCT(GetAvatarApiRequest, (session::BaseZevApiBearerGetRequest<AvatarResponse>),
                      ())

/// Saves his avatar as it is when this is sent.
class PostAvatarApiRequest : public session::BaseZevApiBearerPostRequest<AvatarResponse> {
 public:
  engine::Ref<AvatarCustomizationAPI> avatarCustomizationAPI;
  std::string AvatarSettings;  // what was sent last, as JSON

 protected:
  bool TellsFailure() const override { return false; }
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override;
};
BOOST_DESCRIBE_STRUCT(PostAvatarApiRequest, (session::BaseZevApiBearerPostRequest<AvatarResponse>),
                      (avatarCustomizationAPI, AvatarSettings))

}  // namespace zevrin::avatar

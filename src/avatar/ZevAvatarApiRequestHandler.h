#pragma once
#include "avatar/AvatarStateRequests.h"
#include "session/UserProfile.h"
#include "ui/PlayerPrefsStringSaver.h"

namespace zevrin::avatar {

/// Puts the avatar on that somebody saved, when he signs in.
class ZevAvatarApiRequestHandler : public engine::Component {
 public:
  engine::Ref<GetAvatarApiRequest> getAvatarApiRequest;
  engine::Ref<AvatarCustomizationAPI> avatarCustomizationAPI;
  engine::Ref<ui::PlayerPrefsStringSaver> playerPrefsStringSaver;  // keeps the model in use
  /// The model in use is saved nowhere yet, and this is the first free place for it.
  engine::Event<std::string> OnNullRPM1, OnNullRPM2, OnNullRPM3, OnNullRPM4, OnNullRPM5;
  engine::Event<> OnEverythingFilled;  // the choice of a model of the avatar service is complete

  void SetReadyPlayerMeURLPrefsToNull();

 protected:
  void WhenEnabled() override;
  void WhenStarted() override;
  void WhenDisabled() override;
  void WhenDestroyed() override;

 private:
  void WhenProfileSet(const session::UserProfile& profile);
  void OnAvatarSuccess(const AvatarResponse& response);
  void OnAvatarError(engine::WebResult result, const std::string& error);
  void TakeLinks(const AvatarValues& state);
  void TakeBuiltInBody(const AvatarValues& state);
  void TakeModel(const AvatarValues& state);
  void OfferFreePlace(const std::string& link);

  int wearer_ = 0;  // whose state it has put on
};
BOOST_DESCRIBE_STRUCT(ZevAvatarApiRequestHandler, (),
                      (getAvatarApiRequest, avatarCustomizationAPI, playerPrefsStringSaver,
                       OnNullRPM1, OnNullRPM2, OnNullRPM3, OnNullRPM4, OnNullRPM5,
                       OnEverythingFilled, SetReadyPlayerMeURLPrefsToNull))

}  // namespace zevrin::avatar

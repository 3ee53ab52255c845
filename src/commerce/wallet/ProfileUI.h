#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"
#include "session/BaseZevApiRequest.h"
#include "session/UserProfile.h"

namespace zevrin::commerce::wallet {

/// Gives the profile a picture from a file. Sending throws when the person has not chosen that in
/// the picker, or when it can't be read.
class AvatarPostApiRequest : public session::BaseZevApiBearerPostRequest<session::ProfileResponse> {
 public:
  std::string Avatar;  // the path; "" takes the picture away

  void SetAvatar(const std::string& path) { Avatar = path; }

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/profile/avatar"); }
  engine::WebForm CreateForm() override;
  bool IsQueued() const override { return true; }  // the last choice counts
  const char* RefusalKey() const override;
};
BOOST_DESCRIBE_STRUCT(AvatarPostApiRequest,
                      (session::BaseZevApiBearerPostRequest<session::ProfileResponse>),
                      (Avatar, SetAvatar))

/// Shows who is signed in, whenever it is enabled.
class ProfileUI : public engine::Component {
 public:
  engine::Ref<engine::Label> nameText, emailText, authMethodText;
  engine::Ref<engine::SceneObject> profilePanel;
  engine::Event<std::string> OnAvatarSet;  // its address, if he has one
  /// He has no name, and gets this one from his e-mail address. Showing it is up to the scene.
  engine::Event<std::string> OnNullName;

  void SetProfile(bool isActive);
  void SetProfileWithoutSettingActive();
  void UpdateProfile(const session::ProfileResponse& response);
  void LogOut();
  void NotifyError();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override { SetProfileWithoutSettingActive(); }

 private:
  void ShowName(session::UserProfile profile);
};
BOOST_DESCRIBE_STRUCT(ProfileUI, (),
                      (nameText, emailText, authMethodText, profilePanel, OnAvatarSet, OnNullName,
                       SetProfile, SetProfileWithoutSettingActive, UpdateProfile, LogOut,
                       NotifyError))

}  // namespace zevrin::commerce::wallet

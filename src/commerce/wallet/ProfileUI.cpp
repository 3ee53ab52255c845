/*
 * Fills the profile labels from the user profile in ZevConfig, and builds the form that sends or
 * removes an avatar. An answer of the server goes into ZevConfig first and from there to the
 * labels. The avatar's address and a name made from the e-mail address leave as events instead of
 * being drawn here.
 */
#include "commerce/wallet/ProfileUI.h"

#include "engine/platform/Files.h"
#include "engine/platform/PicturePicker.h"
#include "engine/text/Format.h"
#include "session/ZevConfig.h"
#include "session/ZevLoginNotify.h"

namespace zevrin::commerce::wallet {

using engine::LogInfo;
using session::ZevConfig;

engine::WebForm AvatarPostApiRequest::CreateForm() {
  LogInfo("Patch Profile Api Request", this);
  // The field is sent even when it is empty, as that is what takes the picture away; there is then
  // no path to check or read.
  if (Avatar.empty()) return {{"avatar", ""}};
  if (!engine::WasPicked(Avatar)) throw std::runtime_error("The person has not chosen " + Avatar);
  engine::WebForm form;
  // Only the extension of the chosen file goes into the form: "/pics/me.png" is sent as
  // "avatar.png".
  form.AddFile("avatar", engine::ReadFile(Avatar),
               "avatar" + std::filesystem::path(Avatar).extension().string(),
               "application/octet-stream");
  return form;
}

/// A backend that keeps no pictures may not know what he asks it for.
const char* AvatarPostApiRequest::RefusalKey() const {
  constexpr int kNotFound = 404, kNotAllowed = 405;
  const int status = outcome().status;
  const bool isUnknown = status == kNotFound || status == kNotAllowed;
  return isUnknown ? "nopictures" : Errand::RefusalKey();
}

void ProfileUI::WhenCreated() {
  for (const auto& label : {nameText, emailText, authMethodText}) label->text.clear();
}

void ProfileUI::SetProfile(bool isActive) {
  SetProfileWithoutSettingActive();
  profilePanel->SetActive(isActive);
}

void ProfileUI::SetProfileWithoutSettingActive() {
  // Without a login the labels keep the text they had, and no event is raised.
  if (!ZevConfig::IsLoggedIn()) {
    const bool isMissing = !ZevConfig::userProfile();
    return engine::LogWarning(
        engine::Format("[ProfileUI] ZevConfig.UserProfile is null: {0}", isMissing), this);
  }
  // A copy, because ShowName may replace the profile in ZevConfig while this one is still being
  // read.
  const session::UserProfile profile = *ZevConfig::userProfile();
  emailText->text = profile.email;
  LogInfo("[ProfileUI] set email from ZevConfig.UserProfile.email:" + profile.email, this);
  authMethodText->text = profile.auth_method;
  LogInfo("[ProfileUI] set auth from ZevConfig.UserProfile.auth_method:" + profile.auth_method,
          this);
  ShowName(profile);
  if (profile.avatar.empty()) return;
  OnAvatarSet.Raise(profile.avatar);
  LogInfo("[ProfileUI] set avatar from ZevConfig.UserProfile.avatar:" + profile.avatar, this);
}

void ProfileUI::ShowName(session::UserProfile profile) {
  if (profile.name.empty()) {
    profile.name = profile.email.substr(0, profile.email.find('@'));
    if (profile.name.empty()) return;
    // Stored before the event, so that a listener can already find the name in ZevConfig.
    ZevConfig::SetProfile(profile);
    OnNullName.Raise(profile.name);
  } else {
    nameText->text = profile.name;
  }
  LogInfo("[ProfileUI] set name from ZevConfig.UserProfile.name:" + profile.name, this);
}

void ProfileUI::UpdateProfile(const session::ProfileResponse& response) {
  ZevConfig::SetProfile(response.data);
  SetProfileWithoutSettingActive();
}

void ProfileUI::LogOut() {
  LogInfo("[ProfileUI] LogOut", this);
  ZevConfig::Instance->ResetToken();
}

void ProfileUI::NotifyError() {
  session::ZevLoginNotify::Instance->OnServerErrorListener();
}

}  // namespace zevrin::commerce::wallet

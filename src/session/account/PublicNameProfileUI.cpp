/*
 * Shows the public name and saves an edited one through two requests, one that gets the profile
 * and one that patches it. Listeners are tied to both while the component is enabled. Typing fills
 * in the patch request, saving sends it, and its success sends the get request, whose answer is
 * what gets shown.
 */
#include "session/account/PublicNameProfileUI.h"

#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "session/Toast.h"

namespace zevrin::session::account {

using engine::Format;

void PublicNameProfileUI::WhenEnabled() {
  BaseEditProfileUI::WhenEnabled();
  ChangeListeners([this](auto& event, auto method) { event.Add(this, method); });
}

void PublicNameProfileUI::WhenDisabled() {
  BaseEditProfileUI::WhenDisabled();
  ChangeListeners([this](auto& event, auto method) { event.Remove(this, method); });
}

// Adding and removing go through this one list, so they can't drift apart.
template <class Change>
void PublicNameProfileUI::ChangeListeners(Change change) {
  if (getProfileApiRequest) {
    change(getProfileApiRequest->onError, &PublicNameProfileUI::OnErrorListener);
    change(getProfileApiRequest->onSuccess, &PublicNameProfileUI::OnProfileGetSuccess);
  }
  if (patchProfileApiRequest) {
    change(patchProfileApiRequest->onError, &PublicNameProfileUI::OnErrorListener);
    change(patchProfileApiRequest->onSuccess, &PublicNameProfileUI::OnPatchSuccess);
  }
}

void PublicNameProfileUI::OnInputFieldChanged(const std::string& text) {
  BaseEditProfileUI::OnInputFieldChanged(text);
  // Read from the field rather than from text, so that whatever the base class has just done to
  // the field counts. Blanks inside the name stay; those around it go.
  patchProfileApiRequest->ProfileName = engine::Trim(inputField->Text());
}

void PublicNameProfileUI::OnPatchSuccess(const ProfileResponse& response) {
  // An answer without a name starts no reload.
  if (!response.data.name.empty()) getProfileApiRequest->Send();
}

void PublicNameProfileUI::OnProfileGetSuccess(const ProfileResponse& response) {
  const auto& profile = response.data;
  ShowValue(profile.name);
  engine::LogInfo(Format("On OnProfileGetSuccess user_id:{0}", profile.user_id), this);
  engine::LogInfo("On OnProfileGetSuccess name:" + profile.name, this);
  OnGetProfile.Raise(profile.name);
}

void PublicNameProfileUI::OnErrorListener(engine::WebResult result, const std::string& error) {
  NoteFailure(Outcome::Of(result, error),
              Format("OnErrorListener result:{0} error:{1}", ToText(result), error), this);
  inputField->TypeAgain();
}

}  // namespace zevrin::session::account

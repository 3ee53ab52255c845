/*
 * Raises OnPublicNameSet with the name to show, and makes one up for a user who has none.
 * SetPublicName passes on the name of each profile and, for a user newly found nameless, also asks
 * the backend. OnProfileSuccess then shows the backend's name, or the made-up one, which it also
 * sends back to be saved.
 */
#include "avatar/ZevProfileWardrobeHandler.h"

#include "session/ZevConfig.h"

namespace zevrin::avatar {

using namespace engine;
using session::ZevConfig;

void ZevProfileWardrobeHandler::WhenEnabled() {
  getProfileApiRequest->onError.Add(this, &ZevProfileWardrobeHandler::OnProfileError);
  getProfileApiRequest->onSuccess.Add(this, &ZevProfileWardrobeHandler::OnProfileSuccess);
  ZevConfig::onProfileSet.Add(this, &ZevProfileWardrobeHandler::SetPublicName);
}

void ZevProfileWardrobeHandler::WhenDisabled() {
  // Comes before the check, as this event belongs to ZevConfig and has to be given up even if the
  // request has gone.
  ZevConfig::onProfileSet.Remove(this, &ZevProfileWardrobeHandler::SetPublicName);
  if (!getProfileApiRequest) return;
  getProfileApiRequest->onError.Remove(this, &ZevProfileWardrobeHandler::OnProfileError);
  getProfileApiRequest->onSuccess.Remove(this, &ZevProfileWardrobeHandler::OnProfileSuccess);
}

void ZevProfileWardrobeHandler::SetPublicName(const session::UserProfile& profile) {
  const bool isNameless = profile.user_id != 0 && profile.name.empty();
  // Only the backend knows that he has none. Once, or a name that it doesn't take would go round.
  const bool isNew = isNameless && std::exchange(nameless_, profile.user_id) != profile.user_id;
  // The first nameless profile of user 7 raises the empty name and sends the request. The next one
  // finds 7 in nameless_, raises madeUp_ and sends nothing.
  OnPublicNameSet.Raise(isNameless && !isNew ? madeUp_ : profile.name);
  if (isNew) getProfileApiRequest->Send();
}

void ZevProfileWardrobeHandler::OnProfileSuccess(const session::ProfileResponse& response) {
  const auto& [name, email] = std::tie(response.data.name, response.data.email);
  LogInfo("[ZevProfileWardrobeHandler] On Success profile request " + email, this);
  if (!name.empty()) return OnPublicNameSet.Raise(name);
  // Without an '@' the whole address is taken, since find gives npos. An empty address leaves an
  // empty name, which is shown but not saved.
  madeUp_ = email.substr(0, email.find('@'));
  OnPublicNameSet.Raise(madeUp_);
  if (madeUp_.empty()) return;
  patchProfileApiRequest->SetProfileName(madeUp_);
  patchProfileApiRequest->Send();
}

void ZevProfileWardrobeHandler::OnProfileError(WebResult result, const std::string& error) {
  LogInfo("[ZevProfileWardrobeHandler] On Error profile request with result" + ToText(result) +
              " and error " + error,
          this);
}

}  // namespace zevrin::avatar

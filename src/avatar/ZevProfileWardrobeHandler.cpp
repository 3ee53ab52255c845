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
  ZevConfig::onProfileSet.Remove(this, &ZevProfileWardrobeHandler::SetPublicName);
  if (!getProfileApiRequest) return;
  getProfileApiRequest->onError.Remove(this, &ZevProfileWardrobeHandler::OnProfileError);
  getProfileApiRequest->onSuccess.Remove(this, &ZevProfileWardrobeHandler::OnProfileSuccess);
}

void ZevProfileWardrobeHandler::OnProfileSuccess(const session::ProfileResponse& response) {
  const auto& [name, email] = std::tie(response.data.name, response.data.email);
  LogInfo("[ZevProfileWardrobeHandler] On Success profile request " + email, this);
  if (!name.empty()) return OnPublicNameSet.Raise(name);
  const std::string madeUp = email.substr(0, email.find('@'));
  OnPublicNameSet.Raise(madeUp);
  if (madeUp.empty()) return;
  patchProfileApiRequest->SetProfileName(madeUp);
  patchProfileApiRequest->Send();
}

void ZevProfileWardrobeHandler::OnProfileError(WebResult result, const std::string& error) {
  LogInfo("[ZevProfileWardrobeHandler] On Error profile request with result" + ToText(result) +
              " and error " + error,
          this);
}

}  // namespace zevrin::avatar

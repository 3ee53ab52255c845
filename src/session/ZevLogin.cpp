#include "session/ZevLogin.h"

#include "engine/text/Format.h"
#include "session/ZevConfig.h"

namespace zevrin::session {

void ZevLogin::WhenCreated() {
  if (!instance) instance = this;
}

void ZevLogin::WhenEnabled() {
  if (!getProfileRequest) {
    return engine::LogWarning("[ZevLogin] OnEnable getProfileRequest is null", this);
  }
  getProfileRequest->onError.Add(this, &ZevLogin::OnGetProfileError);
  getProfileRequest->onSuccess.Add(this, &ZevLogin::OnGetProfileSuccess);
}

void ZevLogin::WhenDisabled() {
  if (!getProfileRequest) {
    return engine::LogWarning("[ZevLogin] getProfileRequest is null", this);
  }
  getProfileRequest->onError.Remove(this, &ZevLogin::OnGetProfileError);
  getProfileRequest->onSuccess.Remove(this, &ZevLogin::OnGetProfileSuccess);
}

void ZevLogin::GetProfile() {
  engine::LogInfo("[ZevLogin] GetProfile()", this);
  if (!getProfileRequest) {
    return engine::LogWarning("[ZevLogin] getProfileRequest is null", this);
  }
  getProfileRequest->Send();
  isWaitingForProfile_ = true;
}

void ZevLogin::OnGetProfileSuccess(const ProfileResponse& response) {
  const auto& profile = response.data;
  ZevConfig::SetProfile(profile);
  OnProfileIDReceived.Raise(profile.user_id);
  engine::LogInfo(engine::Format("[ZevLogin] GetProfile Success! ZevConfig.UserProfile user_id: "
                                 "{0}, email: {1}",
                                 profile.user_id, profile.email),
                  this);
  isWaitingForProfile_ = false;
}

}  // namespace zevrin::session

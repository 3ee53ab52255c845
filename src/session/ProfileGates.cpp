#include "session/ProfileGates.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "session/ZevConfig.h"

namespace zevrin::session {

using engine::LogInfo;

bool ZevProfileCheck::HasProfile() {
  return ZevConfig::IsTokenSet() && ZevConfig::IsLoggedIn();
}

void ZevProfileCheck::WhenEnabled() {
  if (!subscribeToZevConfigEvents) return;
  ZevConfig::onProfileSet.Add(this, &ZevProfileCheck::CheckIfProfileReceived);
}

void ZevProfileCheck::WhenDisabled() {
  ZevConfig::onProfileSet.Remove(this, &ZevProfileCheck::CheckIfProfileReceived);
}

void ZevHasProfileBehaviour::WhenEnabled() {
  if (!IsUpdate) return;
  LogInfo("ZevHasProfileBehaviour OnEnable!", this);
  ForceUpdate();
}

bool ZevHasProfileBehaviour::ForceUpdate() {
  if (!ZevConfig::IsLoggedIn()) {
    LogInfo("[ZevHasProfileBehaviour] No Profile!", this);
    onEnableWithoutProfile.Raise();
    return false;
  }
  LogInfo("[ZevHasProfileBehaviour] Profile Found!", this);
  onEnableWithProfile.Raise();
  Owner().SetActive(true);
  return true;
}

void ZevHasProfileBehaviour::ForcedCheck() {
  LogInfo("ZevHasProfileBehaviour ForcedCheck!", this);
  ForceUpdate();
}

void ZevHasProfileBehaviour::SetUpdate(bool update) {
  IsUpdate = update;
  if (update) ForceUpdate();
}

void ZevConfigProfiile::WhenEnabled() {
  ZevConfig::onProfileSet.Add(this, &ZevConfigProfiile::OnProfileSet);
  if (ZevConfig::userProfile()) OnProfileSet();
}

void ZevConfigProfiile::WhenDisabled() {
  ZevConfig::onProfileSet.Remove(this, &ZevConfigProfiile::OnProfileSet);
}

void ZevConfigProfiile::OnProfileSet() {
  const auto profile = *ZevConfig::userProfile();
  OnProfileNameSet.Raise(profile.name);
  OnProfileAvatarSet.Raise(profile.avatar);
  OnProfileEmailSet.Raise(profile.email);
}

}  // namespace zevrin::session

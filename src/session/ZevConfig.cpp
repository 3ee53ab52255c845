/*
 * Keeps the token, the profile and the chosen scenes in state that the whole program shares.
 * SetToken() stores a token and has ZevLogin ask for the profile, SetProfile() keeps a profile and
 * tells the listeners, and ResetToken() empties both. The two setters for scenes share
 * ParseEnterSceneData(), so what it notes about a plot belongs to the name that was set last.
 */
#include "session/ZevConfig.h"

#include "engine/core/Console.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "session/Asker.h"
#include "session/Environment.h"
#include "session/SessionEmail.h"
#include "session/ZevLogin.h"

namespace zevrin::session {

using engine::LogError;
using engine::LogInfo;
using engine::LogWarning;

namespace {

std::optional<UserProfile> currentProfile;

// Stands for a token where the host only wants to show a scene.
constexpr auto kPlaceholderToken = "none";

}  // namespace

void ZevConfig::WhenCreated() {
  if (Instance) {
    LogWarning("[ZevConfig] TODO: Fix singletone on " + Owner().name, this);
  } else {
    Instance = this;
  }
  // Done for a second component as well, so its creation also clears what an earlier name said of
  // a plot.
  UseEnterSceneData = false;
  enterSceneData = {};
  SetNetworkRate(defaultNetworkSendRate);
}

const std::optional<UserProfile>& ZevConfig::userProfile() {
  return currentProfile;
}

void ZevConfig::SetProfile(UserProfile profile) {
  // Stored before the event is raised, so that a listener who reads userProfile() finds the new
  // one.
  currentProfile = profile;
  LogInfo("[ZevConfig] onProfileSet " + profile.name);
  onProfileSet.Raise(std::move(profile));
}

std::string SessionEmail() {
  return currentProfile ? currentProfile->email : "";
}

// While somebody is signed in, a new token goes to ZevLogin, if there is one, and nothing is
// changed here. The placeholder and a repeated token don't count as new: they skip that, but are
// stored, and the profile is asked for again.
void ZevConfig::SetToken(const std::string& token) {
  const bool isNew = token != ZevAuthorizationToken && token != kPlaceholderToken;
  if (isNew && ZevLogin::instance) {
    if (IsLoggedIn()) return ZevLogin::instance->OnRightToken(token);
    ZevLogin::instance->EndEarlierWishes();
  }
  if (isNew && IsTokenSet()) Asker::Leave();  // whose profile hasn't come yet
  if (token.size() <= 4) LogError("[ZevConfig] bad ZevAuthorizationToken", this);
  ZevAuthorizationToken = token;
  LogInfo("[ZevConfig] ZevAuthorizationToken set", this);
  FindZevLoginAndGetProfile();
  OnZevTokenSet.Raise(token);
}

void ZevConfig::FindZevLoginAndGetProfile() {
  LogInfo("[ZevConfig] FindZevLoginAndGetProfile", this);
  ZevLogin* login = ZevLogin::instance.Get();
  if (!login) login = Owner().Get<ZevLogin>();
  if (!login) login = &Owner().Add<ZevLogin>();
  login->GetProfile();
}

void ZevConfig::ResetToken() {
  if (!IsTokenSet()) return;
  LogInfo("[ZevConfig] ResetToken", this);
  // Cleared before SetProfile(), so that its listeners find no token any more. The empty profile
  // has the user_id 0, which IsLoggedIn() takes for nobody.
  ZevAuthorizationToken.clear();
  Asker::Leave();
  SetProfile({});
  engine::Preferences::Delete("ZevAuthorizationToken");
  OnZevTokenReset.Raise();
}

bool ZevConfig::IsEnterZevFarmParcelById() {
  return UseEnterSceneData && enterSceneData.RawSceneString.starts_with(ZevFarmParcelScenePrefix);
}

void ZevConfig::SetSceneName(const std::string& name) {
  defaultSceneName = ParseEnterSceneData(name);
  LogInfo("[ZevConfig] SetSceneName " + defaultSceneName, this);
}

void ZevConfig::LoadDefaultScene() {
  // Holds only while the event is raised, so a listener has to ask IsBeginning() before it
  // returns. A scene that a link has chosen doesn't count as a beginning.
  isBeginning_ = !isDefaultLinked;
  OnSceneLoadRequested.Raise(defaultSceneName);
  isBeginning_ = false;
}

void ZevConfig::SetNextSceneName(const std::string& name) {
  nextSceneName = ParseEnterSceneData(name);
  LogInfo("[ZevConfig] SetNextSceneName " + nextSceneName, this);
}

std::string ZevConfig::ParseEnterSceneData(const std::string& name) {
  enterSceneData = {.RawSceneString = name};
  // "ZevFarmParcel_12" has two parts and gives the scene "ZevFarmParcel" with the ParcelId "12".
  // "ZevFarmParcel_12_3" has three, so it is returned whole and UseEnterSceneData is false.
  const auto parts = engine::Split(name, "_");
  UseEnterSceneData = name.starts_with(ZevFarmParcelScenePrefix) && parts.size() == 2;
  if (UseEnterSceneData) {
    enterSceneData.SceneName = parts[0];
    enterSceneData.ParcelId = parts[1];
  }
  LogInfo("UseEnterSceneData: " + engine::ToText(UseEnterSceneData));
  return UseEnterSceneData ? enterSceneData.SceneName : name;
}

void ZevConfig::SetNetworkRoomName(const std::string& name) {
  networkRoomName = name;
  LogInfo("[ZevConfig] networkRoomName " + name, this);
}

void ZevConfig::SetAppVersion(const std::string& version) {
  additionalVersionString = version;
  LogInfo("[ZevConfig] ZevRoomLauncher.additionalVersionString = " + version, this);
}

void ZevConfig::SetDebugMode(bool debugMode) {
  LogInfo("[ZevConfig] DebugMode " + engine::ToText(debugMode), this);
  engine::Preferences::Set("DebugMode", debugMode ? 1 : 0);
}

void ZevConfig::SetDevConfig() {
  Environment::Instance().SetDevConfig();
}

void ZevConfig::SetProdConfig() {
  Environment::Instance().SetProdConfig();
}

void ZevConfig::SetNetworkRate(int rate) {
  LogWarning("[ZevConfig] SetNetworkRate function disabled. Network rate " + std::to_string(rate),
             this);
}

void ZevConfig::SetMaxPlayers(int) {
  // The number passed in is ignored; the log shows the count that stays in force.
  LogWarning(
      "[ZevConfig] SetMaxPlayers function disabled. MaxPlayers " + std::to_string(maxPlayersCount),
      this);
}

void ZevConfig::LoadVirevaraFull() {
  SetToken(kPlaceholderToken);
  LoadVirevara();
}

void ZevConfig::LoadMultiplayer() {
  SetToken(kPlaceholderToken);
  SetSceneName("Wardrobe");
}

}  // namespace zevrin::session

#include "session/HostActions.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/platform/Application.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneList.h"
#include "session/ZevConfig.h"
#include "session/ZevWebGLBrige.h"
#include "ui/AppConstants.h"

namespace zevrin::session {

using engine::LogInfo;
using engine::LogWarning;

void ZevConfigHelper::RefreshProfile() {
  ZevConfig::Instance->FindZevLoginAndGetProfile();
}

void ZevConfigHelper::LogOut() {
  if (!ZevConfig::Instance) {
    return engine::LogError("[ZevConfigHelper] LogOut() - ZevConfig.Instance is null", this);
  }
  LogInfo("[ZevConfigHelper] LogOut()", this);
  ZevConfig::Instance->ResetToken();
}

void ZevWebGLHelper::HistoryBack() {
  LogInfo("ZevWebGLBrige.HistoryBack", this);
  ZevWebGLBrige::HistoryBack();
}

void ZevWebGLHelper::ExitGameEvent() {
  engine::Application::Quit();
}

void ZevWebGLHelper::ReturnToInitialScene() {
  LogInfo("[ZevWebGLHelper] ReturnToInitialScene: " + ZevConfig::defaultSceneName, this);
  if (ZevConfig::Instance && !ZevConfig::Instance->OnSceneLoadRequested.Wired().empty()) {
    ZevConfig::Instance->LoadDefaultScene();
  } else {
    engine::Application::Quit();
  }
}

void ZevWebGLHelper::ReturnToMap() {
  ZevConfig::Instance->LoadSceneRequest(ui::AppConstants::ZevMapSceneName);
}

void ZevSceneManager::LoadSceneSingleByID(int index) {
  engine::OpenScene("scenes/" + engine::SceneList::NameOf(index));
}

void ZevSceneManager::LoadSceneByName(const std::string& name) {
  engine::OpenScene("scenes/" + name);
  LogInfo("ZevSceneManager: Enter Scene -> " + name, this);
}

void EmailRightsChecker::CheckUsers(const std::string& json) {
  if (json.empty()) return;
  engine::Json answer;
  try {
    answer = engine::ParseJson(json);
  } catch (const engine::JsonError&) {
    // Then there is no list in it either.
  }
  const auto& emails = answer["data"];
  if (!emails.IsList()) {
    return LogWarning("[EmailRightsChecker] Can't parse json: " + json, this);
  }
  if (!ZevConfig::userProfile()) {
    return LogWarning("[EmailRightsChecker] ZevConfig.userProfile is null", this);
  }
  const engine::Json own = ZevConfig::userProfile()->email;
  UserCheck.Raise(std::ranges::find(emails.Items(), own) != emails.Items().end());
}

}  // namespace zevrin::session

#include "world/venues/GetBundle.h"

#include <map>

#include "content/AddressablesConfig.h"
#include "content/PersonsWay.h"
#include "engine/content/Bundle.h"
#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Files.h"
#include "engine/platform/ScenePaths.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Opening.h"
#include "engine/web/WebRequest.h"

namespace zevrin::world::venues {

using namespace engine;

namespace {

/// Also of one that was fetched with the space.
std::filesystem::path PlaceOf(const std::string& path) {
  const auto asset = Assets::FindFile(path, "");
  return asset.empty() ? PathToRead(path) : asset;
}

// An empty one, with an error line, where the file can't be read.
Bundle OpenFile(const std::string& path) {
  Bundle bundle;
  Guarded("The bundle " + path, nullptr, [&] { bundle = Bundle::Open(ReadFile(PlaceOf(path))); });
  return bundle;
}

}  // namespace

void GetBundle::WhenStarted() {
  for (const auto& path : loadPaths) OpenFile(path).LoadAllAssets();
  const auto scenes = OpenFile(loadPath).ScenePaths();
  if (!scenes.empty()) StartRoutine(LeadTo(scenes.front()));
}

/// Scenes that lead to each other would hold whoever is there: he has time to go elsewhere.
Routine GetBundle::LeadTo(std::string scene) {
  constexpr double kTimeToLeave = 5;  // seconds
  static auto& opened = *new std::map<std::string, double>;
  const auto before = opened.find(scene);
  const double due = before == opened.end() ? 0 : before->second + kTimeToLeave;
  while (Clock::UnscaledNow() < due || !content::PersonsWay::IsFreeForSpaces()) {
    co_await NextFrame();
  }
  opened[scene] = Clock::UnscaledNow();
  LogInfo("AssetBundle Load Scene " + scene);
  OpenFurtherScene(scene);
}

Routine GetBundle::Download() {
  WebRequest request("GET",
                     content::AddressablesConfig::GetRemoteLoadPath() + "/AssetBundles/lamp");
  request.Send();
  co_await request.Completion();
  if (request.Result() != WebResult::Success) {
    LogInfo(request.Error());
  } else if (const SceneObject* lamp = Bundle::Open(request.Body()).FindTemplate("lampscene")) {
    Copy(*lamp);
  } else {
    LogError("The bundle has no lampscene", this);
  }
}

}  // namespace zevrin::world::venues

/*
 * Loads bundles one after another and then opens the first scene of the last one, or fetches a
 * single object from the content host on request. The files run in routines, so other work goes on
 * between the steps. A file that can't be read turns into an empty bundle and doesn't stop the
 * rest.
 */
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
Task<Bundle> OpenFile(std::string path) {
  try {
    const auto opening = Bundle::Open(PlaceOf(path));
    co_return co_await opening;
  } catch (const Cancelled&) {
    // A cancelled routine has to end here; the handler below would report it as a broken file and
    // carry on.
    throw;
  } catch (...) {
    ReportFailure("The bundle " + path, std::current_exception());
  }
  co_return Bundle();
}

}  // namespace

void GetBundle::WhenStarted() {
  StartRoutine(OpenFiles());
}

Routine GetBundle::OpenFiles() {
  // Both fields are copied because they may change while the routine waits, and the loop must not
  // walk a list that does.
  const std::string last = loadPath;
  for (const auto& path : std::vector(loadPaths)) {
    const auto opening = OpenFile(path);
    const Bundle bundle = co_await opening;
    bundle.LoadAllAssets();
  }
  const auto opening = OpenFile(last);
  const Bundle bundle = co_await opening;
  const auto scenes = bundle.ScenePaths();
  // An empty bundle has no scenes either, so after a failure the current scene stays.
  if (!scenes.empty()) co_await LeadTo(scenes.front());
}

/// Scenes that lead to each other would hold whoever is there: he has time to go elsewhere.
Routine GetBundle::LeadTo(std::string scene) {
  constexpr double kTimeToLeave = 5;  // seconds
  // Shared by all components of this type, so it still knows the times after the scene that asked
  // is gone.
  static auto& opened = *new std::map<std::string, double>;
  const auto before = opened.find(scene);
  // A scene opened at 100 seconds may open again from 105; one that was never opened has no wait
  // of this kind.
  const double due = before == opened.end() ? 0 : before->second + kTimeToLeave;
  co_await content::PersonsWay::WhenTold();
  while (Clock::UnscaledNow() < due || !content::PersonsWay::IsFreeForSpaces()) {
    co_await NextFrame();
  }
  // Noted before the opening, which replaces the scene this routine belongs to.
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
    co_return;
  }
  const auto unpacking = Bundle::Unpack(request.Body());
  const Bundle bundle = co_await unpacking;
  if (const SceneObject* lamp = bundle.FindTemplate("lampscene")) {
    Copy(*lamp);
  } else {
    LogError("The bundle has no lampscene", this);
  }
}

}  // namespace zevrin::world::venues

/*
 * Fills the static map `sceneCatalogs`, from scene name to catalog path, with the answer of
 * GetSpaceAlias, and answers questions about it. RequestCatalogsInfoAsync refuses a second request
 * while one runs; Request takes the cached answer if it is current, or else sends the
 * GetSpaceAlias of its own object. That answer arrives through the events, in TakeSpaces or
 * TakeError, while Request merely waits for the end. The map is shared by all instances, the state
 * of a request belongs to one. Lookups by catalog compare what AddressOf makes of the paths.
 */
#include "content/LoadAllCatalogs.h"

#include <algorithm>

#include "content/AddressableCatalogLoader.h"
#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Opening.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"

namespace zevrin::content {

using engine::LogError;
using engine::LogInfo;
using engine::LogWarning;
using engine::Ref;

engine::Task<> LoadAllCatalogs::RequestCatalogsInfoAsync() {
  if (inProgress_) {
    LogWarning("[LoadAllCatalogs] Request is already in progress, wait for it to finish", this);
    // A listener that tries again would be refused again, without end.
    if (std::exchange(isRefusing_, true)) co_return;
    // Guarded, so that a listener that throws doesn't skip the next line: with `isRefusing_` left
    // set, later refusals would raise nothing.
    engine::Guarded("OnFailed", this, [this] { OnFailed.Raise("Request is already in progress"); });
    isRefusing_ = false;
  } else if (_path.empty()) {
    LogError("[LoadAllCatalogs] path is not set", this);
  } else {
    co_await Request(this);
  }
}

// Static and with a Ref, since the component can go while this waits: after each wait `self` is
// checked before it is used.
engine::Task<> LoadAllCatalogs::Request(Ref<LoadAllCatalogs> self) {
  LogInfo("[LoadAllCatalogs] Starting RequestCatalogsInfo_Routine", self.Get());
  if (GetSpaceAlias::cachedResponse && !GetSpaceAlias::isOutdated) {
    LogInfo(
        "[LoadAllCatalogs] GetSpaceAlias request finished (using GetSpaceAlias.cachedResponse)");
    // Taken before `inProgress_` is set: nothing is sent or waited for, and the map is filled when
    // the call returns.
    self->TakeSpaces(*GetSpaceAlias::cachedResponse);
    co_return;
  }
  self->inProgress_ = true;
  // Tells this request from a later one. If attempt 1 fails and a listener asks again, `attempt_`
  // is 2 and `inProgress_` is true again; attempt 1 then sees 2 instead of 1, and ends without
  // failing the new one.
  const int attempt = ++self->attempt_;
  Ref<GetSpaceAlias> request = self->Owner().Get<GetSpaceAlias>();
  if (!request) {
    request = &self->Owner().Add<GetSpaceAlias>();
    LogInfo("[LoadAllCatalogs] GetSpaceAlias added", self.Get());
    // A frame passes here, in which either component may go. Without the request `isWaiting` stays
    // false, so the steps below are skipped and the attempt ends in Fail.
    co_await engine::NextFrame();
  }
  if (self && !request) LogError("[LoadAllCatalogs] GetSpaceAlias request failed", self.Get());
  // Who hears of a failure may ask again at once: that is another attempt.
  const auto isOpen = [=] { return self && self->inProgress_ && self->attempt_ == attempt; };
  const auto isWaiting = [=] { return request && isOpen(); };
  // Before the wait below: if somebody else's request is under way, its answer ends this attempt
  // too, and none is sent.
  if (isWaiting()) self->ListenTo(*request);
  if (isWaiting() && !request->IsActiveAndEnabled()) {
    LogWarning("[LoadAllCatalogs] Waiting for GetSpaceAlias to be enabled", self.Get());
  }
  // Doesn't check `request` itself, so ask `isWaiting` first, as both uses below do.
  const auto isReady = [=] { return request->IsActiveAndEnabled() && !request->IsBusy(); };
  if (isWaiting() && !isReady()) {
    // Has no time limit. It ends when the request can be sent, when it is gone, or when this
    // component is disabled or no longer waits for an answer.
    co_await engine::Until([=] { return !isWaiting() || isReady(); });
  }
  if (isWaiting()) {
    LogInfo("[LoadAllCatalogs] Sending GetSpaceAlias request", self.Get());
    request->Send();
    co_await engine::Until([=] { return !isWaiting() || !request->IsBusy(); });
  }
  if (!self) co_return;
  LogInfo("[LoadAllCatalogs] GetSpaceAlias request finished", self.Get());
  // Somebody has switched the request off or taken it away: nobody else would tell.
  if (isOpen()) self->Fail("The request has ended without an answer");
}

void LoadAllCatalogs::ListenTo(GetSpaceAlias& request) {
  // A further attempt with the same request finds its handlers in place; adding them again could
  // have each answer taken twice.
  if (listenedTo_ == &request) return;
  LogInfo("[LoadAllCatalogs] Subscribing to GetSpaceAlias events", this);
  listenedTo_ = &request;
  request.OnGetSpaceAliasSuccess.Add(this, &LoadAllCatalogs::TakeSpaces);
  request.onError.Add(this, &LoadAllCatalogs::TakeError);
  LogInfo("[LoadAllCatalogs] GetSpaceAlias request subscribed", this);
}

void LoadAllCatalogs::TakeError(engine::WebResult, std::string error) {
  Fail(error);
}

void LoadAllCatalogs::Fail(const std::string& error) {
  LogError("[LoadAllCatalogs] GetSpaceAlias request error: " + error, this);
  inProgress_ = false;  // first, so that a listener may ask again
  OnFailed.Raise(error);
}

void LoadAllCatalogs::TakeSpaces(SpaceAliaseResponse response) {
  LogInfo(engine::Format("[LoadAllCatalogs] GetSpaceAlias request success with {0} aliases",
                         response.data.size()),
          this);
  for (const auto& space : response.data) Note(space.engine_name, space.module_link);
  // Collected before anything is raised, so that a listener may add to the map without disturbing
  // the loop over it. Scenes can share a catalog: paths X, X, Y are raised as X, Y. Entries from
  // earlier calls are raised again too.
  std::vector<std::string> paths;
  for (const auto& [scene, path] : sceneCatalogs) {
    if (std::ranges::find(paths, path) == paths.end()) paths.push_back(path);
  }
  for (const auto& path : paths) OnCatalogPathAdded.Raise(path);
  OnAllLocationsLoaded.Raise();
  LogInfo("[LoadAllCatalogs] Request finished with " + std::to_string(paths.size()) +
              " unique catalog paths",
          this);
  // Last, unlike in Fail: a listener that asks again while a sent request's answer is handed out
  // is refused.
  inProgress_ = false;
}

std::string LoadAllCatalogs::ListedName(const std::string& sceneName,
                                        const std::string& catalogAddress) {
  std::string first;
  for (const auto& [scene, path] : sceneCatalogs) {
    if (AddressableCatalogLoader::AddressOf(path) != catalogAddress) continue;
    if (scene == sceneName) return scene;
    // The first match stays unless `lastSpace_` is among the later ones. With "hall" and "yard" in
    // one catalog and "yard" visited last, "attic" gives "yard" in whichever order they come.
    if (first.empty() || scene == lastSpace_) first = scene;
  }
  return first;
}

void LoadAllCatalogs::SetLastSpace(const std::string& listedName) {
  // A name that isn't listed changes nothing, so the earlier space still decides in ListedName.
  if (sceneCatalogs.find(listedName) != sceneCatalogs.end()) lastSpace_ = listedName;
}

bool LoadAllCatalogs::IsOfAnother(const std::string& sceneName) {
  const auto listed = sceneCatalogs.find(sceneName);
  return listed != sceneCatalogs.end() &&
         AddressableCatalogLoader::AddressOf(listed->second) != AddressOfSpace();
}

std::string LoadAllCatalogs::AddressOfSpace() {
  return engine::Acting::ForSpace().address;
}

bool LoadAllCatalogs::IsOpenSpace(const std::string& id) {
  const auto& list = GetSpaceAlias::cachedResponse;
  return list && std::ranges::any_of(list->data, [&](const SpaceAliaseData& space) {
           return std::to_string(space.id) == id &&
                  AddressableCatalogLoader::AddressOf(space.module_link) == AddressOfSpace();
         });
}

void LoadAllCatalogs::AddSceneCatalogInfo(const std::string& sceneName,
                                          const std::string& catalogPath) {
  // TakeSpaces calls Note directly, so this check concerns callers from outside.
  if (!engine::Foreign::Is(*this)) Note(sceneName, catalogPath);
}

void LoadAllCatalogs::Note(const std::string& sceneName, const std::string& catalogPath) {
  // `emplace` leaves an existing entry as it is and returns it, so the old path can still be
  // logged before the new one replaces it.
  const auto [known, isNew] = sceneCatalogs.emplace(sceneName, catalogPath);
  if (isNew) {
    return LogInfo("[LoadAllCatalogs] Added scene catalog info: " + sceneName + " -> " +
                   catalogPath);
  }
  if (known->second == catalogPath) return;
  LogWarning("[LoadAllCatalogs] Scene '" + sceneName +
             "' already has a catalog path, overwriting: " + known->second + " with " +
             catalogPath);
  known->second = catalogPath;
}

void LoadAllCatalogs::DumpSceneCatalogsJson() {
  SceneCatalogsData all;
  for (const auto& [scene, path] : sceneCatalogs) all.sceneCatalogs.push_back({scene, path});
  const std::string file = engine::Folders::Persistent() + "/scene_catalogs.json";
  engine::WriteFile(file, WriteJson(engine::ToJson(all), engine::JsonStyle::Indented));
  LogInfo(engine::Format("[LoadAllCatalogs] Scene catalogs with {0} pairs dumped to {1}",
                         sceneCatalogs.size(), file),
          this);
}

void LoadAllCatalogs::WhenDisabled() {
  if (!inProgress_) return;
  LogWarning("[LoadAllCatalogs] Request was in progress when component was disabled", this);
  // The waiting Request sees this at its next check and ends without raising OnFailed.
  inProgress_ = false;
}

}  // namespace zevrin::content

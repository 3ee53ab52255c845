/*
 * Loads scenes from downloadable content, either as the space a person goes to (Single) or added
 * to what is there (Additive). Start refuses a request, lets it wait or begins it. Load then waits
 * for the list of catalogs, has MakeKnown find sceneAsset_, estimates the size and downloads;
 * Finish reports the end, and Succeed makes the scene active. isLoading_, isOpening_ and
 * downloadOperationHandle_ show how far a load has come, which decides how it is cancelled.
 * PersonsWay keeps what the loaders share about the person's way.
 */
#include "content/AddressableSceneLoader.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "content/AddressableCatalogLoader.h"
#include "content/PersonsWay.h"
#include "content/SceneNames.h"
#include "engine/content/DownloadCache.h"
#include "engine/core/Console.h"
#include "engine/core/Raised.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Folders.h"
#include "engine/scene/FindAllInScenes.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/PersonsAct.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "session/ZevConfig.h"

namespace zevrin::content {

using engine::Content;
using engine::Format;
using engine::LogInfo;
using engine::LogWarning;
using engine::Routine;
using engine::Scenes;

namespace {

using AddedScene = engine::ContentLoad<AddressableSceneLoader::SceneInstance>;

/// By asset key.
AddedScene& LastAdded(const std::string& scene) {
  // Shared by all loaders, so one finds what another has added. Asking for an unknown key makes an
  // empty entry, so callers test IsValid() before they use it.
  static auto& added = *new std::map<std::string, AddedScene>;
  return added[scene];
}

bool IsUnderWay(const AddedScene& scene) {
  return scene.IsValid() && !scene.IsDone();
}

}  // namespace

void AddressableSceneLoader::WhenStarted() {
  if (loadOnStart) {
    // Up only during this call, so that Start can tell a load at the start from a later request by
    // a space.
    const engine::Raised starting(isStarting_);
    LoadDefaultSceneAsync();
  }
  OnAllDownloadsCancelRequested.Add(this, &AddressableSceneLoader::CancelDownloadOperation);
}

/// A door that somebody switches off leads nowhere any more, and its loading screen goes.
void AddressableSceneLoader::WhenDisabled() {
  // Counts only while the scene stays loaded, so the end of the whole scene isn't taken for a door
  // that is switched off. Once isOpening_ is up, the load goes on without its door.
  const bool endsAlone = !Owner().IsActiveInHierarchy() && Owner().GetScene().IsLoaded();
  if (endsAlone && isLoading_ && !isOpening_) CancelLoad();
}

void AddressableSceneLoader::WhenDestroyed() {
  // A Single load survives its component, because the handler attached in Download holds on to it.
  if (loadMode != engine::LoadMode::Additive) return;
  // If the scene is still there, only this object has gone, and the end is told. If the scene goes
  // too, the operation is released without a word.
  if (Owner().GetScene().IsLoaded()) return CancelLoad();
  auto& operation = downloadOperationHandle_;  // what takes its scene's place has its own curtain
  if (operation.IsValid() && !operation.IsDone()) operation.Release();
}

void AddressableSceneLoader::LoadSceneAsync(const std::string& sceneName) {
  // An empty name goes to Start as well while a load is running, and is turned away there as busy
  // instead of starting the default scene.
  if (!sceneName.empty() || isLoading_) return Start("LoadSceneAsync", sceneName);
  LogWarning(
      "[AddressableSceneLoader] LoadSceneAsync argument is empty string!  Load default scene "
      "insted",
      this);
  LoadDefaultSceneAsync();
}

void AddressableSceneLoader::LoadDefaultSceneAsync() {
  // A name that is set wins over the asset reference. The reference's key is kept as the name from
  // then on.
  if (defaultSceneName.empty()) defaultSceneName = defaultSceneAssetReference.Key();
  if (!defaultSceneName.empty()) return Start("LoadDefaultSceneAsync", defaultSceneName);
  engine::LogError("[AddressableSceneLoader] defaultSceneName is not set", this);
}

void AddressableSceneLoader::LoadNextSceneAsync() {
  LoadSceneAsync(session::ZevConfig::nextSceneName);
}

void AddressableSceneLoader::LoadNexSceneAsync() {
  LogWarning(
      "[AddressableSceneLoader] LoadNexSceneAsync is deprecated. Use LoadNextSceneAsync instead",
      this);
  LoadNextSceneAsync();
}

/// An added scene is the active one, but can't stand alone.
void AddressableSceneLoader::ReloadCurrentSceneByName() {
  const auto present = PersonsWay::Scene();
  const auto scene = present.IsValid() ? present.Result().GetScene() : Scenes::Active();
  LoadSceneAsync(SceneNames::ToComeBackTo(scene.Name()));
}

void AddressableSceneLoader::Start(const std::string& request, const std::string& scene) {
  const bool opensSpace = loadMode == engine::LoadMode::Single;
  // A request counts as the person's wish when it comes from the program's own component or during
  // his click. A wish may push aside a request that waits; a space's own request may not.
  const bool isHisWish = !engine::Foreign::Is(*this) || engine::PersonsAct::IsClick();
  const bool isBusy = isLoading_ || (waiting_.IsRunning() && !isHisWish);
  // While "Rooftop" is loading, a second request for "Rooftop" is refused, and so is everything on
  // an additive loader. A Single loader asked for "Garden" goes on, since the person may change
  // his mind.
  if (isBusy && (!opensSpace || scene.empty() || loadingSceneName_ == scene)) {
    return LogWarning("[AddressableSceneLoader] LoadSceneAsync is busy loading another scene: " +
                          loadingSceneName_,
                      this);
  }
  // A space that acts without a click has to wait its turn. A Single load gets to wait only at the
  // start and is refused later, while an additive one may always wait.
  const bool mustWait = !isHisWish && !MaySpaceLoad();
  if (mustWait && opensSpace && !isStarting_) {
    return LogWarning("[AddressableSceneLoader] A space can't lead to " + scene + " now", this);
  }
  LogInfo("[AddressableSceneLoader] " + request + " '" + scene + "'", this);
  waiting_.Stop();
  if (!mustWait) return Begin(scene, isHisWish);
  // Set already while waiting, so that the busy check above can compare it and name it in its
  // warning.
  loadingSceneName_ = scene;
  waiting_ = StartRoutine(BeginLater(scene));
}

bool AddressableSceneLoader::MaySpaceLoad() const {
  return loadMode == engine::LoadMode::Single ? PersonsWay::IsFreeForSpaces()
                                              : PersonsWay::MaySpaceAdd();
}

// The name is taken by value because the routine outlives Start. By the time it goes on, the flag
// from WhenStarted is down again, so it is raised anew for Begin to read.
Routine AddressableSceneLoader::BeginLater(std::string scene) {
  while (!MaySpaceLoad()) co_await engine::NextFrame();
  const engine::Raised starting(isStarting_);
  Begin(scene, false);
}

void AddressableSceneLoader::Begin(const std::string& scene, bool isHisWish) {
  if (loadMode == engine::LoadMode::Single) {
    PersonsWay::SetOut(*this, isHisWish, isStarting_ && !isHisWish);
  }
  // IsBeginning() is read here, before the first wait, so what happens meanwhile doesn't change
  // whether other places may be tried.
  loadRoutine_ = StartRoutine(Load(scene, session::ZevConfig::IsBeginning()));
}

Routine AddressableSceneLoader::Load(std::string scene, bool mayBeElsewhere) {
  const engine::Raised busy(isLoading_);
  isOpening_ = false;
  Announce(scene);
  startLoadTime_ = engine::Clock::Utc();
  // Only these two steps report by throwing. The size query and the download tell their failures
  // through Watch and Finish, so they stand outside.
  try {
    co_await WaitForSpaces();
    co_await MakeKnown(scene, mayBeElsewhere);
  } catch (const std::exception& failure) {
    engine::LogError(std::string("[AddressableSceneLoader] ") + failure.what(), this);
    TellFailure(failure.what());
    co_return;
  }
  // MakeKnown may have settled on another place than the one asked for, and Announce has stored
  // its name.
  scene = loadingSceneName_;
  const bool opensSpace = loadMode == engine::LoadMode::Single;
  const std::string listedName = SceneNames::Listed(sceneAsset_);
  if (opensSpace) LoadAllCatalogs::SetLastSpace(listedName);
  // Whoever has cancelled his way meanwhile wants to see where he is.
  if (opensSpace || PersonsWay::IsFreeForSpaces()) AnnounceForSpace(listedName);
  co_await EstimateSize(scene);
  co_await Download(scene);
}

void AddressableSceneLoader::Announce(const std::string& scene) {
  loadingSceneName_ = scene;
  // Forgotten at each new load, so that AnnounceForSpace speaks again even when the same place is
  // asked for twice.
  announced_.reset();
  OnStartLoading.Raise(scene + " is loading");
  if (!engine::Foreign::Is(*this)) OnSceneLoadStartedGlobal.Raise(scene);
}

/// Once it is known what the backend calls the place that a space leads to.
void AddressableSceneLoader::AnnounceForSpace(const std::string& listedName) {
  // LoadCatalog may have told this name early, and Load comes by again afterwards; the comparison
  // keeps it from being told twice.
  if (!engine::Foreign::Is(*this) || announced_ == listedName) return;
  announced_ = listedName;
  OnSceneLoadStartedGlobal.Raise(listedName);
}

// Tries the scene asked for and then, if allowed, the offered ones in order. Only NoSuchPlace
// leads on to the next; any other exception ends the search. The first failure is the one
// rethrown, so the message speaks of the scene that was wanted. If it is set when a place is
// found, that place is a substitute and has to be announced.
Routine AddressableSceneLoader::MakeKnown(std::string scene, bool mayBeElsewhere) {
  std::vector<std::string> places{scene};
  if (mayBeElsewhere) std::ranges::copy(SceneNames::Offered(), std::back_inserter(places));
  std::exception_ptr failure;
  for (const auto& place : places) {
    try {
      co_await MakeKnown(place);
      if (failure) Announce(place);
      co_return;
    } catch (const NoSuchPlace&) {
      if (!failure) failure = std::current_exception();
    }
  }
  std::rethrow_exception(failure);
}

// Sees to it that some catalog knows the scene. Throws what can't be had.
Routine AddressableSceneLoader::MakeKnown(std::string scene) {
  if (const auto catalog = SceneNames::CatalogOfSpace(scene); !catalog.empty()) {
    // "Rooftop/Hall" gives the space "Rooftop" and the scene "Hall". Without a slash cut is npos,
    // and npos + 1 wraps to 0, so both parts are the whole name.
    const auto cut = scene.find('/');
    if (loadMode == engine::LoadMode::Single) LoadAllCatalogs::SetLastSpace(scene.substr(0, cut));
    co_await LoadCatalog(catalog, scene.substr(cut + 1));
    co_return;
  }
  const auto& sceneCatalogs = LoadAllCatalogs::sceneCatalogs;
  const auto known = sceneCatalogs.find(scene);
  const std::string listed = known == sceneCatalogs.end() ? "" : known->second;
  std::string path = listed;
  // For a downloaded space the backend's list wins over its customCatalogPath, which counts only
  // for a scene that isn't listed and only if MayLoad agrees.
  const bool mayChoose = listed.empty() || !engine::Foreign::Is(*this);
  if (!customCatalogPath.empty() && mayChoose &&
      AddressableCatalogLoader::MayLoad(*this, customCatalogPath)) {
    path = customCatalogPath;
  } else if (!listed.empty()) {
    LogInfo("[AddressableSceneLoader] Found custom catalog path for scene '" + scene +
            "': " + path);
  }
  // The search below needs the content system to have started. A scene found there spares the
  // loading of a catalog.
  co_await Content::Start().Completion();
  sceneAsset_ = SceneNames::Find(scene, engine::Foreign::Is(*this), listed);
  if (!sceneAsset_.empty()) co_return;

  // The last resort for a scene that isn't listed as written: "Rooftop" finds an entry "rooftop".
  // Its catalog then also takes precedence over customCatalogPath.
  if (const auto legacy = sceneCatalogs.find(engine::ToLower(scene));
      listed.empty() && legacy != sceneCatalogs.end()) {
    path = legacy->second;
    LogWarning(
        "[AddressableSceneLoader] Scene '" + scene +
        "' not found in Addressable catalogs, but found in the known legacy catalog: " + path);
  }
  if (path.empty()) throw UnknownScene(scene);
  co_await LoadCatalog(path, scene);
}

// The component may be destroyed while frames go by, so the waiting loop tests the reference
// before it asks for progress.
Routine AddressableSceneLoader::WaitForSpaces() {
  engine::Ref<LoadAllCatalogs> spaces = Owner().Get<LoadAllCatalogs>();
  if (!spaces) {
    LogInfo("[AddressableSceneLoader] LoadAllCatalogs component not found, adding it to " +
            Owner().name);
    spaces = &Owner().Add<LoadAllCatalogs>();
  }
  // One frame gives a component that was added just now the chance to begin by itself. The request
  // is made here only if nothing is in progress then.
  co_await engine::NextFrame();
  if (!spaces->inProgress()) spaces->RequestCatalogsInfo();
  if (spaces->inProgress()) {
    LogInfo(
        "[AddressableSceneLoader] Waiting for LoadAllCatalogs to finish requesting catalogs...");
  }
  while (spaces && spaces->inProgress()) co_await engine::NextFrame();
  LogInfo(Format("[AddressableSceneLoader] LoadAllCatalogs finished: {0} catalogs count",
                 LoadAllCatalogs::loadedCatalogsCount()));
}

Routine AddressableSceneLoader::LoadCatalog(std::string path, std::string scene) {
  LogInfo("[AddressableSceneLoader] Loading custom catalog for scene '" + scene +
          "' from path: " + path);
  if (loadMode == engine::LoadMode::Single) {  // the host may be slow, and he can cancel then
    AnnounceForSpace(LoadAllCatalogs::ListedName(scene, AddressableCatalogLoader::AddressOf(path)));
  }
  // Shared with the callback, which can so write its result even if this routine has ended before
  // the load.
  const auto catalog = std::make_shared<AddressableCatalogLoader::Locator>();
  // Apart from its co_await: g++ 12 ends a function object twice that is made within one.
  const auto load = AddressableCatalogLoader::LoadFrom(
      path, [=](const auto& locator) { *catalog = locator; }, {}, true);
  co_await load;
  if (!*catalog) {
    const std::string failure =
        "Failed to load custom catalog '" + path + "' for scene '" + scene + "'";
    // The difference matters to MakeKnown: a catalog that is gone lets it try the next place,
    // while a host in trouble ends the search.
    if (AddressableCatalogLoader::HasGone(path)) throw NoSuchPlace(failure);
    throw std::runtime_error(failure);
  }
  LogInfo("[AddressableSceneLoader] Custom catalog loaded for scene '" + scene + "' from '" + path +
          "'");
  const auto scenes = (*catalog)->Find(scene, engine::ContentKind::Scene);
  // A catalog may load well and still lack the scene. Of several matches the first is taken.
  if (scenes.empty()) throw UnknownScene(scene);
  sceneAsset_ = scenes.front().asset;
}

Routine AddressableSceneLoader::EstimateSize(std::string scene) {
  LogInfo(scene + " size estimation...", this);
  const auto query = Content::DownloadSize(sceneAsset_);
  co_await Watch(query);
  if (!query.IsValid()) co_return;  // it has failed, and so will the download, which says why

  const auto size = static_cast<std::int64_t>(query.Result());
  const std::string sizeText = size == 0 ? "CACHE" : BytesToString(size);
  const std::string info = scene + " size discovered: " + sizeText;
  TellInfo(info);
  LogInfo("[AddressableSceneLoader] " + info);
  OnSizeDiscovered.Raise(sizeText);
  OnSceneSizeDiscoveredGlobal.Raise(sizeText);
  // What lies in the cache needs no permission. Otherwise the routine stays in the loop below
  // until somebody who hears the request sets allowedToDownload.
  if (size == 0 || allowedToDownload) co_return;

  onDownloadPermissionRequest.Raise(sizeText);
  while (!allowedToDownload) {
    TellInfo("Awaiting download permission");
    co_await engine::NextFrame();
  }
}

Routine AddressableSceneLoader::Download(std::string scene) {
  loadingSceneName_ = scene;
  // Additive loaders of the same asset queue up here. When the one ahead has ended, AddOnce
  // decides whether its scene can be shared or must be loaded again.
  const bool opensSpace = loadMode == engine::LoadMode::Single;
  // Whoever else adds it may give that up.
  while (!opensSpace && IsUnderWay(LastAdded(sceneAsset_))) co_await engine::NextFrame();
  if (opensSpace) co_await PersonsWay::WhenTold();
  // From here on WhenDisabled no longer cancels the load.
  isOpening_ = true;
  auto& operation = downloadOperationHandle_;
  operation = opensSpace ? Content::LoadScene(sceneAsset_, loadMode, !manualActivation) : AddOnce();
  // Told before the handler is attached, so that PersonsWay knows the operation by the time Finish
  // can report an arrival.
  if (opensSpace) PersonsWay::Open(operation, sceneAsset_);
  // The scene that opens may end this component's own: whoever listens must hear of it all the
  // same.
  operation.Completion().WhenDone(
      [=, this, memory = engine::Hold(this)] { Finish(operation, scene); });
  co_await Watch(operation, scene);
}

/// What is there already isn't laid over itself.
AddedScene AddressableSceneLoader::AddOnce() const {
  // If the person's present space is this very asset, its own load is handed back. Otherwise the
  // last added load serves as long as its scene is still valid; once that scene has been unloaded,
  // it is loaded anew.
  const auto present = PersonsWay::Scene();
  if (present.IsValid() && PersonsWay::SceneAsset() == sceneAsset_) return present;
  auto& added = LastAdded(sceneAsset_);
  const auto* instance = added.IsValid() ? added.ResultAs<SceneInstance>() : nullptr;
  if (!instance || !instance->GetScene().IsValid()) {
    added = Content::LoadScene(sceneAsset_, loadMode, !manualActivation);
  }
  return added;
}

Routine AddressableSceneLoader::Watch(engine::ContentOperation operation, std::string loadedScene) {
  while (operation.IsValid() && !operation.IsDone()) {
    const float progress = operation.Progress();
    OnProgressUpdate.Raise(progress);
    OnSceneLoadProgressUpdateGlobal.Raise(progress);
    if (!loadedScene.empty()) {
      TellInfo(Format(engine::Culture::Current(), "Loading {0} {1:P2}", loadedScene, progress));
    }
    co_await engine::NextFrame();
  }
  // Once Finish has released a failed operation, it is no longer valid here, and the failure isn't
  // told a second time.
  if (!operation.IsValid() || operation.Status() != engine::TaskStatus::Failed) co_return;
  const std::string error = operation.Error();
  operation.Release();
  TellFailure(error);
}

void AddressableSceneLoader::Finish(engine::ContentLoad<SceneInstance> operation,
                                    const std::string& scene) {
  const bool hasFailed = operation.Status() == engine::TaskStatus::Failed;
  const bool wasCanceled = operation.Status() == engine::TaskStatus::Cancelled;
  LogInfo("[AddressableSceneLoader] FinishLoadScene " + scene + " status: " +
          (hasFailed     ? "Failed"
           : wasCanceled ? "Canceled"
                         : "Succeeded"));
  // Raised for success, failure and cancelling alike, so a listener learns from the later events
  // how it went.
  OnDownloadFinished.Raise(scene);
  OnSceneDownloadFinishedGlobal.Raise(scene);
  if (loadMode == engine::LoadMode::Additive) loadRoutine_.Stop();

  if (hasFailed) {
    // Copied first, because the operation can't be asked any more after its release.
    const std::string error = operation.Error();
    TellInfo("Downloading " + scene + " <color=red>failed</color>");
    engine::LogError(error, this);
    operation.Release();
    TellFailure(error);
  } else if (wasCanceled) {
    LogWarning("[AddressableSceneLoader] Loading of " + scene + " has been canceled", this);
    operation.Release();
  } else {
    Succeed(operation.Result(), scene);
  }
}

void AddressableSceneLoader::Succeed(const SceneInstance& instance, const std::string& scene) {
  TellInfo("Downloading " + scene + " has been completed");
  OnLoadSuccess.Raise(instance);
  OnSceneLoadSuccessGlobal.Raise(instance);
  const std::chrono::duration<double> time = engine::Clock::Utc() - startLoadTime_;
  LogInfo(Format("[AddressableSceneLoader] {0} Load time in seconds:{1}", scene, time.count()));
  const bool isHeld = !instance.GetScene().IsLoaded();  // maybe by another one, which has added it
  // A held scene isn't loaded yet and so can't become the active one here. The routine activates
  // it, waits until it is open and only then makes it active.
  if (manualActivation || isHeld) {
    StartRoutine(ActivateWhenAllowed(instance));
    return;
  }
  if (loadMode == engine::LoadMode::Single) {
    PersonsWay::Arrive();
    LogInfo("[AddressableSceneLoader] Loaded scene in Single Mode. loadedScenesCount = " +
            std::to_string(Scenes::All().size()));
  }
  Scenes::SetActive(instance.GetScene());
}

// Only raises a flag, so it may come before the download ends; ActivateWhenAllowed then doesn't
// wait.
void AddressableSceneLoader::ActivateSceneManually() {
  LogInfo("[AddressableSceneLoader] Scene activation allowed manually", this);
  manualSceneActivationAllowed_ = true;
}

// Without manualActivation the wait ends at once. That is the case of a scene which another loader
// holds back and this one wants open.
Routine AddressableSceneLoader::ActivateWhenAllowed(SceneInstance instance) {
  while (manualActivation && !manualSceneActivationAllowed_) co_await engine::NextFrame();
  const engine::Scene scene = instance.GetScene();
  LogInfo("[AddressableSceneLoader] Scene " + scene.Name() + " manual activation!");
  instance.Activate();
  try {
    co_await instance.WhenOpen();
  } catch (const std::exception& failure) {
    TellFailure(failure.what());
    co_return;
  }
  LogInfo("[AddressableSceneLoader] Scene " + scene.Name() + " manually activated!");
  Scenes::SetActive(scene);
}

void AddressableSceneLoader::CancelDownloadOperation() {
  auto& operation = downloadOperationHandle_;
  constexpr auto kWho = "[AddressableSceneLoader] CancelDownloadOperation";
  // With nothing to cancel it only warns, so a late request tells no end of a load that is already
  // over.
  if (!operation.IsValid()) {
    return LogWarning(std::string(kWho) + ": downloadOperationHandle is not valid", this);
  }
  if (operation.IsDone()) {
    return LogWarning(std::string(kWho) + ": downloadOperationHandle is already done", this);
  }
  LogWarning(kWho, this);
  const std::string text = "Downloading " + loadingSceneName_ + " has been canceled";
  OnProgressInfo.Raise(text);
  // Cancelling is no failure: TellEnd leaves OnLoadFailure silent, which TellFailure would raise.
  TellEnd(text);
  operation.Release();
}

void AddressableSceneLoader::CancelAllDownloadOperations() {
  // Code of a space may not raise the event, which would reach the program's own loaders too;
  // CancelAllLoads picks out the space's own.
  engine::Foreign::Acts() ? CancelAllLoads() : OnAllDownloadsCancelRequested.Raise();
}

void AddressableSceneLoader::CancelAllLoads() {
  const bool isBySpace = engine::Foreign::Acts();
  // While the person is on his way, his cancelling ends that way and spares the additive loaders.
  // At other times it ends their loads too.
  const bool endsWayOnly = !isBySpace && PersonsWay::Now() == PersonsWay::State::Going;
  if (!isBySpace) PersonsWay::GiveTimeToChoose(true);
  auto loaders = engine::FindAllInScenes<AddressableSceneLoader>();
  // Loaders on objects that are kept across scenes are gathered separately and join the same list.
  for (const auto* kept : Scenes::Kept().Roots()) {
    std::ranges::copy(kept->GetAllDownwards<AddressableSceneLoader>(), std::back_inserter(loaders));
  }
  const engine::HoldAll memory;  // who hears of it may end some
  for (auto* loader : loaders) {
    const bool isSpared = isBySpace ? !engine::Foreign::Is(*loader)
                                    : endsWayOnly && loader->loadMode == engine::LoadMode::Additive;
    if (!isSpared) loader->CancelLoad();
  }
  // A Single load can outlive its loader, so a way may be left that no loader in the list could
  // end. Its end is told here in the same words.
  const std::string scene = isBySpace ? "" : PersonsWay::EndWithoutLoader();
  if (scene.empty()) return;
  PersonsWay::OnGivenUp.Raise();
  OnSceneLoadFailedGlobal.Raise("Downloading " + scene + " has been canceled");
}

void AddressableSceneLoader::CancelLoad() {
  // A running operation is cancelled as such. Before that stage, as when a catalog is being
  // fetched, there is only the routine to stop, and an idle loader stays silent.
  if (IsUnderWay(downloadOperationHandle_)) return CancelDownloadOperation();
  if (!isLoading_) return;
  loadRoutine_.Stop();
  TellEnd("Downloading " + loadingSceneName_ + " has been canceled");
}

void AddressableSceneLoader::TellInfo(const std::string& text) {
  OnProgressInfo.Raise(text);
  OnSceneLoadProgressInfoGlobal.Raise(text);
}

void AddressableSceneLoader::TellFailure(const std::string& text) {
  GetSpaceAlias::isOutdated = true;
  const bool opensSpace = loadMode == engine::LoadMode::Single;
  // When a space's own request fails, PersonsWay hears of it: for a Single load he gets time to
  // choose, an additive one is noted as missed.
  if (engine::Foreign::Is(*this)) {
    opensSpace ? PersonsWay::GiveTimeToChoose(false) : PersonsWay::MissAdded();
  }
  OnLoadFailure.Raise(text);
  TellEnd(text);
  // What a space lacks keeps nobody out.
  if (opensSpace) OnSceneUnavailableGlobal.Raise(text);
}

void AddressableSceneLoader::TellEnd(const std::string& text) {
  if (loadMode == engine::LoadMode::Single) PersonsWay::OnGivenUp.Raise();
  OnSceneLoadFailedGlobal.Raise(text);
}

void AddressableSceneLoader::ClearCache() {
  if (engine::Foreign::Acts()) return LogWarning("A space can't clear the cache", this);
  const auto folders = engine::DownloadCache::Folders();
  LogInfo("[AddressableSceneLoader] Caches: " + std::to_string(folders.size()), this);
  for (const auto& folder : folders) LogInfo("[AddressableSceneLoader] Cache Path: " + folder);
  StartRoutine(ClearWhenReady());
}

Routine AddressableSceneLoader::ClearWhenReady() {
  if (!engine::DownloadCache::IsReady()) co_await engine::NextFrame();
  if (engine::DownloadCache::Clear()) LogWarning("[AddressableSceneLoader] Cache cleared", this);
  LogInfo("[AddressableSceneLoader] Caches: " +
          std::to_string(engine::DownloadCache::Folders().size()));
}

void AddressableSceneLoader::ReportCachePath() {
  LogInfo("[AddressableSceneLoader] " + engine::Folders::Temporary(), this);
}

// 1536 is divided once and gives 1.5 with KB, while 1023 stays in B. The sign is taken off for the
// division and put back afterwards, so -2048 becomes -2 with KB. The largest 64-bit count is about
// 8 EB, so the units can't run out.
std::string AddressableSceneLoader::BytesToString(std::int64_t byteCount) {
  constexpr const char* kUnits[] = {"B", "KB", "MB", "GB", "TB", "PB", "EB"};
  double value = std::abs(static_cast<double>(byteCount));
  int unit = 0;
  for (; value >= 1024; ++unit) value /= 1024;
  value = std::copysign(std::nearbyint(value * 10) / 10, static_cast<double>(byteCount));
  return FormatNumber(value, "", engine::Culture::Current()) + kUnits[unit];
}

}  // namespace zevrin::content

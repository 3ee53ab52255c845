#include "content/AddressableSceneLoader.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "content/AddressableCatalogLoader.h"
#include "engine/content/DownloadCache.h"
#include "engine/core/Console.h"
#include "engine/core/Raised.h"
#include "engine/input/PersonsAct.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Folders.h"
#include "engine/scene/FindAllInScenes.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "session/ZevConfig.h"
#include "ui/AppConstants.h"

namespace zevrin::content {

using engine::Content;
using engine::Format;
using engine::LogInfo;
using engine::LogWarning;
using engine::Routine;
using engine::Scenes;

namespace {

/// Any space may call a scene of its own like another's. To the components of a space a name means
/// one of its own, if there is such; to all others that of the catalog which the list of spaces
/// names for it. Only then does any other count. Of the program's own scenes a space gets the city
/// map. Returns the asset key, or none as long as the catalog is missing.
std::string Locate(const std::string& scene, const std::string& space, bool isAskedBySpace,
                   const std::string& listed) {
  const std::string address = AddressableCatalogLoader::AddressOf(listed);
  std::string found;
  int best = listed.empty() ? 4 : 3;
  for (const auto& catalog : Content::Catalogs()) {
    const auto scenes = catalog->Find(scene, engine::ContentKind::Scene);
    if (scenes.empty()) continue;
    const bool isOfProgram = catalog->address.empty();
    const bool isMap = scenes.front().key == ui::AppConstants::ZevMapSceneName;
    if (isOfProgram && isAskedBySpace && !isMap) continue;
    const bool isOwn = catalog->folder == space && (isAskedBySpace || listed.empty());
    const int rank = isOfProgram ? 0 : isOwn ? 1 : catalog->address == address ? 2 : 3;
    if (rank >= best) continue;
    best = rank;
    found = scenes.front().asset;
  }
  return found;
}

/// What the program's screens call the place that a space leads to: no word is of its choosing.
std::string ListedName(const std::string& sceneAsset) {
  const std::string scene = sceneAsset.substr(sceneAsset.rfind('/') + 1);
  for (const auto& catalog : Content::Catalogs()) {
    if (catalog->Find(sceneAsset, engine::ContentKind::Scene).empty()) continue;
    return catalog->address.empty() ? scene : LoadAllCatalogs::ListedName(scene, catalog->address);
  }
  return "";
}

/// "Inn/Cellar" is the scene Cellar of the space Inn, whatever others call theirs. Answers with
/// that space's catalog, or none where a scene's name stands alone.
std::string CatalogOfSpace(const std::string& scene) {
  const auto& catalogs = LoadAllCatalogs::sceneCatalogs;
  const auto cut = scene.find('/');
  if (cut == scene.npos || catalogs.find(scene) != catalogs.end()) return "";
  auto space = catalogs.find(scene.substr(0, cut));
  if (space == catalogs.end()) space = catalogs.find(engine::ToLower(scene.substr(0, cut)));
  return space == catalogs.end() ? "" : space->second;
}

/// A world may lack the space in which people usually begin. Then its first one is meant.
std::string OrFirst(const std::string& scene) {
  const auto& list = GetSpaceAlias::cachedResponse;
  if (scene != session::ZevConfig::kUsualSpace || !list) return scene;
  const auto isIt = [&](const SpaceAliaseData& space) {
    return engine::ToLower(space.engine_name) == engine::ToLower(scene);
  };
  if (std::ranges::any_of(list->data, isIt)) return scene;
  const auto isSeen = [](const SpaceAliaseData& space) {
    return !space.engine_name.empty() && !space.IsHidden();
  };
  const auto first = std::ranges::find_if(list->data, isSeen);
  return first == list->data.end() ? scene : first->engine_name;
}

std::runtime_error Unknown(const std::string& scene) {
  return std::runtime_error("Scene '" + scene +
                            "' not found in Addressable catalogs. Please check the scene name or "
                            "ensure it is included in the Addressables settings.");
}

}  // namespace

void AddressableSceneLoader::WhenStarted() {
  if (loadOnStart) LoadDefaultSceneAsync();
  OnAllDownloadsCancelRequested.Add(this, &AddressableSceneLoader::CancelDownloadOperation);
}

void AddressableSceneLoader::WhenDestroyed() {
  if (loadMode != engine::LoadMode::Additive) return;
  if (Owner().GetScene().IsLoaded()) return CancelLoad();
  auto& operation = downloadOperationHandle_;  // what takes its scene's place has its own curtain
  if (operation.IsValid() && !operation.IsDone()) operation.Release();
}

void AddressableSceneLoader::LoadSceneAsync(const std::string& sceneName) {
  if (!sceneName.empty() || isLoading_) return Start("LoadSceneAsync", sceneName);
  LogWarning(
      "[AddressableSceneLoader] LoadSceneAsync argument is empty string!  Load default scene "
      "insted",
      this);
  LoadDefaultSceneAsync();
}

void AddressableSceneLoader::LoadDefaultSceneAsync() {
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
  const bool isKnown = IsThere(opening_) && opening_.IsDone();
  LoadSceneAsync((isKnown ? opening_.Result().GetScene() : Scenes::Active()).Name());
}

void AddressableSceneLoader::Start(const std::string& request, const std::string& wished) {
  const std::string sceneName = OrFirst(wished);
  const bool opensSpace = loadMode == engine::LoadMode::Single;
  if (isLoading_ && (!opensSpace || loadingSceneName_ == sceneName)) {
    return LogWarning("[AddressableSceneLoader] LoadSceneAsync is busy loading another scene: " +
                          loadingSceneName_,
                      this);
  }
  if (!MayStart()) {
    return LogWarning("[AddressableSceneLoader] A space can't lead to " + sceneName + " now", this);
  }
  LogInfo("[AddressableSceneLoader] " + request + " '" + sceneName + "'", this);
  if (opensSpace) {
    EndEarlierWish();
    lastToOpen_ = this;
    personLeaves_ = engine::Foreign::Is(*this) ? nullptr : &engine::Acting::OpenSpace();
    if (personLeaves_) spacesWait_ = kShortestWait;
    OnSpaceWishedGlobal.Raise();
  }
  loadRoutine_ = StartRoutine(Load(sceneName));
}

bool AddressableSceneLoader::MayStart() const {
  if (!engine::Foreign::Is(*this) || engine::PersonsAct::IsClick()) return true;
  const bool isGoing = IsOpening() || (lastToOpen_ && lastToOpen_->isLoading_);
  const bool isThere = personLeaves_ != &engine::Acting::OpenSpace();
  return (isThere || !isGoing) && engine::Clock::UnscaledNow() >= spacesWaitUntil_;
}

void AddressableSceneLoader::EndEarlierWish() {
  if (lastToOpen_) lastToOpen_->loadRoutine_.Stop();
  if (IsOpening()) opening_.Release();
}

Routine AddressableSceneLoader::Load(std::string scene) {
  const engine::Raised busy(isLoading_);
  Announce(scene);
  startLoadTime_ = engine::Clock::Utc();
  try {
    co_await WaitForSpaces();
    if (OrFirst(scene) != scene) Announce(scene = OrFirst(scene));
    co_await MakeKnown(scene);
  } catch (const std::exception& failure) {
    engine::LogError(std::string("[AddressableSceneLoader] ") + failure.what(), this);
    TellFailure(failure.what());
    co_return;
  }
  if (engine::Foreign::Is(*this)) OnSceneLoadStartedGlobal.Raise(ListedName(sceneAsset_));
  co_await EstimateSize(scene);
  co_await Download(scene);
}

void AddressableSceneLoader::Announce(const std::string& scene) {
  loadingSceneName_ = scene;
  OnStartLoading.Raise(scene + " is loading");
  if (!engine::Foreign::Is(*this)) OnSceneLoadStartedGlobal.Raise(scene);
}

// Sees to it that some catalog knows the scene. Throws what can't be had.
Routine AddressableSceneLoader::MakeKnown(std::string scene) {
  if (const auto catalog = CatalogOfSpace(scene); !catalog.empty()) {
    co_await LoadCatalog(catalog, scene.substr(scene.find('/') + 1));
    co_return;
  }
  const auto& sceneCatalogs = LoadAllCatalogs::sceneCatalogs;
  const auto known = sceneCatalogs.find(scene);
  const std::string listed = known == sceneCatalogs.end() ? "" : known->second;
  std::string path = listed;
  const bool mayChoose = listed.empty() || !engine::Foreign::Is(*this);
  if (!customCatalogPath.empty() && mayChoose &&
      AddressableCatalogLoader::MayLoad(*this, customCatalogPath)) {
    path = customCatalogPath;
  } else if (!listed.empty()) {
    LogInfo("[AddressableSceneLoader] Found custom catalog path for scene '" + scene +
            "': " + path);
  }
  co_await Content::Start().Completion();
  sceneAsset_ = Locate(scene, space_, engine::Foreign::Is(*this), listed);
  if (!sceneAsset_.empty()) co_return;

  if (const auto legacy = sceneCatalogs.find(engine::ToLower(scene));
      listed.empty() && legacy != sceneCatalogs.end()) {
    path = legacy->second;
    LogWarning(
        "[AddressableSceneLoader] Scene '" + scene +
        "' not found in Addressable catalogs, but found in the known legacy catalog: " + path);
  }
  if (path.empty()) throw Unknown(scene);
  co_await LoadCatalog(path, scene);
}

Routine AddressableSceneLoader::WaitForSpaces() {
  engine::Ref<LoadAllCatalogs> spaces = Owner().Get<LoadAllCatalogs>();
  if (!spaces) {
    LogInfo("[AddressableSceneLoader] LoadAllCatalogs component not found, adding it to " +
            Owner().name);
    spaces = &Owner().Add<LoadAllCatalogs>();
  }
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
  const auto catalog = std::make_shared<AddressableCatalogLoader::Locator>();
  // Apart from its co_await: g++ 12 ends a function object twice that is made within one.
  const auto load = AddressableCatalogLoader::LoadFrom(
      path, [=](const auto& locator) { *catalog = locator; }, {}, true);
  co_await load;
  if (!*catalog) {
    throw std::runtime_error("Failed to load custom catalog '" + path + "' for scene '" + scene +
                             "'");
  }
  LogInfo("[AddressableSceneLoader] Custom catalog loaded for scene '" + scene + "' from '" + path +
          "'");
  const auto scenes = (*catalog)->Find(scene, engine::ContentKind::Scene);
  if (scenes.empty()) throw Unknown(scene);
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
  if (size == 0 || allowedToDownload) co_return;

  onDownloadPermissionRequest.Raise(sizeText);
  while (!allowedToDownload) {
    TellInfo("Awaiting download permission");
    co_await engine::NextFrame();
  }
}

Routine AddressableSceneLoader::Download(std::string scene) {
  loadingSceneName_ = scene;
  auto& operation = downloadOperationHandle_;
  if (loadMode == engine::LoadMode::Single) {
    operation = opening_ = Content::LoadScene(sceneAsset_, loadMode, !manualActivation);
    openingAsset_ = sceneAsset_;
  } else {
    operation = AddOnce();
  }
  // The scene that opens may end this component's own: whoever listens must hear of it all the
  // same.
  operation.Completion().WhenDone(
      [=, this, memory = engine::Hold(this)] { Finish(operation, scene); });
  co_await Watch(operation, scene);
}

/// What is there already, or on its way, isn't laid over itself. But the person's way there is his
/// alone: whoever gives this one up would end it.
engine::ContentLoad<AddressableSceneLoader::SceneInstance> AddressableSceneLoader::AddOnce() const {
  if (sceneAsset_ == openingAsset_ && !IsOpening() && IsThere(opening_)) return opening_;
  static std::map<std::string, engine::ContentLoad<SceneInstance>> added;
  auto& operation = added[sceneAsset_];
  if (!IsThere(operation)) {
    operation = Content::LoadScene(sceneAsset_, loadMode, !manualActivation);
  }
  return operation;
}

bool AddressableSceneLoader::IsThere(const engine::ContentLoad<SceneInstance>& operation) {
  if (!operation.IsValid() || !operation.IsDone()) return operation.IsValid();
  const auto* instance = operation.ResultAs<SceneInstance>();
  return instance && instance->GetScene().IsValid();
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
  OnDownloadFinished.Raise(scene);
  OnSceneDownloadFinishedGlobal.Raise(scene);
  if (loadMode == engine::LoadMode::Additive) loadRoutine_.Stop();

  if (hasFailed) {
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
  if (manualActivation || isHeld) {
    StartRoutine(ActivateWhenAllowed(instance));
    return;
  }
  if (loadMode == engine::LoadMode::Single) {
    const auto folder = openingAsset_.find("/scenes/");
    if (folder != openingAsset_.npos) space_ = openingAsset_.substr(0, folder);
    LogInfo("[AddressableSceneLoader] Loaded scene in Single Mode. loadedScenesCount = " +
            std::to_string(Scenes::All().size()));
  }
  Scenes::SetActive(instance.GetScene());
}

void AddressableSceneLoader::ActivateSceneManually() {
  LogInfo("[AddressableSceneLoader] Scene activation allowed manually", this);
  manualSceneActivationAllowed_ = true;
}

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
  if (!operation.IsValid()) {
    return LogWarning(std::string(kWho) + ": downloadOperationHandle is not valid", this);
  }
  if (operation.IsDone()) {
    return LogWarning(std::string(kWho) + ": downloadOperationHandle is already done", this);
  }
  LogWarning(kWho, this);
  const std::string text = "Downloading " + loadingSceneName_ + " has been canceled";
  OnProgressInfo.Raise(text);
  OnSceneLoadFailedGlobal.Raise(text);
  operation.Release();
}

void AddressableSceneLoader::CancelAllDownloadOperations() {
  engine::Foreign::Acts() ? CancelAllLoads() : OnAllDownloadsCancelRequested.Raise();
}

void AddressableSceneLoader::CancelAllLoads() {
  for (auto* loader : engine::FindAllInScenes<AddressableSceneLoader>()) {
    if (!engine::Foreign::Acts() || engine::Foreign::Is(*loader)) loader->CancelLoad();
  }
  if (engine::Foreign::Acts()) return;
  LetSpacesWait();
  // Or two spaces that lead to each other would keep whoever is slow to find another way.
  spacesWait_ = std::min(2 * spacesWait_, 60.0);
  for (const auto* kept : Scenes::Kept().Roots()) {
    for (auto* loader : kept->GetAllDownwards<AddressableSceneLoader>()) loader->CancelLoad();
  }
  if (!IsOpening()) return;
  const std::string text =
      "Downloading " + openingAsset_.substr(openingAsset_.rfind('/') + 1) + " has been canceled";
  opening_.Release();  // its loader has gone, or is switched off
  OnSceneLoadFailedGlobal.Raise(text);
}

void AddressableSceneLoader::CancelLoad() {
  const auto& download = downloadOperationHandle_;
  if (download.IsValid() && !download.IsDone()) return CancelDownloadOperation();
  if (!isLoading_) return;
  loadRoutine_.Stop();
  OnSceneLoadFailedGlobal.Raise("Downloading " + loadingSceneName_ + " has been canceled");
}

void AddressableSceneLoader::TellInfo(const std::string& text) {
  OnProgressInfo.Raise(text);
  OnSceneLoadProgressInfoGlobal.Raise(text);
}

void AddressableSceneLoader::LetSpacesWait() {
  spacesWaitUntil_ = engine::Clock::UnscaledNow() + spacesWait_;
}

void AddressableSceneLoader::TellFailure(const std::string& text) {
  GetSpaceAlias::isOutdated = true;
  if (engine::Foreign::Is(*this)) LetSpacesWait();
  OnLoadFailure.Raise(text);
  OnSceneLoadFailedGlobal.Raise(text);
  OnSceneUnavailableGlobal.Raise(text);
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

std::string AddressableSceneLoader::BytesToString(std::int64_t byteCount) {
  constexpr const char* kUnits[] = {"B", "KB", "MB", "GB", "TB", "PB", "EB"};
  double value = std::abs(static_cast<double>(byteCount));
  int unit = 0;
  for (; value >= 1024; ++unit) value /= 1024;
  value = std::copysign(std::nearbyint(value * 10) / 10, static_cast<double>(byteCount));
  return FormatNumber(value, "", engine::Culture::Current()) + kUnits[unit];
}

}  // namespace zevrin::content

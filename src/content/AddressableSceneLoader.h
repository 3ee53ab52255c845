#pragma once
#include <chrono>
#include <optional>
#include <string>

#include "content/LoadAllCatalogs.h"
#include "engine/content/ContentReference.h"
#include "engine/scene/Scene.h"

namespace zevrin::content {

/// The way into every space: finds the catalog that has a scene, asks whether as much may be
/// downloaded, fetches and opens it. It loads one scene at a time.
///
/// Whose wish for a space counts, PersonsWay says. Scenes that are added to the open ones are no
/// matter of that, and such a load ends with its loader. Of a space's loaders it leads to spaces
/// and the city map only. At times these must wait: then what one adds, or wishes as it starts,
/// comes later, and what it wishes otherwise doesn't come.
///
/// What it tells comes twice: from the component, and for everybody in the events that end in
/// "Global". A load ends in either OnLoadSuccess or OnLoadFailure, unless it is cancelled or
/// another takes its place.
class AddressableSceneLoader : public engine::Component {
 public:
  using SceneInstance = engine::SceneLoading;

  std::string defaultSceneName;
  engine::ContentReference defaultSceneAssetReference;  // counts when there is no name
  bool loadOnStart = false;
  engine::LoadMode loadMode = engine::LoadMode::Single;
  std::string customCatalogPath;  // has the scenes that no loaded catalog knows
  bool allowedToDownload = true;  // otherwise it asks, until AllowDownload() is called
  bool manualActivation = false;  // a loaded scene opens with ActivateSceneManually()

  engine::Event<std::string> OnStartLoading;    // "Rooftop is loading"
  engine::Event<std::string> OnSizeDiscovered;  // "1.5MB", or "CACHE" when nothing is missing
  engine::Event<float> OnProgressUpdate;        // 0 to 1
  engine::Event<std::string> OnProgressInfo;
  engine::Event<std::string> OnLoadFailure;  // why
  engine::Event<std::string> OnDownloadFinished;
  engine::Event<SceneInstance> OnLoadSuccess;
  engine::Event<std::string> onDownloadPermissionRequest;  // how much it is

  inline static engine::Event<std::string> OnSceneLoadStartedGlobal;  // the name alone
  inline static engine::Event<std::string> OnSceneSizeDiscoveredGlobal;
  inline static engine::Event<float> OnSceneLoadProgressUpdateGlobal;
  inline static engine::Event<std::string> OnSceneLoadProgressInfoGlobal;
  inline static engine::Event<std::string> OnSceneLoadFailedGlobal;   // also after a cancel
  inline static engine::Event<std::string> OnSceneUnavailableGlobal;  // a space, not cancelled
  inline static engine::Event<std::string> OnSceneDownloadFinishedGlobal;
  inline static engine::Event<SceneInstance> OnSceneLoadSuccessGlobal;
  inline static engine::Event<> OnAllDownloadsCancelRequested;

  void LoadSceneAsync(const std::string& sceneName);
  void LoadDefaultSceneAsync();
  void LoadNextSceneAsync();
  void LoadNexSceneAsync();  // old scenes call it so
  void ReloadCurrentSceneByName();
  void SetSceneName(const std::string& name) { defaultSceneName = name; }

  void AllowDownload() { allowedToDownload = true; }
  void ActivateSceneManually();
  /// Reaches a load only once its catalog, size and permission are there.
  void CancelDownloadOperation();
  void CancelAllDownloadOperations();  // anybody's
  /// Ends anybody's load, however far it has come. What a space adds goes on if the person has just
  /// been on his way elsewhere.
  void CancelAllLoads();
  /// Somebody wishes for another space.
  void GiveWay() { loadRoutine_.Stop(); }

  void ClearCache();
  void ReportCachePath();

  bool isLoading() const { return isLoading_; }
  const std::string& loadingSceneName() const { return loadingSceneName_; }
  const engine::ContentLoad<SceneInstance>& OperationHandle() const {
    return downloadOperationHandle_;
  }

  /// "1.5KB", as the person's language writes numbers.
  static std::string BytesToString(std::int64_t byteCount);

 protected:
  void WhenStarted() override;
  void WhenDisabled() override;
  void WhenDestroyed() override;

 private:
  void Start(const std::string& request, const std::string& scene);
  bool MaySpaceLoad() const;
  void Begin(const std::string& scene, bool isHisWish);
  engine::Routine BeginLater(std::string scene);
  engine::Routine Load(std::string scene, bool mayBeElsewhere);
  void Announce(const std::string& scene);
  void AnnounceForSpace(const std::string& listedName);
  engine::Routine MakeKnown(std::string scene, bool mayBeElsewhere);
  engine::Routine MakeKnown(std::string scene);
  engine::Routine WaitForSpaces();
  engine::Routine LoadCatalog(std::string path, std::string scene);
  engine::Routine EstimateSize(std::string scene);
  engine::Routine Download(std::string scene);
  engine::ContentLoad<SceneInstance> AddOnce() const;
  engine::Routine Watch(engine::ContentOperation operation, std::string loadedScene = {});
  engine::Routine ActivateWhenAllowed(SceneInstance instance);
  engine::Routine ClearWhenReady();

  void CancelLoad();
  void Finish(engine::ContentLoad<SceneInstance> operation, const std::string& scene);
  void Succeed(const SceneInstance& instance, const std::string& scene);
  void TellInfo(const std::string& text);
  void TellFailure(const std::string& text);
  void TellEnd(const std::string& text);

  bool isStarting_ = false;
  bool isLoading_ = false;
  bool isOpening_ = false;  // what it loads, which outlives it from then on
  bool manualSceneActivationAllowed_ = false;
  std::string loadingSceneName_;
  std::optional<std::string> announced_;
  std::string sceneAsset_;  // of several that are called so the one that is meant
  std::chrono::system_clock::time_point startLoadTime_;
  engine::RunningRoutine waiting_;
  engine::RunningRoutine loadRoutine_;
  engine::ContentLoad<SceneInstance> downloadOperationHandle_;
};
BOOST_DESCRIBE_STRUCT(AddressableSceneLoader, (),
                      (defaultSceneName, defaultSceneAssetReference, loadOnStart, customCatalogPath,
                       allowedToDownload, manualActivation, OnStartLoading, OnSizeDiscovered,
                       OnProgressUpdate, OnProgressInfo, OnLoadFailure, OnDownloadFinished,
                       OnLoadSuccess, onDownloadPermissionRequest, LoadSceneAsync,
                       LoadDefaultSceneAsync, LoadNextSceneAsync, LoadNexSceneAsync,
                       ReloadCurrentSceneByName, SetSceneName, AllowDownload, ActivateSceneManually,
                       CancelDownloadOperation, CancelAllDownloadOperations, CancelAllLoads,
                       ClearCache, ReportCachePath))

}  // namespace zevrin::content

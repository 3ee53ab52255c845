/*
 * Loads content catalogs and reports the scenes in them through events. A relative path is put
 * behind the load root and then goes the same way as an absolute one, ending in TakeCatalog, which
 * looks for new scenes and then reports the end. Scenes of the catalog that content starts with
 * take another route, through FindScenesInLocator. Loads and checks may outlast the component, so
 * callbacks that need it hold a Ref and test it first.
 */
#include "content/LoadAddressableCatalog.h"

#include <algorithm>

#include "content/AddressablesConfig.h"
#include "content/AddressablesLoadPathObject.h"
#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::content {

using engine::Content;
using engine::ContentKind;
using engine::Format;
using engine::LogInfo;
using engine::LogWarning;

namespace {

std::string WithSlash(const std::string& path) {
  // "a/b" becomes "/a/b", while a path that begins with either kind of slash stays as it is.
  return path.starts_with('/') || path.starts_with('\\') ? path : '/' + path;
}

}  // namespace

void LoadAddressableCatalog::WhenCreated() {
  const std::string root = GetConfigLoadPath();
  // The root is announced even if initializeOnAwake is off and no scenes are looked for.
  OnLoadPathRootChanged.Raise(root);
  LogInfo("[LoadAddressableCatalog] Awake. loadPathRoot: " + root, this);
  if (!initializeOnAwake) return;
  LogInfo("[LoadAddressableCatalog] Addressables.Initialize", this);
  DiscoverScenesDefault();
}

std::string LoadAddressableCatalog::GetConfigLoadPath() const {
  return AddressablesLoadPathObject::LoadPathURL();
}
std::string LoadAddressableCatalog::GetConfigBaseURLPath() const {
  return AddressablesLoadPathObject::BaseURL();
}
void LoadAddressableCatalog::SetBaseURL(const std::string& newBaseURL) {
  AddressablesConfig::SetBaseURL(newBaseURL);
}

std::string LoadAddressableCatalog::loadPath() const {
  // The override counts for this component alone, and an empty one brings the configured root
  // back.
  return loadPathRootOverride_.empty() ? GetConfigLoadPath() : loadPathRootOverride_;
}

void LoadAddressableCatalog::OverrideLoadPathRoot(const std::string& overridePath) {
  loadPathRootOverride_ = overridePath;
  LogInfo("[LoadAddressableCatalog] OverrideLoadPathRoot " + overridePath, this);
  OnLoadPathRootChanged.Raise(overridePath);
}

void LoadAddressableCatalog::LoadFrom(const std::string& url) {
  if (AddressableCatalogLoader::IsAbsoluteUrl(url)) return LoadFromAbsolutePath(url);
  LoadFromRelativePath(url);
}

void LoadAddressableCatalog::LoadFromRelativePath(const std::string& localPath) {
  LogInfo("LoadFromRelativePath. base loadPath:" + loadPath() +
          ", relativePath:" + WithSlash(localPath));
  // Nobody waits for the task here; the outcome arrives through the events.
  LoadFromRelativePathAsync(localPath).Forget();
}

engine::Task<> LoadAddressableCatalog::LoadFromRelativePathAsync(std::string localPath) {
  return LoadFromAbsolutePathAsync(loadPath() + WithSlash(localPath));
}

engine::Task<> LoadAddressableCatalog::LoadFromAbsolutePathAsync(std::string path) {
  LogInfo("[LoadAddressableCatalog] Load from " + path, this);
  const engine::Ref self(this);
  if (!AddressableCatalogLoader::MayLoad(*this, path)) {
    // A refused load ends like a failed one: the missing locator is logged and completion is
    // raised, both before this method returns. The caller still gets a task to wait for.
    TakeCatalog(path, nullptr);
    return engine::NextFrame();
  }
  return AddressableCatalogLoader::LoadFromAbsolutePath(
      path,
      [=](const Locator& locator) {
        if (self) self->TakeCatalog(path, locator);
      },
      [=](float progress) {
        // The progress is a fraction, so 0.25 is shown as "25%" after the path.
        if (self) self->OnCatalogLoadingProgress.Raise(Format("{0} - {1}%", path, progress * 100));
      });
}

// What is thrown during discovery, be it by a listener, is logged here so that completion is
// raised regardless. That event therefore marks the end of a load, not its success.
void LoadAddressableCatalog::TakeCatalog(const std::string& path, const Locator& locator) {
  try {
    DiscoverNewScenes(path, locator);
  } catch (const std::exception& failure) {
    engine::LogError(Format("[LoadAddressableCatalog] Exception: {0}", failure.what()), this);
  }
  OnCatalogLoadingCompleted.Raise(true);
}

void LoadAddressableCatalog::DiscoverNewScenes(const std::string& path, const Locator& locator) {
  if (!locator) {
    return engine::LogError(
        "[LoadAddressableCatalog] Loading '" + path + "' resulted in Null locator", this);
  }
  LogInfo("[LoadAddressableCatalog] Loaded " + path, this);
  std::vector<std::string> scenes;
  for (const auto& [key, asset, kind] : locator->Locations()) {
    LogInfo(Format("[LoadAddressableCatalog] Key: {0}", key), this);
    if (debugLogCatalogContent) {
      LogInfo(Format("[LoadAddressableCatalog] Found key: {0}, Path: {1} ({2})", key, asset,
                     engine::ToText(kind)));
    }
    // The list belongs to the component and grows over all its loads. If one catalog has the
    // scenes A and B and the next has B and C, the second load reports C alone. Keys of other
    // kinds are remembered as well, since the kind is checked only afterwards.
    if (std::ranges::find(assetKeysDiscovered, key) != assetKeysDiscovered.end()) continue;
    assetKeysDiscovered.push_back(key);
    if (kind != ContentKind::Scene) continue;
    LogInfo("Scene found: " + key);
    scenes.push_back(key);
  }
  // Listeners are called only after the walk through the catalog, when all its keys are already
  // remembered. One that starts another load thus can't disturb the loop above.
  for (const auto& scene : scenes) {
    LogInfo("[LoadAddressableCatalog] Scene found: " + scene);
    Report(scene);
  }
  LogInfo(Format("[LoadAddressableCatalog] Found {0} scenes in {1}", scenes.size(), path));
}

void LoadAddressableCatalog::Report(const std::string& sceneKey) {
  // Without a slash, rfind returns npos, and adding 1 wraps it to 0, so the whole key is kept.
  // "spaces/Gallery/Hall" becomes "Hall", and "Hall" stays "Hall".
  OnSceneKeyDiscovered.Raise(simplifyKeysNames ? sceneKey.substr(sceneKey.rfind('/') + 1)
                                               : sceneKey);
}

void LoadAddressableCatalog::DiscoverScenesDefault() {
  const auto start = Content::Start();
  const engine::Ref self(this);
  // The locator is logged even if the component is gone by then; only the search for scenes needs
  // it.
  start.Completion().WhenDone([=] {
    const Locator& locator = start.Result();
    LogInfo("[LoadAddressableCatalog] ResourceLocator: " + locator->address);
    if (self) self->FindScenesInLocator(locator);
  });
}

// Neither reads nor fills assetKeysDiscovered, so each call reports every scene of the locator,
// and a later load may report the same key again. The callback is optional and gets the full key,
// before the event gets the one that Report may shorten.
void LoadAddressableCatalog::FindScenesInLocator(
    const Locator& locator, const std::function<void(const std::string&)>& callback) {
  const auto scenes = ExtractScenesFromLocator(locator);
  LogInfo(Format("[LoadAddressableCatalog] Found {0} scenes in locator {1}", scenes.size(),
                 locator->address));
  for (const auto& scene : scenes) {
    if (callback) callback(scene);
    Report(scene);
  }
}

// Keeps the order of the catalog, and a key that is listed twice as a scene comes twice.
std::vector<std::string> LoadAddressableCatalog::ExtractScenesFromLocator(const Locator& locator) {
  std::vector<std::string> scenes;
  for (const auto& location : locator->Locations()) {
    if (location.kind == ContentKind::Scene) scenes.push_back(location.key);
  }
  return scenes;
}

void LoadAddressableCatalog::LogLocationKeys() {
  std::vector<std::string> seen;
  for (const auto& catalog : Content::Catalogs()) {
    for (const auto& location : catalog->Locations()) {
      // A key that several catalogs share is logged once, where it first occurs.
      if (std::ranges::find(seen, location.key) != seen.end()) continue;
      seen.push_back(location.key);
      LogInfo(Format("Asset Key: {0}", location.key));
    }
  }
}

void LoadAddressableCatalog::ClearResourceLocators() {
  Content::ForgetCatalogs();
}

void LoadAddressableCatalog::CheckForCatalogUpdates() {
  const auto check = Content::FindUpdates();
  const engine::Ref self(this);
  check.Completion().WhenDone([=] {
    if (!check.Error().empty()) return LogWarning("CheckForCatalogUpdates failed");
    const auto& outdated = check.Result();
    LogInfo("CheckForCatalogUpdates: " + std::to_string(outdated.size()) + " updates found");
    for (const auto& catalog : outdated) LogInfo(catalog->address + " needs an update");
    // An update begins only if something is outdated and the component still exists. The findings
    // above are logged either way.
    if (self && !outdated.empty()) self->UpdateCatalogs();
  });
}

void LoadAddressableCatalog::UpdateCatalogs() {
  LogInfo("UpdateCatalogs");
  const auto update = Content::Update();
  // Uses nothing of the component, so it needs no Ref, and the result is logged even after the
  // component has gone.
  update.Completion().WhenDone([=] {
    if (!update.Error().empty()) return LogWarning("UpdateCatalogs failed");
    LogInfo("UpdateCatalogs completed. Updated count: " + std::to_string(update.Result().size()) +
            " bytes: " + std::to_string(update.ReceivedOctets()));
  });
}

}  // namespace zevrin::content

/*
 * Fetches content catalogs and remembers them by address for the rest of the run. LoadFrom turns a
 * path into an address; LoadFromAbsolutePath then answers from what is loaded, joins a load that
 * is running, or starts LoadCatalogInternal, which asks the host with a HEAD request before it
 * loads. The static methods share one State. AddressOf must build an address by the same steps as
 * a load does, or HasGone would look under another key.
 */
#include "content/AddressableCatalogLoader.h"

#include <set>

#include "content/AddressablesConfig.h"
#include "content/AddressablesLoadPathObject.h"
#include "content/LoadAllCatalogs.h"
#include "engine/core/Console.h"
#include "engine/scene/Foreign.h"
#include "engine/text/Texts.h"
#include "engine/web/Address.h"

namespace zevrin::content {

using engine::LogInfo;
using engine::LogWarning;
using engine::Task;
using Locator = AddressableCatalogLoader::Locator;

namespace {

// Both maps are keyed by the address that was asked for, even when the usual host has answered in
// its place, while gone holds the addresses that were really checked.
struct State {
  std::map<std::string, Locator> loaded;
  std::map<std::string, Task<Locator>> loading;
  std::set<std::string> gone;
};

// Made at first use and never freed, so a task that ends while the program shuts down still finds
// it.
State& Shared() {
  static auto* state = new State;
  return *state;
}

Task<engine::WebResult> CheckUrlAsync(std::string url) {
  engine::WebRequest request("HEAD", url);
  request.Send();
  co_await request.Completion();
  constexpr int kNotFound = 404, kGone = 410;
  // Each check starts from a clean slate, so an address that has come back, or whose host just
  // didn't answer, no longer counts as gone.
  Shared().gone.erase(url);
  if (request.Status() == kNotFound || request.Status() == kGone) Shared().gone.insert(url);
  co_return request.Result();
}

// Whoever has chosen another host finds the usual one when that has gone.
bool GoToUsualHost(std::string& path) {
  // Taken before isOverrideDead is set, because the same call gives the usual host afterwards. The
  // slash in the comparison keeps out a host whose name merely begins alike.
  const std::string other = AddressablesLoadPathObject::LoadPathURL();
  if (!AddressablesLoadPathObject::IsOverridden() || !path.starts_with(other + '/')) return false;
  LogWarning("[AddressableCatalogLoader] " + AddressablesLoadPathObject::BaseURL() +
             " doesn't answer, so content comes from the usual host");
  AddressablesLoadPathObject::isOverrideDead = true;
  path.replace(0, other.size(), AddressablesLoadPathObject::LoadPathURL());
  return true;
}

// None when it can't be had.
Task<Locator> LoadCatalogInternal(std::string path,
                                  AddressableCatalogLoader::Progressed callbackOnProgress) {
  engine::WebResult result = co_await CheckUrlAsync(path);
  // Only a host that can't be reached is replaced. One that answers with an error has spoken, and
  // its answer stands.
  if (result == engine::WebResult::ConnectionError && GoToUsualHost(path)) {
    result = co_await CheckUrlAsync(path);
  }
  if (result != engine::WebResult::Success) {
    LogWarning("[AddressableCatalogLoader] LoadFromAbsolutePath failed: " + path +
               " is not accessible");
    co_return nullptr;
  }
  const auto load = engine::Content::LoadCatalog(path, AddressableCatalogLoader::PlaceOf(path));
  const auto tellProgress = [&] {
    if (callbackOnProgress) callbackOnProgress(load.Progress());
  };
  while (!load.IsDone()) {
    tellProgress();
    co_await engine::NextFrame();
  }
  // The loop tells nothing once the load is done, so the final progress is told here.
  tellProgress();
  if (load.Status() != engine::TaskStatus::Succeeded) {
    LogWarning("[AddressableCatalogLoader] Failed to load catalog from " + path + ": " +
               load.Error());
    co_return nullptr;
  }
  LogInfo("[AddressableCatalogLoader] Successfully loaded catalog from " + path);
  co_return load.Result();
}

std::string WithoutLegacyFolder(const std::string& url) {
  return engine::Replace(url, "External/", "");
}

}  // namespace

// One slash is enough: "C:/spaces" counts as absolute, "spaces/Rooftop" doesn't.
bool AddressableCatalogLoader::IsAbsoluteUrl(std::string_view url) {
  return url.find(":/") != url.npos;
}

std::string AddressableCatalogLoader::AddressOf(const std::string& path) {
  const std::string trimmed = engine::Trim(path);
  return WithoutLegacyFolder(IsAbsoluteUrl(trimmed) ? trimmed
                                                    : AddressablesConfig::AddressOf(trimmed));
}

bool AddressableCatalogLoader::HasGone(const std::string& path) {
  return Shared().gone.contains(AddressOf(path));
}

std::string AddressableCatalogLoader::PlaceOf(const std::string& address) {
  // The query goes first, since a slash in it would be taken for the last one of the path. Then
  // "spaces/Rooftop/catalog.json?v=2" on the usual host loses its file name and its host and
  // leaves "spaces/Rooftop".
  const auto catalog = engine::WithoutQuery(address);
  const std::string place(catalog.substr(0, catalog.rfind('/')));
  const std::string host = AddressablesConfig::AddressOf("/");
  return place.starts_with(host) ? place.substr(host.size()) : place;
}

bool AddressableCatalogLoader::MayLoad(const engine::Component& asking, const std::string& path) {
  // A relative path passes because LoadFrom puts it below the load path. An absolute one from a
  // downloaded space must match a listed address exactly, as nothing is trimmed here.
  if (!engine::Foreign::Is(asking) || !IsAbsoluteUrl(path)) return true;
  const auto isThere = [&](const auto& space) { return space.second == path; };
  return path.starts_with(AddressablesLoadPathObject::LoadPathURL() + '/') ||
         std::ranges::any_of(LoadAllCatalogs::sceneCatalogs, isThere);
}

const std::map<std::string, Locator>& AddressableCatalogLoader::LoadedCatalogs() {
  return Shared().loaded;
}

Task<> AddressableCatalogLoader::LoadFrom(std::string path, Completed callbackOnComplete,
                                          Progressed callbackOnProgress, bool forceReload) {
  path = engine::Trim(path);
  // An empty path ends the task without a call to callbackOnComplete.
  if (path.empty()) {
    engine::LogError("[AddressableCatalogLoader] URL is null or empty.");
    co_return;
  }
  if (IsAbsoluteUrl(path)) {
    LogInfo("[AddressableCatalogLoader] Loading from absolute URL: " + path);
  } else {
    path = AddressablesConfig::AddressOf(path);
    LogInfo("[AddressableCatalogLoader] Loading from relative URL: " + path);
  }
  co_await LoadFromAbsolutePath(path, callbackOnComplete, callbackOnProgress, forceReload);
}

Task<> AddressableCatalogLoader::LoadFromAbsolutePath(std::string path,
                                                      Completed callbackOnComplete,
                                                      Progressed callbackOnProgress,
                                                      bool forceReload) {
  // Done before the maps are searched, so that both spellings of an address share one entry.
  if (const auto present = WithoutLegacyFolder(path); present != path) {
    LogWarning("[LoadAllCatalogs] Catalog path " + path +
               " contains /External, fixing legacy path");
    path = present;
  }
  auto& loaded = Shared().loaded;
  auto& loading = Shared().loading;
  const auto complete = [&](const Locator& locator) {
    if (callbackOnComplete) callbackOnComplete(locator);
  };
  if (const auto known = loaded.find(path); known != loaded.end() && !forceReload) {
    LogInfo("[AddressableCatalogLoader] Catalog " + path + " is already loaded.");
    co_return complete(known->second);
  }
  // forceReload passes over what is loaded, but still joins a load under way. Whoever joins hears
  // of the end only, not of the progress.
  if (const auto running = loading.find(path); running != loading.end()) {
    LogInfo("[AddressableCatalogLoader] Catalog " + path + " is already being loaded.");
    co_return complete(co_await Task(running->second));
  }
  const Task<Locator> load = LoadCatalogInternal(path, callbackOnProgress);
  // Entered before WhenDone is attached: were it the other way round, a load that ends at once
  // would be erased first and then stay in the map for good.
  loading[path] = load;
  load.WhenDone([path] { Shared().loading.erase(path); });
  const Locator locator = co_await load;
  // A failure stores nothing, so the next request tries again. After a failed forced reload the
  // earlier catalog stays in the map.
  if (locator) {
    loaded[path] = locator;
    LogInfo("[AddressableCatalogLoader] Catalog " + path + " loaded successfully.");
    OnCatalogLoaded.Raise(locator);
  }
  complete(locator);
}

}  // namespace zevrin::content

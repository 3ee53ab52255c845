#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/content/Content.h"
#include "engine/scene/Event.h"

namespace zevrin::content {

/// Loads catalogs, each once in a run: who asks for one that is on its way waits with the others.
class AddressableCatalogLoader {
 public:
  using Locator = engine::Content::Catalog;
  /// Gets the catalog, or none when it can't be had.
  using Completed = std::function<void(const Locator&)>;
  using Progressed = std::function<void(float)>;

  inline static engine::Event<Locator> OnCatalogLoaded;

  /// From an address, or a path below the load path (see AddressablesLoadPathObject).
  static engine::Task<> LoadFrom(std::string path, Completed callbackOnComplete = {},
                                 Progressed callbackOnProgress = {}, bool forceReload = false);
  static engine::Task<> LoadFromAbsolutePath(std::string path, Completed callbackOnComplete = {},
                                             Progressed callbackOnProgress = {},
                                             bool forceReload = false);
  static bool IsAbsoluteUrl(std::string_view url);
  /// Where LoadFrom() finds the catalog of a path.
  static std::string AddressOf(const std::string& path);
  /// Whether its host said, when last asked, that there is none.
  static bool HasGone(const std::string& path);
  /// On the usual host "spaces/Rooftop", on another one its whole address.
  static std::string PlaceOf(const std::string& address);

  /// A downloaded space leads only to content of its world: what lies on the usual host, or what
  /// the backend lists.
  static bool MayLoad(const engine::Component& asking, const std::string& path);

  /// By address.
  static const std::map<std::string, Locator>& LoadedCatalogs();
};

}  // namespace zevrin::content

#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/ContentCatalog.h"
#include "engine/content/ContentOperation.h"
#include "engine/scene/Scene.h"

namespace engine {

class Transform;

/// Scenes, templates and assets that may have to be fetched first. They are found by key in
/// catalogs, and what has been fetched once is kept (see DownloadCache). Main thread only.
///
///   co_await Content::LoadCatalog(address).Completion();
///   const auto scene = Content::LoadScene("Rooftop");
class Content {
 public:
  using Catalog = std::shared_ptr<const ContentCatalog>;

  /// Makes the program's own scenes and templates known, in a catalog without address. May be
  /// called again.
  static ContentLoad<Catalog> Start();
  static bool HasStarted();

  /// In order of loading. Of those that know a key the first counts.
  static const std::vector<Catalog>& Catalogs();
  static void ForgetCatalogs();
  /// Takes the place of one that was read from the same address. See ContentCatalog::place.
  static ContentLoad<Catalog> LoadCatalog(std::string address, std::string place = "");
  /// The catalogs that have changed where they come from; Update() puts them in place as well.
  static ContentLoad<std::vector<Catalog>> FindUpdates();
  static ContentLoad<std::vector<Catalog>> Update();

  /// All that a key means, in any catalog.
  static std::vector<ContentLocation> Find(std::string_view key,
                                           std::optional<ContentKind> kind = {});

  /// How many octets must be fetched before a key can be loaded.
  static ContentLoad<std::uint64_t> DownloadSize(std::string key);

  /// Opens a scene, see Scenes::Load(). One that is not to be activated yet is done before it
  /// opens. In single mode the content of the spaces that one leaves is given up, unless what
  /// Load() or Instantiate() made of it is still there.
  static ContentLoad<SceneLoading> LoadScene(std::string key, LoadMode mode = LoadMode::Single,
                                             bool activate = true);
  /// A template, which is a SceneObject, or another asset. What a component of a downloaded space
  /// gets is foreign as well, see Foreign.
  static ContentLoad<Ref<Object>> Load(std::string key, bool isForeign = false);
  /// A copy of a template in its own place, below the parent if there is one. `change` comes before
  /// its callbacks.
  using Change = std::function<void(SceneObject&)>;
  static ContentLoad<Ref<SceneObject>> Instantiate(std::string key, Transform* parent = nullptr,
                                                   bool isForeign = false, Change change = {});

  /// What stands in braces in a text, "{Settings.Host}/rooms", is replaced by what it means now.
  static void SetProperty(std::string name, std::function<std::string()> value);
  static std::string Resolve(std::string_view text);
};

}  // namespace engine

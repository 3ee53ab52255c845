#pragma once
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/ContentCatalog.h"
#include "engine/loop/Task.h"

namespace engine {

class SceneObject;

/// A folder of scenes, templates and assets in one file, which needs no catalog:
/// {"name": "lamp", "files": {"templates/lampscene.json": "<Base64>"}}. Once it is open, they are
/// found among the assets below "bundles/lamp", so no bundle takes the place of anything else.
class Bundle {
 public:
  /// The octets of a bundle that has the folder's name. Files at its top are left out.
  static std::string Pack(const std::filesystem::path& folder);
  /// Another thread reads and unpacks it, for as long as the space is open that acts. Fails with
  /// std::runtime_error for what can't be a bundle.
  static Task<Bundle> Open(std::filesystem::path file);
  static Task<Bundle> Unpack(std::string octets);

  /// Asset keys, in order of their names.
  std::vector<std::string> ScenePaths() const;
  /// All but the scenes.
  void LoadAllAssets() const;
  /// By the name of its file; none if there is none.
  SceneObject* FindTemplate(std::string_view name) const;

 private:
  template <class Read>
  static Task<Bundle> OpenWhenRead(std::uint64_t size, Read read);

  std::vector<ContentLocation> locations_;
};

}  // namespace engine

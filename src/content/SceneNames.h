#pragma once
#include <stdexcept>
#include <string>

namespace zevrin::content {

/// No catalog has a scene of that name.
struct UnknownScene : std::runtime_error {
  explicit UnknownScene(const std::string& scene);
};

/// Which scene a name means, and what one is called. Spaces may call theirs as they like.
class SceneNames {
 public:
  /// The asset key in the loaded catalogs, or none. `listed`: where the list of spaces has the
  /// catalog for that name.
  static std::string Find(const std::string& scene, bool isAskedBySpace, const std::string& listed);
  /// "Inn/Cellar" is the scene Cellar of the space Inn, whatever others call theirs. Answers with
  /// that space's catalog, or none where a scene's name stands alone.
  static std::string CatalogOfSpace(const std::string& scene);
  /// The first space that the backend lists; none if it lists nothing.
  static std::string First();

  /// What the program's screens call the place of an asset key: no word is of a space's choosing.
  static std::string Listed(const std::string& sceneAsset);
  /// By which somebody comes back to a scene of the open space. One that its catalog doesn't have,
  /// as that of a bundle, is entered by the space's own.
  static std::string ToComeBackTo(const std::string& scene);
};

}  // namespace zevrin::content

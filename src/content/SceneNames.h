#pragma once
#include <stdexcept>
#include <string>
#include <vector>

namespace zevrin::content {

/// There is no such place, or no more. One that only can't be had now is another matter.
struct NoSuchPlace : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// No catalog has a scene of that name.
struct UnknownScene : NoSuchPlace {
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
  /// The spaces that the backend lists for everybody, in its order.
  static std::vector<std::string> Offered();

  /// What the program's screens call the place of an asset key: no word is of a space's choosing.
  static std::string Listed(const std::string& sceneAsset);
  /// By which somebody comes back to a scene of the open space. One that its catalog doesn't have,
  /// as that of a bundle, is entered by the space's own.
  static std::string ToComeBackTo(const std::string& scene);
  /// By which another space or program finds it: a space's further ones are "Inn/Cellar" there.
  static std::string FromElsewhere(const std::string& scene);
};

}  // namespace zevrin::content

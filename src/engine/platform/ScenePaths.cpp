/*
 * Turns a path that a scene gives into a file it may use, or throws. It is joined to the scenes'
 * folder, its dots are resolved, and only then is it compared with the folders allowed:
 * "a/../../x" ends beside "files" and is refused. An absolute path replaces the folder in that
 * join and is judged the same way.
 */
#include "engine/platform/ScenePaths.h"

#include <stdexcept>

#include "engine/platform/Folders.h"

namespace engine {
namespace {

std::filesystem::path FilesOfScenes() {
  return std::filesystem::path(Folders::Persistent()) / "files";
}

bool LiesBelow(const std::filesystem::path& path, const std::filesystem::path& folder) {
  const auto below = path.lexically_relative(folder.lexically_normal());
  return !below.empty() && *below.begin() != "..";
}

std::filesystem::path Confined(const std::string& fromScene,
                               std::initializer_list<std::filesystem::path> folders) {
  const auto path = (FilesOfScenes() / fromScene).lexically_normal();
  // The system ends a path at its first zero, so it would open another file than the one compared
  // here.
  const bool isWhole = fromScene.find('\0') == std::string::npos;
  for (const auto& folder : folders) {
    if (isWhole && !folder.empty() && LiesBelow(path, folder)) return path;
  }
  throw std::invalid_argument("A scene can't use the file " + fromScene);
}

}  // namespace

std::filesystem::path PathToWrite(const std::string& fromScene) {
  return Confined(fromScene, {FilesOfScenes()});
}

std::filesystem::path PathToRead(const std::string& fromScene) {
  const auto path = Confined(fromScene, {FilesOfScenes(), Folders::Assets(), Folders::Cache()});
  const auto asset = (std::filesystem::path(Folders::Assets()) / fromScene).lexically_normal();
  // This path hasn't been through Confined, so it is held against its own folder before anything
  // looks for it.
  const bool isAsset = !exists(path) && LiesBelow(asset, Folders::Assets()) && exists(asset);
  return isAsset ? asset : path;
}

}  // namespace engine

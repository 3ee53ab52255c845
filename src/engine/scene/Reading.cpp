/*
 * Tells from asset keys and the file being read which space owns what.
 */
#include "engine/scene/Reading.h"

namespace engine {

std::string Reading::Folder() {
  return file_.empty() ? Acting::ForSpace().folder : FolderOfSpace(file_);
}

bool Reading::IsOthers(std::string_view key) {
  return key.starts_with("spaces/") && !key.starts_with(Folder() + '/');
}

std::string Reading::PlaceOfOwn(std::string_view key) {
  return Folder() + "//" + std::string(key);
}

// In "spaces/Rooftop/a.png" the second slash is at 14, so the first 14 characters are taken; with
// fewer slashes the whole key comes back.
std::string FolderOfSpace(std::string_view key) {
  return std::string(key.substr(0, key.find('/', key.find('/') + 1)));
}

}  // namespace engine

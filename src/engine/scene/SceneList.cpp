/*
 * Turns scene numbers into names and back by their place in the asset's list, asked for anew at
 * each call; without the asset the list is empty, so NameOf() throws and NumberOf() gives -1.
 */
#include "engine/scene/SceneList.h"

#include <algorithm>
#include <stdexcept>

namespace engine {

static const std::vector<std::string>& ListedScenes() {
  static const std::vector<std::string> none;
  const auto* list = Assets::Load<SceneList>("SceneList");
  return list ? list->scenes : none;
}

const std::string& SceneList::NameOf(int number) {
  const auto& scenes = ListedScenes();
  if (number < 0 || number >= std::ssize(scenes)) {
    throw std::out_of_range("no scene has the number " + std::to_string(number));
  }
  return scenes[static_cast<std::size_t>(number)];
}

// A name listed twice gives its first number.
int SceneList::NumberOf(const std::string& name) {
  const auto& scenes = ListedScenes();
  const auto found = std::ranges::find(scenes, name);
  return found == scenes.end() ? -1 : static_cast<int>(found - scenes.begin());
}

}  // namespace engine

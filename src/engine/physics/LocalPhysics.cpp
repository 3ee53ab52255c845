/*
 * Keeps a list of the scenes that have physics of their own and answers from it whether two
 * objects can meet.
 */
#include "engine/physics/LocalPhysics.h"

#include <algorithm>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

std::vector<Scene>& Apart() {
  static auto* scenes = new std::vector<Scene>;
  return *scenes;
}

// A scene in the list meets only itself; those outside it all share one physics.
bool SharePhysics(Scene a, Scene b) {
  return a == b ||
         std::ranges::none_of(Apart(), [&](Scene each) { return each == a || each == b; });
}

}  // namespace

void GiveOwnPhysics(Scene scene) {
  // Scenes that are no longer valid leave the list here, when the next one comes.
  std::erase_if(Apart(), [](Scene each) { return !each.IsValid(); });
  Apart().push_back(scene);
}

bool SharesPhysics(const SceneObject& a, const SceneObject& b) {
  return Apart().empty() || SharePhysics(a.GetScene(), b.GetScene());
}

bool SharesPhysicsWithActiveScene(const SceneObject& object) {
  return Apart().empty() || SharePhysics(object.GetScene(), Scenes::Active());
}

}  // namespace engine

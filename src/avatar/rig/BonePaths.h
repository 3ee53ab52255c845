#pragma once
#include <string>
#include <string_view>

#include "engine/scene/SceneObject.h"

namespace zevrin::avatar::rig {

/// Where models of the avatar service have a bone that hangs on the chest.
inline std::string BelowChest(const std::string& path) {
  return "Armature/Hips/Spine/Spine1/Spine2/" + path;
}
inline std::string HandPath(const std::string& side) {
  return BelowChest(side + "Shoulder/" + side + "Arm/" + side + "ForeArm/" + side + "Hand");
}

/// By its path, or else the first active object with the path's last name: models may nest their
/// bones differently. None if there is none.
inline engine::Transform* FindPathOrChild(const engine::Transform& root, std::string_view path) {
  if (auto* found = root.Find(path)) return found;
  const std::string_view name = path.substr(path.rfind('/') + 1);
  for (auto* bone : root.Owner().GetAllDownwards<engine::Transform>()) {
    if (bone->Owner().name == name) return bone;
  }
  return nullptr;
}

}  // namespace zevrin::avatar::rig

/*
 * Makes a skinned mesh follow another skeleton by matching bones by name. The bones below the
 * given root are collected first; then each bone of the reference is looked up among them, or
 * copied below the root if it isn't there. A bone that can't be placed is only logged, and the
 * call still returns true.
 */
#include "avatar/BoneTransfer.h"

#include <unordered_map>

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "ui/Extensions.h"

namespace zevrin::avatar {

using namespace engine;

namespace {

using BonesByName = std::unordered_map<std::string, Transform*>;

// Of several with one name the last counts.
void Collect(Transform& from, BonesByName& bones) {
  bones[from.Owner().name] = &from;
  for (Transform* child : from.Children()) Collect(*child, bones);
}

Transform* CopyBone(const Transform& bone, const Transform& rootBone, Object* context) {
  const Transform* parent = bone.Parent();
  // The parent's path from the root tells where the copy has to hang in the other skeleton.
  const std::string path = parent ? ui::GetPathRelative(*parent, rootBone.Owner().name) : "";
  Transform* place = rootBone.Find(path);
  if (path.empty() || !place) {
    LogWarning("not found " + path, context);
    return nullptr;
  }
  const std::string& name = bone.Owner().name;
  LogInfo("created new bone " + path + '/' + name, place);
  SceneObject& copy = Copy(bone.Owner(), place);
  // The copy takes the exact name of its model, since bones are matched by name.
  copy.name = name;
  return &copy.GetTransform();
}

}  // namespace

bool TransferBones(SkinnedMeshRenderer& targetSkin, const SkinnedMeshRenderer& skinReference,
                   Transform* rootBone) {
  if (!rootBone) {
    LogWarning("There is no root bone to hang " + skinReference.Describe() + " on", &targetSkin);
    return false;
  }
  BonesByName known;
  Collect(*rootBone, known);
  // A skinned mesh refers to its bones by index, so the list is as long as the reference's, and a
  // missing bone leaves an empty place instead of moving the later ones up.
  std::vector<Ref<Transform>> bones(skinReference.bones.size());
  for (std::size_t i = 0; i < bones.size(); ++i) {
    const Transform* bone = skinReference.bones[i].Get();
    if (!bone) {
      constexpr char kText[] =
          "targetSkin.bones[{0}]==null. Do not delete the old bones before the skinned mesh is "
          "processed!";
      LogWarning(Format(kText, i), &targetSkin);
      continue;
    }
    const auto found = known.find(bone->Owner().name);
    bones[i] = found != known.end() ? found->second : CopyBone(*bone, *rootBone, &targetSkin);
  }
  targetSkin.bones = std::move(bones);
  const Transform* root = skinReference.rootBone.Get();
  const auto newRoot = known.find(root ? root->Owner().name : "");
  // If no bone has that name, the target keeps the root bone that it had.
  if (newRoot != known.end()) targetSkin.rootBone = newRoot->second;
  return true;
}

}  // namespace zevrin::avatar

/*
 * Times how long Animator::StepAll takes for a crowd whose size is the benchmark's argument. The
 * avatars share one controller with a single looping walk clip, and each has its own bones.
 * Building the scene and ending it both stay outside the timed loop.
 */
#include <benchmark/benchmark.h>

#include "engine/animation/AnimationTypes.h"
#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneTypes.h"

namespace engine {
namespace {

AnimationClip& MakeWalk(const std::vector<std::string>& bones) {
  auto& clip = Assets::Make<AnimationClip>("Walk");
  clip.loop = clip.human = true;
  for (const auto& bone : bones) {
    // The path is the bare bone name. MoveACrowd names the bone objects from the same list, so a
    // bone added there gets both its object and its track.
    clip.tracks.push_back({.path = bone,
                           .times = {0, 0.25f, 0.5f, 0.75f},
                           .rotation = {Quaternion::identity, Quaternion::Euler(20, 0, 0),
                                        Quaternion::identity, Quaternion::Euler(-20, 0, 0)}});
  }
  return clip;
}

/// A crowd of avatars with 15 bones each that walk.
void MoveACrowd(benchmark::State& state) {
  RegisterSceneTypes();
  RegisterAnimationTypes();
  Scenes::SetActive(Scenes::Make("Bench"));
  const std::vector<std::string> bones = {
      "Hips",         "Spine",         "Head",          "LeftUpperArm",  "LeftLowerArm",
      "LeftHand",     "RightUpperArm", "RightLowerArm", "RightHand",     "LeftUpperLeg",
      "LeftLowerLeg", "LeftFoot",      "RightUpperLeg", "RightLowerLeg", "RightFoot"};
  auto& controller = Assets::Make<AnimatorController>("Avatar");
  controller.layers = {{.states = {{.name = "Walk", .clip = &MakeWalk(bones)}}}};
  for (int i = 0; i < state.range(0); ++i) {
    auto& avatar = SceneObject::Make("Avatar");
    Transform* parent = &avatar.GetTransform();
    for (const auto& bone : bones) {
      // Each upper limb starts again at the avatar itself, so the 15 bones form five chains of
      // three: LeftHand hangs below LeftLowerArm, but RightUpperArm is no child of LeftHand.
      if (bone.ends_with("UpperArm") || bone.ends_with("UpperLeg")) parent = &avatar.GetTransform();
      parent = &SceneObject::Make(bone, parent).GetTransform();
    }
    avatar.Add<Animator>().SetController(&controller);
  }
  for (auto _ : state) Animator::StepAll();
  Scenes::EndAll();
}
BENCHMARK(MoveACrowd)->Arg(500)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine

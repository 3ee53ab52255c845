// What a crowd costs the main thread in a frame. The graphics driver swallows what it is told, so
// this is the time outside of it, and a little more.
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "engine/loop/Frame.h"
#include "engine/media/MediaTypes.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneTypes.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/EyeDisplay.h"
#include "engine/view/GpuTextures.h"
#include "engine/view/Graphics.h"
#include "engine/view/Light.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/view/View.h"
#include "engine/view/ViewTypes.h"

namespace engine {
namespace {

// The first 50 of a crowd get a name, so a crowd of 10 is named throughout and one of 100 by half.
constexpr int kAvatars = 500, kLabels = 50;

void AddShape(Transform& parent, const char* mesh, const Vector3& position, const Vector3& scale,
              const Color& color) {
  auto& shape = SceneObject::Make("shape", &parent).Add<MeshRenderer>();
  shape.mesh = Assets::Load<Mesh>(mesh);
  shape.OwnMaterial().colors["_Color"] = color;
  shape.GetTransform().SetLocalPosition(position);
  shape.GetTransform().SetLocalScale(scale);
}

void AddName(Transform& parent, const std::string& name) {
  auto& label = SceneObject::Make("name", &parent).Add<WorldLabel>();
  label.text = name;
  label.fontSize = 0.3f;
  label.GetRect().SetSize({4, 0.3f});
  label.GetTransform().SetLocalPosition({0, 2, 0});
}

/// Two shapes in colours of its own.
void DressSimply(Transform& avatar, int number) {
  // Both divisions bring the remainder into 0 to 1: number 8 gives 1/6 and 3/4. As 7 and 5 share
  // no factor, 35 avatars pass before a colour comes again.
  const Color color{static_cast<float>(number % 7) / 6, static_cast<float>(number % 5) / 4, 0.5f,
                    1};
  AddShape(avatar, "meshes/Capsule", {0, 0.7f, 0}, {0.5f, 0.7f, 0.5f}, color);
  AddShape(avatar, "meshes/Ball", {0, 1.6f, 0}, Vector3::one * 0.4f, color);
}

/// One mesh on a chain of bones.
void DressOnBones(Transform& avatar, int) {
  constexpr std::size_t kBones = 15;
  // Prepared once, at the first avatar, and shared by all that follow, in later runs too; each
  // avatar has its own bones.
  static Mesh& mesh = []() -> Mesh& {
    auto& made = Assets::Make<Mesh>("skin");
    made = *Assets::Load<Mesh>("meshes/Capsule");
    made.pulls.resize(made.vertices.size());
    for (std::size_t i = 0; i < made.pulls.size(); ++i) {
      // Vertices go to the bones in turn: vertex 16 hangs on bone 1. Neighbours thus follow
      // different bones, and every bone has work if there are at least 15 vertices.
      made.pulls[i].bones[0] = static_cast<std::uint16_t>(i % kBones);
    }
    // One matrix for each bone. The count has to match the bones added to the skin below, as both
    // are reached by the same index.
    made.intoBones.assign(kBones, Matrix4x4::identity);
    // Told after the last edit, so that what is derived from the mesh takes in all of them.
    made.Changed();
    return made;
  }();
  auto& skin = avatar.Owner().Add<SkinnedMeshRenderer>();
  skin.sharedMesh = &mesh;
  // Each bone becomes the parent of the next, so the chain is 15 deep and a move of the avatar
  // carries through all of it. 500 avatars make 7500 bones.
  Transform* bone = &avatar;
  for (std::size_t i = 0; i < kBones; ++i) {
    bone = &SceneObject::Make("bone", bone).GetTransform();
    skin.bones.push_back(bone);
  }
}

/// Some have their names above them.
std::vector<Transform*> MakeCrowd(void (*dress)(Transform&, int), int count = kAvatars) {
  // Has to come before the first drawing, which starts the driver. The last 0 keeps a value that
  // is already in the environment, so another one can be given from outside.
  setenv("GALLIUM_NOOP", "1", 0);
  RegisterSceneTypes();
  RegisterMediaTypes();
  RegisterUiTypes();
  RegisterViewTypes();
  // A run leaves its crowd standing, so the next one clears it away here; otherwise the crowds
  // would add up.
  Scenes::EndAll();
  Scenes::SetActive(Scenes::Make("Crowd"));
  auto& camera = SceneObject::Make("camera").Add<Camera>();
  camera.Owner().tag = "MainCamera";
  camera.GetTransform().SetPosition({0, 5, -20});
  SceneObject::Make("sun").Add<Light>().GetTransform().SetRotation(Quaternion::Euler(50, 30, 0));

  std::vector<Transform*> crowd;
  for (int i = 0; i < count; ++i) {
    auto& avatar = SceneObject::Make("avatar").GetTransform();
    // Rows of 25, 2 apart: avatar 26 stands at x = -11, z = 2.
    avatar.SetPosition({static_cast<float>(i % 25) - 12, 0, static_cast<float>(i / 25) * 2});
    dress(avatar, i);
    if (i < kLabels) AddName(avatar, "Guest number " + std::to_string(i));
    crowd.push_back(&avatar);
  }
  return crowd;
}

void FrameOfACrowd(benchmark::State& state, void (*dress)(Transform&, int)) {
  const auto crowd = MakeCrowd(dress);
  View::Draw(*Camera::Main());  // the driver starts
  float way = 0.01f;
  for (auto _ : state) {
    way = -way;
    for (Transform* avatar : crowd) avatar->Move({way, 0, 0});
    Frame::Run(1.0 / 60);
    // Drawing is called by hand here and counts into the time. FrameForEyes() leaves it out and
    // times Frame::Run() alone, with the eyes in use.
    View::Draw(*Camera::Main());
  }
}
BENCHMARK_CAPTURE(FrameOfACrowd, Simple, DressSimply)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(FrameOfACrowd, OnBones, DressOnBones)->Unit(benchmark::kMicrosecond);

/// Takes pictures as a headset does.
class Eyes : public EyeDisplay {
 public:
  explicit Eyes(int count) {
    for (int i = 0; i < count; ++i) {
      // The first eye sits at -0.03, the second at 0.03. A single eye is therefore the left of the
      // two, and what a second one adds can be had by subtraction.
      const float out = i == 0 ? -0.03f : 0.03f;
      const unsigned texture = GpuTextures::ToDrawOn(Texture::Make("eye", 1024, 1024));
      eyes_.push_back({{{out, 0, 0}}, -1.2f, 1.2f, -1, 1, 1024, 1024, texture});
    }
    // Put to use once the eyes are complete. The destructor takes it back, so that no pointer to a
    // dead display stays behind.
    Use(this);
  }
  ~Eyes() override { Use(nullptr); }
  std::vector<Eye> Begin() override { return eyes_; }
  void End() override {}

 private:
  std::vector<Eye> eyes_;
};

/// What a headset's second eye adds to the first, for so many people.
void FrameForEyes(benchmark::State& state) {
  const auto crowd = MakeCrowd(DressOnBones, static_cast<int>(state.range(1)));
  // Before Eyes, whose constructor already makes textures to draw on.
  RequireGraphics();
  const Eyes eyes(static_cast<int>(state.range(0)));
  Frame::Run(1.0 / 60);  // the driver starts
  float way = 0.01f;
  for (auto _ : state) {
    way = -way;
    for (Transform* avatar : crowd) avatar->Move({way, 0, 0});
    Frame::Run(1.0 / 60);
  }
}
// The product gives four runs: one and two eyes, each for 10 and for 100 people. range(0) is the
// eyes and range(1) the people, in the order of the names.
BENCHMARK(FrameForEyes)
    ->ArgNames({"eyes", "people"})
    ->ArgsProduct({{1, 2}, {10, 100}})
    ->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine

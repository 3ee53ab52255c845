// What a frame costs with 500 avatars in sight that replicate what an avatar has: where it is, its
// hands and head, how it moves, and who it is.
#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "quellin/bindings/tests/Avatar.h"

namespace quellin::bindings {
namespace {

using engine::Quaternion, engine::Vector3;

constexpr int kAvatars = 500;

struct Pawn : engine::Component {
  Vector3 moveDirection;
  Quaternion lookRotation;
  bool isSprinting = false;
  std::string avatarUrl = "https://avatars.example/0123456789abcdef.glb";
  std::string playerName = "Somebody with a rather long name";
  std::uint32_t voice = 1;
  int action = 0;
  bool isMuted = false, isModerator = false;
};

// Makes one avatar with 17 bindings, ten of them interpolated. Sender and the receivers in
// Following both come from here, which is why a record filled by one can be read through the
// bindings of another.
Avatar& MakeAvatar() {
  // Static, so that every avatar shares one settings object and further avatars do not create
  // more.
  static auto& gliding = interpolation::InterpolationSettings::CreateDefault();
  auto& object = engine::SceneObject::Make("Avatar");
  auto& avatar = object.Add<Avatar>();
  auto& pawn = object.Add<Pawn>();
  const auto bind = [&](engine::Component& component, const Descriptor& member, bool glides) {
    BindingSettings settings;
    settings.engineComponent = &component;
    if (glides) settings.interpolationSettings = &gliding;
    avatar.Bind(member, settings);
  };
  bind(avatar, Position(), true);
  bind(avatar, Rotation(), true);
  bind(pawn, Field<&Pawn::moveDirection>("moveDirection"), true);
  bind(pawn, Field<&Pawn::lookRotation>("lookRotation"), true);
  for (const char* name : {"Head", "Left", "Right"}) {
    auto& child = engine::SceneObject::Make(name, &object.GetTransform()).GetTransform();
    // These belong to the child's own Transform, not to a component on the avatar's root.
    bind(child, DeepPosition(), true);
    bind(child, DeepRotation(), true);
  }
  bind(pawn, Field<&Pawn::isSprinting>("isSprinting"), false);
  bind(pawn, Field<&Pawn::avatarUrl>("avatarUrl"), false);
  bind(pawn, Field<&Pawn::playerName>("playerName"), false);
  bind(pawn, Field<&Pawn::voice>("voice"), false);
  bind(pawn, Field<&Pawn::action>("action"), false);
  bind(pawn, Field<&Pawn::isMuted>("isMuted"), false);
  bind(pawn, Field<&Pawn::isModerator>("isModerator"), false);
  return avatar;
}

// Gives every transform a new pose in each frame. The same number serves as distance and as
// degrees and starts over after 999: frame 1001 gives 1.
void Move(Avatar& avatar, int frame) {
  const auto way = static_cast<float>(frame % 1000);
  avatar.GetTransform().SetPosition({way, 0, 0});
  avatar.GetTransform().SetRotation(Quaternion::AngleAxis(way, Vector3::up));
  for (auto* child : avatar.GetTransform().Children()) child->SetLocalPosition({0, way, 0});
}

/// Records for each component of an avatar, filled by one that moves.
struct Sender {
  Avatar& avatar = MakeAvatar();
  std::vector<Record> records;

  Sender() {
    for (std::uint32_t i = 0; i < 6; ++i) records.emplace_back(i);
  }
  // Fills the records with what changed in this frame. A binding that is not ready or not dirty
  // leaves its bit unset, and Following skips fields without a bit.
  void Fill(int frame) {
    Move(avatar, frame);
    // The records are kept from frame to frame, so bits of the last frame have to go before new
    // ones are added.
    for (auto& record : records) record.fieldsMask = 0;
    for (const auto& binding : avatar.bindings) {
      // The 60. makes this a division of doubles. With whole numbers, frames 0 to 59 would all
      // fall on time 0.
      if (binding->IsInterpolated()) binding->SampleValue(frame / 60.);
      if (!binding->IsReadyToSample(frame / 60.) || !binding->IsDirty(frame).isDirty) continue;
      // The component number is the index here, so it has to stay below the six records made in
      // the constructor.
      Record& record = records[binding->Field().component];
      binding->WriteComponentData(record, frame);
      record.fieldsMask |= binding->FieldMask();
    }
  }
};

// Runs 300 frames, five seconds at 60 a second, before it measures. The count goes on from there,
// so the first measured frame is 301 and time never jumps back.
template <class Step>
void Measure(benchmark::State& state, Step step) {
  int frame = 0;
  while (frame < 300) step(++frame);
  const std::int64_t before = allocations;
  for (auto _ : state) step(++frame);
  // This is the sum over all measured frames, not the number for one.
  state.counters["allocations"] = static_cast<double>(allocations - before);
}

void Following(benchmark::State& state) {
  Sender sender;
  std::vector<Avatar*> avatars;
  for (int i = 0; i < kAvatars; ++i) avatars.push_back(&MakeAvatar());
  Measure(state, [&](int frame) {
    sender.Fill(frame);
    for (Avatar* avatar : avatars) {
      for (const auto& binding : avatar->bindings) {
        const Record& record = sender.records[binding->Field().component];
        // Data is taken in only for fields sent in this frame, while Interpolate below runs for
        // every binding in each frame.
        if (record.fieldsMask & binding->FieldMask()) {
          binding->ReceiveComponentData(record, frame + 6, {});
        }
        // Receivers run six frames, a tenth of a second, ahead of the time the sender samples at:
        // in frame 300 that is 5.1 against 5.0.
        binding->Interpolate((frame + 6) / 60.);
      }
    }
  });
}
BENCHMARK(Following)->Unit(benchmark::kMicrosecond);

void Deciding(benchmark::State& state) {
  // Each Sender makes its own avatar through its member initializer, so this is 500 different
  // avatars.
  std::vector<Sender> senders(kAvatars);
  Measure(state, [&](int frame) {
    for (auto& sender : senders) sender.Fill(frame);
  });
}
BENCHMARK(Deciding)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace quellin::bindings

#include "app/Fitting.h"

#include <algorithm>

#include "app/PlayerAvatar.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/VirtualCamera.h"

namespace zevrin::app {

void Fitting::WhenEnabled() {
  // From his eyes: the panel leaves room beside it, or below it on an upright screen.
  constexpr engine::Vector3 kBeside{-0.65f, -0.4f, 0}, kBelow{0, 0.55f, -1.1f};
  if (!PlayerAvatar::Current) return;
  PlayerAvatar::Current->SetFaced(true);
  camera_ = &engine::Copy(*engine::Template("templates/FittingCamera"));
  camera_->Need<engine::VirtualCamera>().follow = PlayerAvatar::Current->eye;
  camera_->Need<engine::ThirdPersonFollow>().shoulderOffset =
      engine::Screen::Height() > engine::Screen::Width() ? kBelow : kBeside;
}

void Fitting::EachFrameLate() {
  using engine::Physics, engine::Vector3;
  constexpr float kFarthest = 2.4f, kGap = 0.1f;  // metres
  const auto* player = PlayerAvatar::Current ? PlayerAvatar::Current->Avatar() : nullptr;
  if (!mirror || !player) return;
  const auto& body = player->GetTransform();
  const Vector3 chest = body.Position() + Vector3::up, ahead = body.Forward();
  float distance = kFarthest;
  for (const auto& hit : Physics::RaycastAll(chest, ahead, kFarthest + kGap,
                                             {engine::LayerMask::all, engine::Triggers::Ignored})) {
    if (hit.collider->Owner().tag != "Player") distance = std::min(distance, hit.distance - kGap);
  }
  mirror->SetPositionAndRotation(chest + ahead * distance,
                                 engine::Quaternion::LookRotation(-ahead));
}

void Fitting::WhenDisabled() {
  if (PlayerAvatar::Current) PlayerAvatar::Current->SetFaced(false);
  engine::Destroy(camera_.Get());
}

}  // namespace zevrin::app

#include "app/Fitting.h"

#include <algorithm>

#include "app/Headset.h"
#include "app/PlayerAvatar.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/VirtualCamera.h"
#include "player/AbstractPawn.h"
#include "player/SittingBehaviour.h"

namespace zevrin::app {

using engine::Quaternion, engine::Vector3;

namespace {

constexpr float kFarthest = 2.4f;  // metres from which he is seen

/// How far that way is free, from his chest.
float FreeWay(const engine::Transform& body, const Vector3& way) {
  using engine::Physics;
  constexpr float kGap = 0.1f;
  float distance = kFarthest;
  for (const auto& hit : Physics::RaycastAll(body.Position() + Vector3::up, way, kFarthest + kGap,
                                             {engine::LayerMask::all, engine::Triggers::Ignored})) {
    if (hit.collider->Owner().tag != "Player") distance = std::min(distance, hit.distance - kGap);
  }
  return distance;
}

}  // namespace

void Fitting::WhenEnabled() {
  if (!PlayerAvatar::Current) return;
  camera_ = &engine::Copy(*engine::Template("templates/FittingCamera"));
  FitView();
  FacePlayer();
}

/// The panel leaves room beside it, or below it on an upright screen, which may be turned.
void Fitting::FitView() {
  constexpr Vector3 kBeside{-0.65f, -0.4f, 0}, kBelow{0, 0.55f, -1.1f};  // from his eyes
  camera_->Need<engine::ThirdPersonFollow>().shoulderOffset =
      engine::Screen::Height() > engine::Screen::Width() ? kBelow : kBeside;
}

void Fitting::FacePlayer() {
  PlayerAvatar::Current->SetFaced(true);
  camera_->Need<engine::VirtualCamera>().follow = PlayerAvatar::Current->eye;
  LookForRoom();
}

/// With a wall or a rack before him he turns round, until he is dressed.
void Fitting::LookForRoom() {
  const auto* player = PlayerAvatar::Current->Avatar();
  look_.reset();
  if (!player || ForHeadset::IsWorn()) return;
  const auto& own = player->Owner();
  if (own.Need<player::SittingBehaviour>().IsSitting()) return;
  const float heading = EulerAngles(own.Need<player::AbstractPawn>().LookRotation()).y;
  const Quaternion round = Quaternion::Euler(0, heading + 180, 0);
  const Vector3 back = round * Vector3::forward;
  const auto& body = player->GetTransform();
  if (FreeWay(body, back) > FreeWay(body, -back)) look_ = round;
}

void Fitting::EachFrameLate() {
  const auto* player = PlayerAvatar::Current ? PlayerAvatar::Current->Avatar() : nullptr;
  if (!player) return;
  const bool isAnew =  // as a space may bring him
      camera_ && camera_->Need<engine::VirtualCamera>().follow != PlayerAvatar::Current->eye;
  if (isAnew) FacePlayer();
  if (camera_) FitView();
  if (look_) player->Owner().Need<player::AbstractPawn>().SetLookRotation(*look_);
  if (!mirror) return;
  const auto& body = player->GetTransform();
  const Vector3 ahead = body.Forward();
  mirror->SetPositionAndRotation(body.Position() + Vector3::up + ahead * FreeWay(body, ahead),
                                 Quaternion::LookRotation(-ahead));
}

void Fitting::WhenDisabled() {
  if (PlayerAvatar::Current) PlayerAvatar::Current->SetFaced(false);
  engine::Destroy(camera_.Get());
}

}  // namespace zevrin::app

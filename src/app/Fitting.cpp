#include "app/Fitting.h"

#include "app/PlayerAvatar.h"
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

void Fitting::WhenDisabled() {
  if (PlayerAvatar::Current) PlayerAvatar::Current->SetFaced(false);
  engine::Destroy(camera_.Get());
}

}  // namespace zevrin::app

#include "avatar/CrowdMember.h"

#include <algorithm>
#include <cmath>

#include "engine/loop/Clock.h"
#include "engine/ui/Camera.h"
#include "engine/view/SkinnedMeshRenderer.h"

namespace zevrin::avatar {
namespace {

constexpr int kNearest = 8;              // people who live in each frame
constexpr int kFramesBetweenLooks = 15;  // at who is near
constexpr float kUnseenFarther = 4;      // times as far counts who is out of sight

/// Of 500 people, about 100 live in any one frame.
int StrideAt(std::size_t placeInLine) {
  return 1 + static_cast<int>(std::sqrt(placeInLine / kNearest));
}

}  // namespace

void CrowdMember::EachFrame() {
  static std::int64_t nextLook = 0;
  if (engine::Clock::Frame() < nextLook) return;
  nextLook = engine::Clock::Frame() + kFramesBetweenLooks;
  LineUp();
}

void CrowdMember::LineUp() {
  struct Waiting {
    CrowdMember* member;
    float distance;
  };
  const auto* camera = engine::Camera::Main();
  const engine::Vector3 eye = camera ? camera->GetTransform().Position() : engine::Vector3::zero;
  std::vector<Waiting> line;
  for (CrowdMember* member : All()) {
    if (!camera || !member->pawn->isKinematic) {
      member->SetStride(1, 0);
      continue;
    }
    const float distance = Distance(eye, member->GetTransform().Position());
    // While a model takes the body's place, the body can't tell.
    const bool isUnseen = member->body->IsActiveAndEnabled() && !member->body->IsVisible();
    line.push_back({member, isUnseen ? distance * kUnseenFarther : distance});
  }
  std::ranges::sort(line, {}, &Waiting::distance);
  for (std::size_t i = 0; i < line.size(); ++i) {
    line[i].member->SetStride(StrideAt(i), line[i].distance);
  }
}

void CrowdMember::SetStride(int stride, float distance) {
  pace->stride = stride;
  const bool showsFingers = stride == 1 || distance <= engine::SkinnedMeshRenderer::kFar;
  for (const auto& hand : fingers) hand->stride = showsFingers ? stride : 0;
}

}  // namespace zevrin::avatar

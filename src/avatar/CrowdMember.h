#pragma once
#include <vector>

#include "engine/scene/Pace.h"
#include "engine/view/Renderer.h"
#include "player/GlidelCapsulePawn.h"

namespace zevrin::avatar {

/// Lets other people's avatars live as finely as a frame can afford. The few that are nearest to
/// the camera live in each frame; the more stand before somebody, the slower is his pace. He walks
/// as smoothly as ever: it is his limbs and scripts that take longer steps.
class CrowdMember : public engine::Listed<CrowdMember> {
 public:
  engine::Ref<player::GlidelCapsulePawn> pawn;
  engine::Ref<engine::Renderer> body;
  engine::Ref<engine::Pace> pace;
  std::vector<engine::Ref<engine::Pace>> fingers;  // they rest where nobody can make them out

 protected:
  void EachFrame() override;

 private:
  static void LineUp();
  void SetStride(int stride, float distance);
};
BOOST_DESCRIBE_STRUCT(CrowdMember, (), (pawn, body, pace, fingers))

}  // namespace zevrin::avatar

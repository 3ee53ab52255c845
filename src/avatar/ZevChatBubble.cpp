#include "avatar/ZevChatBubble.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using engine::Clock;

void ZevChatBubble::ShowBubble() {
  shownAt_ = Clock::Now();
}

void ZevChatBubble::WhenStarted() {
  text_ = Owner().Get<engine::Label>();
  text_->alpha = 0;
}

void ZevChatBubble::EachFrame() {
  const double left = showDuration - (Clock::Now() - shownAt_);
  text_->alpha = engine::Clamp01(static_cast<float>(left));
}

}  // namespace zevrin::avatar

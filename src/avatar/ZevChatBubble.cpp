#include "avatar/ZevChatBubble.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Texts.h"

namespace zevrin::avatar {

using engine::Clock;

void ZevChatBubble::ShowBubble() {
  shownAt_ = Clock::Now();
}

void ZevChatBubble::Say(const std::string& line) {
  const auto most = static_cast<std::size_t>(std::max(mostCharacters, 0));
  const bool isLong = engine::LengthInUnits(line) > most;
  Owner().Need<engine::Label>().text = isLong ? engine::PartInUnits(line, 0, most) + "…" : line;
  ShowBubble();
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

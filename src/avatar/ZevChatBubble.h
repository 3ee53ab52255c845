#pragma once
#include "engine/ui/Label.h"

namespace zevrin::avatar {

/// Shows the text of its object for a while after each chat line, and fades it out.
class ZevChatBubble : public engine::Component {
 public:
  float showDuration = 2;  // seconds, the last of which it fades in

  void ShowBubble();

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Ref<engine::Label> text_;
  double shownAt_ = 0;
};
BOOST_DESCRIBE_STRUCT(ZevChatBubble, (), (showDuration, ShowBubble))

}  // namespace zevrin::avatar

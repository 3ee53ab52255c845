#pragma once
#include "engine/ui/Label.h"

namespace zevrin::avatar {

/// Shows the text of its object for a while after each chat line, and fades it out. That is the
/// line where scenes call Say().
class ZevChatBubble : public engine::Component {
 public:
  float showDuration = 2;  // seconds, the last of which it fades in
  int mostCharacters = 120;
  engine::Color ground{0, 0, 0, 0};  // behind the line

  void ShowBubble();
  /// What is longer is cut.
  void Say(const std::string& line);

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Ref<engine::Label> text_;
  double shownAt_ = 0;
};
BOOST_DESCRIBE_STRUCT(ZevChatBubble, (), (showDuration, mostCharacters, ground, ShowBubble, Say))

}  // namespace zevrin::avatar

#pragma once
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

namespace zevrin::rooms::meetups {

/// Beside a label, such as the chat's: lays a button over each link to a meetup in its text.
class LinksInText : public engine::Component {
 public:
  engine::Ref<engine::Button> button;  // to copy, below the label
  /// A link was chosen, and is offered to the next MeetupLinkField.
  engine::Event<> OnChosen;

 protected:
  void EachFrameLate() override;

 private:
  struct Link {
    std::string text;
    std::size_t first, end;  // glyphs
  };
  static std::vector<Link> FindLinks(const engine::TextLayout& layout);
  void Cover(const engine::TextLayout& layout, const Link& link);

  std::string text_;   // that has these buttons
  engine::Rect room_;  // as it was laid out in
  std::vector<engine::Ref<engine::SceneObject>> made_;
};
BOOST_DESCRIBE_STRUCT(LinksInText, (), (button, OnChosen))

}  // namespace zevrin::rooms::meetups

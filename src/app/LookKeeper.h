#pragma once
#include <optional>

#include "avatar/AvatarLoader.h"
#include "engine/scene/SharedVariable.h"
#include "engine/web/WebRequest.h"

namespace zevrin::app {

/// Where the choice for a part of the avatar is.
struct ChosenPart {
  std::string name;
  engine::Ref<engine::SharedInt> choice;
};
BOOST_DESCRIBE_STRUCT(ChosenPart, (), (name, choice))

/// Keeps the clothes that the player chooses with his account, so that he has them on again when he
/// signs in, and dresses the others in theirs: they lie behind a link, which travels in place of a
/// model's. Only the small world's backend knows of that.
class LookKeeper : public engine::Component {
 public:
  std::vector<ChosenPart> parts;
  engine::Ref<engine::SharedText> link;  // for the AvatarAnnouncer

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Begin();
  engine::Routine Keep();
  engine::Routine Ask(engine::WebRequest request);
  avatar::Look Worn() const;
  void Wear(const avatar::Look& look);
  void WhenLinkArrived(engine::Ref<avatar::AvatarLoader> other);
  engine::Routine Dress(engine::Ref<avatar::AvatarLoader> other, std::string path);

  std::optional<avatar::Look> kept_;
  engine::RunningRoutine keeping_;
};
BOOST_DESCRIBE_STRUCT(LookKeeper, (), (parts, link))

}  // namespace zevrin::app

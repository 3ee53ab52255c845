#pragma once
#include <optional>

#include "avatar/AvatarLoader.h"
#include "engine/scene/SharedVariable.h"
#include "engine/web/WebRequest.h"

namespace zevrin::avatar {

/// Where the choice for a part of the avatar is.
struct ChosenPart {
  std::string name;
  engine::Ref<engine::SharedInt> choice;
};
BOOST_DESCRIBE_STRUCT(ChosenPart, (), (name, choice))

/// Keeps what the player chooses to wear with his account, so that he has it on again when he signs
/// in, and others find it behind a link.
class LookKeeper : public engine::Component {
 public:
  std::vector<ChosenPart> parts;
  engine::Ref<engine::SharedText> link;  // for an AvatarLoader

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Begin();
  engine::Routine Keep();
  engine::Routine Ask(engine::WebRequest request);
  Look Worn() const;
  void Wear(const Look& look);

  std::optional<Look> kept_;
  engine::RunningRoutine keeping_;
};
BOOST_DESCRIBE_STRUCT(LookKeeper, (), (parts, link))

}  // namespace zevrin::avatar

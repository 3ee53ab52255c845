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
/// signs in. Only the small world's backend knows of that.
class LookKeeper : public engine::Component {
 public:
  std::vector<ChosenPart> parts;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Begin();
  engine::Routine Keep();
  engine::Routine Ask(engine::WebRequest request);
  avatar::Look Worn() const;
  void Wear(const avatar::Look& look);

  std::optional<avatar::Look> kept_;
  engine::RunningRoutine keeping_;
};
BOOST_DESCRIBE_STRUCT(LookKeeper, (), (parts))

}  // namespace zevrin::app

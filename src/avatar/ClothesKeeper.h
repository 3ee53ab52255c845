#pragma once
#include <optional>

#include "avatar/AvatarCustomizationAPI.h"
#include "avatar/AvatarLoader.h"
#include "engine/web/WebRequest.h"
#include "session/UserProfile.h"

namespace zevrin::avatar {

/// Keeps the clothes that the player chooses: for each account on this machine, and with the
/// account where the backend can do that. When he signs in he has on what this machine remembers,
/// and as soon as it is known what the account does, which may have been chosen elsewhere since.
/// Only what he himself chooses meanwhile comes before that. Who has never chosen any is dressed by
/// chance, so that not all newcomers look alike.
class ClothesKeeper : public engine::Component {
 public:
  /// Of the backend. Empty: it keeps no more than the body.
  inline static std::string accountPath;

  engine::Ref<AvatarCustomizationAPI> avatar;
  Look newcomers;  // from how many of each part they get one

 protected:
  void WhenStarted() override;
  void EachFrame() override { Remember(); }

 private:
  void WhenProfileSet(const session::UserProfile& profile);
  void Remember();
  void DressByChance();
  std::string KeyOf(std::string_view part) const;

  engine::Routine KeepWithAccount();
  engine::Routine Ask(engine::WebRequest request);
  Look Worn() const;
  void Wear(const Look& look);

  int userId_ = 0;
  bool isNew_ = false;  // this machine remembers nothing of him
  std::vector<int> remembered_;
  std::optional<Look> kept_;  // with the account; none: it isn't known yet
  engine::RunningRoutine keeping_;
};
BOOST_DESCRIBE_STRUCT(ClothesKeeper, (), (avatar, newcomers))

}  // namespace zevrin::avatar

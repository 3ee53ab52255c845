#pragma once
#include <array>

#include "avatar/AvatarCustomizationAPI.h"
#include "session/UserProfile.h"

namespace zevrin::avatar {

/// Keeps the clothes that the player chooses, for each account: on this machine, since the backend
/// keeps no more than the body.
class ClothesKeeper : public engine::Component {
 public:
  engine::Ref<AvatarCustomizationAPI> avatar;

 protected:
  void WhenStarted() override;
  void EachFrame() override { Keep(); }

 private:
  void WhenProfileSet(const session::UserProfile& profile);
  void Keep();
  std::string KeyOf(std::string_view part) const;

  int userId_ = 0;
  std::array<int, 13> kept_{};
};
BOOST_DESCRIBE_STRUCT(ClothesKeeper, (), (avatar))

}  // namespace zevrin::avatar

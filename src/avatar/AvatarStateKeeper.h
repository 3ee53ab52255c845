#pragma once
#include <optional>

#include "avatar/AvatarStateRequests.h"
#include "session/UserProfile.h"

namespace zevrin::avatar {

/// Saves the avatar's state with the account that it belongs to. The backend takes a state only as
/// a whole, so none is sent before the saved one, with its links, has been read; and who signs in
/// next begins without the last one's. A ZevAvatarApiRequestHandler does the reading.
class AvatarStateKeeper : public engine::Component {
 public:
  engine::Ref<AvatarCustomizationAPI> avatar;
  engine::Ref<GetAvatarApiRequest> getRequest;
  engine::Ref<PostAvatarApiRequest> postRequest;

  /// The player has chosen.
  void Save();

 protected:
  void WhenStarted() override;

 private:
  void WhenProfileSet(const session::UserProfile& profile);
  void WhenRead();
  void Forget();

  int userId_ = 0;
  bool isRead_ = false;
  int bodyAtSignIn_ = 0;
  std::optional<int> chosenBody_;  // waits for the reading
};
BOOST_DESCRIBE_STRUCT(AvatarStateKeeper, (), (avatar, getRequest, postRequest, Save))

}  // namespace zevrin::avatar

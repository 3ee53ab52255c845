#pragma once
#include <optional>
#include <string>
#include <vector>

#include "avatar/AvatarStateRequests.h"
#include "session/UserProfile.h"

namespace zevrin::avatar {

/// Saves the avatar's state with the account that it belongs to: soon after each change, and again
/// until that succeeds. The backend takes a state only as a whole, so none is sent before the saved
/// one, with its links, has been read; and who signs in next begins without the last one's. A
/// ZevAvatarApiRequestHandler asks for the state first. A body that the backend hasn't got when he
/// leaves is put on again when he is back, unless another was chosen elsewhere since.
///
/// The state has places for five models. One more that he wears waits on this machine for a free
/// place, so that he can take it off without losing it.
class AvatarStateKeeper : public engine::Component {
 public:
  engine::Ref<AvatarCustomizationAPI> avatar;
  engine::Ref<GetAvatarApiRequest> getRequest;
  engine::Ref<PostAvatarApiRequest> postRequest;
  engine::TextReference spareModel;  // the first that waits; who empties it deletes that model

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  void WhenProfileSet(const session::UserProfile& profile);
  void WhenAnswered();
  void WhenRead(const AvatarResponse& response);
  void WhenNotRead();
  void WhenSaved();
  void Forget();
  void NoteBody();
  void ReturnToLastBody();
  engine::Routine ReadAgain();
  engine::Routine SaveChanges();

  void PlaceModels();
  std::string SparesKey() const { return KeyOf("SpareModels"); }
  std::string KeyOf(const char* what) const { return what + ('.' + engine::ToText(userId_)); }

  std::pair<int, int> body_;  // with its subtype, as the preferences have it
  std::string worn_;          // as BodyIn() writes it
  int userId_ = 0;
  bool hasChosen_ = false;            // a body, before the state was read
  std::optional<AvatarValues> kept_;  // by the backend; none: it isn't known yet
  AvatarValues sent_;
  bool isSure_ = true;  // otherwise the backend may have what was sent without an answer
  std::vector<std::string> spares_;
  engine::RunningRoutine running_;
};
BOOST_DESCRIBE_STRUCT(AvatarStateKeeper, (), (avatar, getRequest, postRequest, spareModel))

}  // namespace zevrin::avatar

#pragma once
#include <string>
#include <vector>

#include "session/BaseZevResponse.h"

namespace zevrin::session {

struct Link {
  int id = 0;
  std::string type;
  std::string link;
};
BOOST_DESCRIBE_STRUCT(Link, (), (id, type, link))

/// A person as the backend knows him.
struct UserProfile {
  int user_id = 0;     // 0: nobody
  std::string avatar;  // link to the model
  std::string skyrush_avatar;
  std::string name;
  std::string bio;
  std::string email;
  std::string auth_method;
  int kyc = 0;  // 1: the person's identity has been verified
  std::vector<Link> links;

  /// For what is kept for him on this machine. The same world can begin anew and count its people
  /// from the first again.
  std::string Key() const { return std::to_string(user_id) + '.' + email; }
};
BOOST_DESCRIBE_STRUCT(UserProfile, (),
                      (user_id, avatar, skyrush_avatar, name, bio, email, auth_method, kyc, links))

struct ProfileResponse : ZevResponse<UserProfile> {
  bool IsComplete() const { return data.user_id != 0; }
};
BOOST_DESCRIBE_STRUCT(ProfileResponse, (ZevResponse<UserProfile>), ())

}  // namespace zevrin::session

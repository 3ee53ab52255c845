/*
 * Keeps the e-mail address typed for the partner, separately for each user id, and builds the
 * addresses of his service. PartnerEmail looks up the current user at every call, so a change of
 * account takes effect at once.
 */
#include "games/Partner.h"

#include <map>

#include "engine/core/Visit.h"
#include "session/Environment.h"
#include "session/SessionEmail.h"
#include "session/ZevConfig.h"

namespace zevrin::games {

namespace {

std::map<int, std::string> typedByUser;

// Whoever isn't logged in counts as user 0.
int UserId() {
  return session::ZevConfig::IsLoggedIn() ? session::ZevConfig::userProfile()->user_id : 0;
}

}  // namespace

std::string PartnerEmail() {
  const auto typed = typedByUser.find(UserId());
  return typed == typedByUser.end() ? session::SessionEmail() : typed->second;
}

void SetPartnerEmail(const std::string& email) {
  engine::Visit::Changes(typedByUser);
  // An empty address is erased rather than stored, so that PartnerEmail falls back to that of the
  // account.
  if (email.empty()) {
    typedByUser.erase(UserId());
  } else {
    typedByUser[UserId()] = email;
  }
}

bool HasPartner() {
  return !session::Environment::Instance().Current().brinElApiURL.empty();
}

std::string PartnerUrl(std::string_view path) {
  return session::Environment::Instance().Current().brinElApiURL + std::string(path);
}

}  // namespace zevrin::games

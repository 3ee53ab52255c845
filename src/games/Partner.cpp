#include "games/Partner.h"

#include "session/Environment.h"

namespace zevrin::games {

std::string PartnerUrl(std::string_view path) {
  return session::Environment::Instance().Current().brinElApiURL + std::string(path);
}

}  // namespace zevrin::games

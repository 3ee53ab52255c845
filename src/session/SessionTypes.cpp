#include "session/SessionTypes.h"

#include "session/Environment.h"
#include "session/ProfileRequests.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"

namespace zevrin::session {

using engine::Types;

void RegisterSessionTypes() {
  Types::Add<EnvironmentConfig>();
  Types::Add<EnvironmentSetter>();
  Types::Add<ZevConfig>();
  Types::Add<ZevLogin>();
  Types::Add<GetProfileApiRequest>();
  Types::Add<PatchProfileApiRequest>();
  Types::Add<LanguageGetApiRequest>();
  Types::Add<LanguagePostApiRequest>();
  Types::Add<PrivilegesCheckApiRequest>();
}

}  // namespace zevrin::session

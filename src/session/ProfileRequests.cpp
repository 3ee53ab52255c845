#include "session/ProfileRequests.h"

#include "session/PlainRequests.h"
#include "session/ZevConfig.h"

namespace zevrin::session {

void PatchProfileApiRequest::Finish(const engine::WebRequest& request) {
  BaseZevApiBearerPatchRequest<ProfileResponse>::Finish(request);
  if (!HasSucceeded(request) || IsOutdated() || !ZevConfig::Instance) return;
  ZevConfig::Instance->FindZevLoginAndGetProfile();
}

}  // namespace zevrin::session

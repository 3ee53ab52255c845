#include "session/ProfileRequests.h"

#include "session/PlainRequests.h"
#include "session/ZevConfig.h"

namespace zevrin::session {

/// Whoever sends it asks again.
engine::WebRequest GetProfileApiRequest::CreateRequest() {
  constexpr double kPatience = 40;  // seconds: a slow backend answers each time after as long
  auto request = BaseZevApiBearerGetRequest<ProfileResponse>::CreateRequest();
  request.SetTimeout(kPatience);
  return request;
}

void PatchProfileApiRequest::Finish(const engine::WebRequest& request) {
  BaseZevApiBearerPatchRequest<ProfileResponse>::Finish(request);
  if (!HasSucceeded(request) || IsOutdated() || !ZevConfig::Instance) return;
  ZevConfig::Instance->FindZevLoginAndGetProfile();
}

}  // namespace zevrin::session

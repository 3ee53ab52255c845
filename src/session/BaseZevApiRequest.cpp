#include "session/BaseZevApiRequest.h"

#include "session/ZevConfig.h"
#include "ui/AppUIHelper.h"

namespace zevrin::session {

void AddBearer(engine::WebRequest& request) {
  AddBearer(request, ZevConfig::ZevAuthorizationToken);
}

void AddBearer(engine::WebRequest& request, const std::string& token) {
  if (!IsOwnService(request.Address())) return;  // a scene can name any host
  request.SetHeader("Authorization", "Bearer " + token);
}

void AddLanguage(engine::WebRequest& request) {
  const auto language = ui::AppUIHelper::GetLocaleByEnum();
  if (!language.empty()) request.SetHeader("X-App-Lang", language);
}

}  // namespace zevrin::session

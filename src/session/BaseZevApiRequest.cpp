/*
 * Adds the token and the language to outgoing requests. The overload with SpacesMay first decides
 * whether the request may be sent at all, then passes the signed-in person's token to the other
 * one.
 */
#include "session/BaseZevApiRequest.h"

#include <stdexcept>

#include "engine/scene/PersonsAct.h"
#include "engine/web/Address.h"
#include "session/ZevConfig.h"
#include "ui/AppUIHelper.h"

namespace zevrin::session {

void AddBearer(engine::WebRequest& request, SpacesMay spaces) {
  const bool isHisClick = spaces == SpacesMay::SendAtClick && engine::PersonsAct::IsClick();
  const bool isFree = spaces == SpacesMay::Send || request.Method() == "GET";
  // While Foreign::Acts(), a GET passes, a POST with SendAtClick passes only during a click, and a
  // POST with NotSend throws, whatever its host.
  if (engine::Foreign::Acts() && !isFree && !isHisClick) {
    throw std::invalid_argument("a space can't send " + request.Method() + ' ' +
                                std::string(engine::WithoutQuery(request.Address())) +
                                (spaces == SpacesMay::SendAtClick ? " without a click" : ""));
  }
  AddBearer(request, ZevConfig::ZevAuthorizationToken);
}

void AddBearer(engine::WebRequest& request, const std::string& token) {
  // The request itself still goes out, just without the token.
  if (!IsOwnService(request.Address())) return;  // a scene can name any host
  request.SetHeader("Authorization", "Bearer " + token);
}

void AddLanguage(engine::WebRequest& request) {
  const auto language = ui::AppUIHelper::GetLocaleByEnum();
  if (!language.empty()) request.SetHeader("X-App-Lang", language);
}

}  // namespace zevrin::session

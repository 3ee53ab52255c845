/*
 * Asks a partner whether the address in Email may take part, and raises one of three events by the
 * answer. While the player types, EmailValueChange switches the next button and hands the address
 * to the partner's settings, unless foreign scene code acts with text that isn't the player's.
 * GetAccess goes by Email and not by the field, so Email has to be set before the call.
 */
#include "games/quests/ZevQuarrowAccessRequest.h"

#include "engine/scene/Foreign.h"
#include "engine/text/Encoding.h"
#include "games/Partner.h"
#include "session/AuthLabels.h"
#include "session/RentResponseError.h"
#include "session/SessionEmail.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::games::quests {

using engine::WebRequest;
using session::EmailAuthLabel, session::ZevConfig;

void ZevQuarrowAccessRequest::WhenEnabled() {
  if (ZevConfig::IsLoggedIn()) inputField->SetText(session::SessionEmail());
}

void ZevQuarrowAccessRequest::EmailValueChange(const std::string& text) {
  const std::string address = EmailAuthLabel::AddressIn(text);
  const bool isAddress = EmailAuthLabel::IsEmail(address);
  nextButton->interactable = isAddress;
  if (engine::Foreign::Acts() && !IsHis(text)) return;
  SetPartnerEmail(isAddress ? address : "");
}

/// Rewards go there, so it is for him to say, and a scene can put other addresses into the field.
bool ZevQuarrowAccessRequest::IsHis(const std::string& address) const {
  const std::string own = session::SessionEmail();
  if (address == own) return true;
  if (!inputField || address != inputField->Text()) return false;
  // Text begun from an empty field or from his own address counts as his. Once another address was
  // put in, typing its last letter doesn't make it his.
  return inputField->Given().empty() || inputField->Given() == own;
}

void ZevQuarrowAccessRequest::GetAccess() {
  if (!MayStart("GetAccess")) return;
  const std::string address = engine::PercentEncode(EmailAuthLabel::AddressIn(Email));
  Start(WebRequest("GET", PartnerUrl("/is-eligible?email=" + address)));
}

void ZevQuarrowAccessRequest::Succeed(const WebRequest& request) {
  session::LogAnswer(request);
  OnSuccess.Raise();
  engine::LogInfo("GetAccess finished");
}

void ZevQuarrowAccessRequest::Fail(const WebRequest& request) {
  session::LogFailure(request);
  const auto outcome = session::Outcome::Of(request);
  if (outcome.kind != session::Outcome::Refused) return session::ShowFailure(outcome, "");
  const auto refusal = engine::FromJson<session::RentResponseError>(session::ObjectIn(request));
  // Only the wording tells the two refusals apart: "Event doesn't start yet" raises OnErrorStart,
  // and a message without that phrase, even an empty one, raises OnErrorIvite.
  const bool isEarly = refusal.message.find("doesn't start") != std::string::npos;
  (isEarly ? OnErrorStart : OnErrorIvite).Raise();
}

}  // namespace zevrin::games::quests

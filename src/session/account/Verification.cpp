/*
 * Tells a scene how far somebody is verified, from three sources: the requirements request, a KYC
 * lookup by e-mail address, and the profile already in ZevConfig. Results go out as events.
 * ZevVerification listens to a request that others send, and only while it is enabled.
 */
#include "session/account/Verification.h"

#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "session/ZevConfig.h"

namespace zevrin::session::account {

using engine::Format;
using engine::LogInfo;

bool GetRequirementsRequest::CanBeSent(std::string& reasonAgainst) const {
  if (!RequestSender::CanBeSent(reasonAgainst)) return false;
  if (!ZevConfig::IsTokenSet()) reasonAgainst = "Authorization token is empty!";
  // The string must come in empty, as leftover text counts as a refusal.
  return reasonAgainst.empty();
}

void ZevVerification::WhenEnabled() {
  requirementsRequest->onSuccess.Add(this, &ZevVerification::OnSuccess);
  requirementsRequest->onError.Add(this, &ZevVerification::OnError);
}

void ZevVerification::WhenDisabled() {
  if (!requirementsRequest) return;
  requirementsRequest->onSuccess.Remove(this, &ZevVerification::OnSuccess);
  requirementsRequest->onError.Remove(this, &ZevVerification::OnError);
}

void ZevVerification::OnSuccess(const RequirementsResponse& response) {
  const auto& done = response.data;
  LogInfo(Format("[ZevVerification] Success with 2fa: {0}, kyc: {1}, status: {2}", done.two,
                 done.kyc, done.status),
          this);
  // Listeners hear false as well as true; a failed request raises nothing.
  OnVerfified.Raise(done.two && done.kyc && done.status != 0);
}

void ZevVerification::OnError(engine::WebResult result, const std::string& error) {
  LogInfo(
      Format("[ZevVerification] Error with result: {0}, error text: {1}", ToText(result), error),
      this);
}

std::string ZevKycVerify::CreateUrl() {
  const auto& profile = ZevConfig::userProfile();
  // Encoded, since an & in the address would otherwise end the value.
  return ApiUrl("/api/v1/brinel/verify?email=") +
         engine::PercentEncode(profile ? profile->email : "");
}

// An answer without data counts as false, so OnNoKyc is raised for it.
void ZevKycVerify::OnSuccessCallback(const AuthExistsResponse& response) {
  BaseZevApiRequest::OnSuccessCallback(response);
  (response.data.value_or(false) ? SuccessKyc : OnNoKyc).Raise();
}

void KycChecker::CheckKyc() {
  const auto& profile = ZevConfig::userProfile();
  if (profile && profile->kyc == 1) OnKycTrue.Raise();
}

}  // namespace zevrin::session::account

#include "session/account/DoubleAuthRequests.h"

namespace zevrin::session::account {

namespace {

constexpr auto kDone = "Ok";

}  // namespace

void DoubleAuthSwitchRequest::TakeAsDone() {
  DoubleAuthOnResponse response;
  response.data.result = kDone;
  OnSuccessCallback(response);
}

/// The screen may close at once, so it can't tell him.
void DoubleAuthSwitchRequest::OnSuccessCallback(const DoubleAuthOnResponse& response) {
  if (response.data.result == kDone) TellOfSuccess();
  BaseZevApiBearerPostRequest<DoubleAuthOnResponse>::OnSuccessCallback(response);
}

}  // namespace zevrin::session::account

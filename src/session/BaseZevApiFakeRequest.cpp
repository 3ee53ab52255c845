/*
 * Ignores the request it is given and, after the wait, raises either onError alone or onSuccess
 * followed by onSuccessRawData, which carries the same answer as JSON.
 */
#include "session/BaseZevApiFakeRequest.h"

namespace zevrin::session {

engine::Routine BaseZevApiFakeRequest::RequestRoutine(engine::WebRequest) {
  co_await engine::Delay(fakeRequestWaitSeconds);
  if (isSimulateError) {
    onError.Raise(engine::WebResult::ProtocolError, "Fake Request Debug Error event Invoke");
    co_return;
  }
  const FakeResponse response{.result = true};
  onSuccess.Raise(response);
  onSuccessRawData.Raise(engine::WriteJson(engine::ToJson(response)));
}

}  // namespace zevrin::session

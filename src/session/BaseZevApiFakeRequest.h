#pragma once
#include "session/BaseZevApiRequest.h"

namespace zevrin::session {

struct FakeResponse : BaseZevResponse {
  bool result = false;
};
BOOST_DESCRIBE_STRUCT(FakeResponse, (), (result))

/// For trying a screen without a backend: succeeds, or fails, after a while.
class BaseZevApiFakeRequest : public BaseZevApiRequest<FakeResponse> {
 public:
  float fakeRequestWaitSeconds = 3;
  bool isSimulateError = false;

 protected:
  std::string CreateUrl() override { return "fakeRequest"; }
  engine::WebRequest CreateRequest() override { return {"GET", CreateUrl()}; }
  engine::Routine RequestRoutine(engine::WebRequest request) override;
};
BOOST_DESCRIBE_STRUCT(BaseZevApiFakeRequest, (BaseZevApiRequest<FakeResponse>),
                      (fakeRequestWaitSeconds, isSimulateError))

}  // namespace zevrin::session

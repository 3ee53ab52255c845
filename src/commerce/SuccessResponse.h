#pragma once
#include "session/BaseZevResponse.h"

namespace zevrin::commerce {

/// Whether the backend has done what it was asked for.
struct SuccessResponse {
  bool success = false;
};
BOOST_DESCRIBE_STRUCT(SuccessResponse, (), (success))

/// One that says no is a refusal, so one that gets here without saying yes says nothing.
struct BoolDataResponse : session::ZevResponse<SuccessResponse> {
  bool IsComplete() const { return data.success; }
};
BOOST_DESCRIBE_STRUCT(BoolDataResponse, (session::ZevResponse<SuccessResponse>), ())

}  // namespace zevrin::commerce

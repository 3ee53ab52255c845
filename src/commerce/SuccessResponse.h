#pragma once
#include "session/BaseZevResponse.h"

namespace zevrin::commerce {

/// Whether the backend has done what it was asked for.
struct SuccessResponse {
  bool success = false;
};
BOOST_DESCRIBE_STRUCT(SuccessResponse, (), (success))
using BoolDataResponse = session::ZevResponse<SuccessResponse>;

}  // namespace zevrin::commerce

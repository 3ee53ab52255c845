/*
 * Gets the farm inventory as a list of strings; the bearer request base does the sending, and this
 * class adds only the address and the answer's type.
 */
#pragma once
#include <vector>

#include "session/BaseZevApiRequest.h"

namespace zevrin::session::account {

using ZevFarmInventoryResponse = ZevResponse<std::vector<std::string>>;

/// Asks what somebody has on his farm.
class ZevFarmInventoryApiRequest : public BaseZevApiBearerGetRequest<ZevFarmInventoryResponse> {
 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/zevfarm/inventory"); }
};
BOOST_DESCRIBE_STRUCT(ZevFarmInventoryApiRequest,
                      (BaseZevApiBearerGetRequest<ZevFarmInventoryResponse>), ())

}  // namespace zevrin::session::account

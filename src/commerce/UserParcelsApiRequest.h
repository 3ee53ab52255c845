#pragma once
#include "map/HouseRecords.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::commerce {

/// Asks for the land that the person owns.
class UserParcelsApiRequest : public session::BaseZevApiBearerGetRequest<map::UserParcelsResponse> {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/parcels"); }
};
BOOST_DESCRIBE_STRUCT(UserParcelsApiRequest,
                      (session::BaseZevApiBearerGetRequest<map::UserParcelsResponse>), ())

}  // namespace zevrin::commerce

#pragma once
#include "map/MapRecords.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::map {

/// Asks for the districts that the person may see.
class MapDistrictsRequest : public session::BaseZevApiBearerGetRequest<MapDistrictsResponse> {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/maps/districts"); }
};
BOOST_DESCRIBE_STRUCT(MapDistrictsRequest,
                      (session::BaseZevApiBearerGetRequest<MapDistrictsResponse>), ())

/// Asks for those districts that are not shown to everybody.
class MapDistrictsHiddenRequest : public session::BaseZevApiBearerGetRequest<MapDistrictsResponse> {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/maps/districts/hidden"); }
};
BOOST_DESCRIBE_STRUCT(MapDistrictsHiddenRequest,
                      (session::BaseZevApiBearerGetRequest<MapDistrictsResponse>), ())

}  // namespace zevrin::map

#pragma once
#include "map/MapRecords.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::map {

/// Use it by one of the names below. It is sent again a while after a failure, or a district that
/// is not shown to everybody would be missing for the whole visit.
class DistrictsRequest : public session::BaseZevApiBearerGetRequest<MapDistrictsResponse> {
 protected:
  void Finish(const engine::WebRequest& request) override;

 private:
  void SendAgain();
};
BOOST_DESCRIBE_STRUCT(DistrictsRequest, (session::BaseZevApiBearerGetRequest<MapDistrictsResponse>),
                      ())

/// Asks for the districts that the person may see.
class MapDistrictsRequest : public DistrictsRequest {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/maps/districts"); }
};
BOOST_DESCRIBE_STRUCT(MapDistrictsRequest, (DistrictsRequest), ())

/// Asks for those districts that are not shown to everybody.
class MapDistrictsHiddenRequest : public DistrictsRequest {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/maps/districts/hidden"); }
};
BOOST_DESCRIBE_STRUCT(MapDistrictsHiddenRequest, (DistrictsRequest), ())

}  // namespace zevrin::map

/*
 * Records that the services' answers are read into, together with the member lists by which
 * reflection finds them. The list records keep their entries under "data", the key that MapRequest
 * insists on before it converts an answer.
 */
#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "session/BaseZevResponse.h"

// What the map's services answer.

namespace zevrin::map {

struct TagID {
  int id = 0;
  std::string name;
};
// Reflection sees only the members named here, so a new field has to be added to this list as
// well.
BOOST_DESCRIBE_STRUCT(TagID, (), (id, name))

struct ListTagsID {
  std::vector<TagID> data;
};
BOOST_DESCRIBE_STRUCT(ListTagsID, (), (data))

struct StatusID {
  int id = 0;
  std::string status;
};
BOOST_DESCRIBE_STRUCT(StatusID, (), (id, status))

struct ListStatusesID {
  std::vector<StatusID> data;
};
BOOST_DESCRIBE_STRUCT(ListStatusesID, (), (data))

/// A place that is worth a visit.
struct MagicPoint {
  int id = 0;
  std::string name;
  std::string description;
  std::string picture;
  std::string brand;
  std::string owner;
  // Fractions are possible here, unlike the whole coordinates of a Parcel.
  float x = 0;  // on the grid of plots
  float y = 0;
};
BOOST_DESCRIBE_STRUCT(MagicPoint, (), (id, name, description, picture, brand, owner, x, y))

struct MagicPointsResponse {
  std::vector<MagicPoint> data;
};
BOOST_DESCRIBE_STRUCT(MagicPointsResponse, (), (data))

struct MapDistrictData {
  std::string uid;  // "REGION-7"
  std::string name;
  int lands_count = 0;
  int manual_pricing = 0;
  std::string sale;
};
BOOST_DESCRIBE_STRUCT(MapDistrictData, (), (uid, name, lands_count, manual_pricing, sale))

using MapDistrictsResponse = session::ZevResponse<std::vector<MapDistrictData>>;

}  // namespace zevrin::map

#pragma once
#include <string>
#include <vector>

#include "map/Parcel.h"
#include "session/BaseZevResponse.h"

// What the backend says about houses and the land that they stand on.

namespace zevrin::map {

/// Plots of one owner that belong together.
struct UserParcelData {
  int id = 0;
  std::string size;
  int square = 0;
  std::vector<Parcel> parcels;
};
BOOST_DESCRIBE_STRUCT(UserParcelData, (), (id, size, square, parcels))

using UserParcelsResponse = session::ZevResponse<std::vector<UserParcelData>>;

struct HousePlacement {
  int angle = 0;                // degrees about the vertical
  std::vector<Parcel> parcels;  // under the house
};
BOOST_DESCRIBE_STRUCT(HousePlacement, (), (angle, parcels))

/// A kind of house, and where such houses stand.
struct HousesData {
  int id = 0;
  std::vector<int> size;  // width and depth
  std::string status;
  std::string name;  // of its model, too
  std::string description;
  std::string picture;
  int amount = 0;
  std::vector<HousePlacement> placement;
};
BOOST_DESCRIBE_STRUCT(HousesData, (),
                      (id, size, status, name, description, picture, amount, placement))

using HousesResponse = session::ZevResponse<std::vector<HousesData>>;

/// A house that is sold together with its land.
struct HouseAndGroundData {
  int id = 0;
  std::string name;
  std::string description;
  std::string price;
  std::string image_url;
  std::string plots;             // JSON: [17, 18] or {"plot": 17}
  std::string virtual_space_id;  // the scene that the house leads to
  std::string house_model;
  std::string position;  // JSON of an ObjectData
  int is_available = 0;  // 1: it can still be bought
};
BOOST_DESCRIBE_STRUCT(HouseAndGroundData, (),
                      (id, name, description, price, image_url, plots, virtual_space_id,
                       house_model, position, is_available))

using HouseAndGroundResponse = session::ZevResponse<std::vector<HouseAndGroundData>>;

/// An order for a house with its land. It stands in the answer itself.
struct HouseAndGroundBuyData : session::BaseZevResponse {
  int user_id = 0;
  std::string name;
  std::string parcel_ids;
  std::string virtual_space_id;
  std::string image_url;
  std::string updated_at;
  std::string created_at;
  int status_id = 0;
  std::string driver;
  int id = 0;  // 0: there is no order
  int payable_id = 0;
  std::string payable_type;
  std::string payment_url;
};
BOOST_DESCRIBE_STRUCT(HouseAndGroundBuyData, (),
                      (user_id, name, parcel_ids, virtual_space_id, image_url, updated_at,
                       created_at, status_id, driver, id, payable_id, payable_type, payment_url))

}  // namespace zevrin::map

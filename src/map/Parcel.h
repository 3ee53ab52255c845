#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

// A plot of the city's land, as the services, the cart and the host page know it.

namespace zevrin::map {

/// How the services number them. Code asks for them by name, see ZevMapManager::GetStatusID().
enum class ParcelStatus { Free = 1, Blocked = 2, Booked = 3, Paid = 4, PaidConflict = 5 };

struct ParcelLink {
  int id = 0;
  std::string type;
  std::string link;

  friend bool operator==(const ParcelLink&, const ParcelLink&) = default;
};
BOOST_DESCRIBE_STRUCT(ParcelLink, (), (id, type, link))

struct ParcelOwner {
  std::string name;
  std::vector<ParcelLink> links;

  friend bool operator==(const ParcelOwner&, const ParcelOwner&) = default;
};
BOOST_DESCRIBE_STRUCT(ParcelOwner, (), (name, links))

struct ParcelDistrict {
  int id = 0;

  friend bool operator==(const ParcelDistrict&, const ParcelDistrict&) = default;
};
BOOST_DESCRIBE_STRUCT(ParcelDistrict, (), (id))

struct Parcel {
  int id = 0;
  int x = 0;  // on the map's grid
  int y = 0;  // northwards, along the world's z
  int status_id = 0;
  int price = 0;
  std::string price_zone;
  float sale_percent = 0;
  int price_sale = 0;  // what it costs with that taken off
  std::vector<int> tags_id;
  ParcelOwner owner;
  ParcelDistrict district;
  float generators_fullness = 0;  // percent; below zero: it has none

  friend bool operator==(const Parcel&, const Parcel&) = default;
};
BOOST_DESCRIBE_STRUCT(Parcel, (),
                      (id, x, y, status_id, price, price_zone, sale_percent, price_sale, tags_id,
                       owner, district, generators_fullness))

struct DistrictsParcelsResponse {
  std::vector<Parcel> data;
};
BOOST_DESCRIBE_STRUCT(DistrictsParcelsResponse, (), (data))

}  // namespace zevrin::map

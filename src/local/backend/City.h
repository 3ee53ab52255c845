#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

namespace zevrin::local {

/// A plot of the city's land, as clients get it. Their places are 10 apart.
struct Plot {
  struct Owner {
    std::string name;
    std::vector<int> links;  // nobody has any
  };
  struct District {
    int id = 0;
  };

  int id = 0;
  int x = 0;
  int y = 0;
  int status_id = 0;
  int price = 0;
  std::string price_zone;
  float sale_percent = 0;
  int price_sale = 0;
  std::vector<int> tags_id;
  Owner owner;
  District district;
  float generators_fullness = 0;
};
BOOST_DESCRIBE_STRUCT(Plot::Owner, (), (name, links))
BOOST_DESCRIBE_STRUCT(Plot::District, (), (id))
BOOST_DESCRIBE_STRUCT(Plot, (),
                      (id, x, y, status_id, price, price_zone, sale_percent, price_sale, tags_id,
                       owner, district, generators_fullness))

/// The city that the local backend sells, the same in every run.
class City {
 public:
  struct District {
    int id;
    const char* name;
    int x, y;       // its middle
    bool isHidden;  // from people who have not signed in
  };
  static const std::vector<District>& Districts();
  static std::vector<Plot> PlotsOf(const District& district);

  enum Status { kFree = 1, kBlocked, kBooked, kPaid, kPaidConflict };
  // By their ids, from 1 on.
  static const std::vector<std::string>& Statuses();
  static const std::vector<std::string>& Tags();
};

}  // namespace zevrin::local

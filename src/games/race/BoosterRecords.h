#pragma once
#include <string>
#include <vector>

#include "session/BaseZevResponse.h"

// What the backend says about boosters, the aids that racers buy and use up. The names are its own.

namespace zevrin::games::race {

struct Category {
  int id = 0;
  std::string name;
};
BOOST_DESCRIBE_STRUCT(Category, (), (id, name))

/// An offer of the catalogue. What is owned and used is counted by its type.
struct BoostersInfo {
  int id = 0;
  std::string name;
  std::string description;
  int type_id = 0;
  int price = 0;  // in ZVN
  int uses = 0;
  Category category;
};
BOOST_DESCRIBE_STRUCT(BoostersInfo, (), (id, name, description, type_id, price, uses, category))
using BoostersListResponse = session::ZevResponse<std::vector<BoostersInfo>>;
using BoostersAmountResponse = session::ZevResponse<int>;

/// A purchase.
struct Booster {
  int user_id = 0;
  int skyrush_booster_catalog_id = 0;
  std::string amount;  // a whole number
  int transaction_id = 0;
  std::string updated_at;
  std::string created_at;
  int id = 0;
};
BOOST_DESCRIBE_STRUCT(Booster, (),
                      (user_id, skyrush_booster_catalog_id, amount, transaction_id, updated_at,
                       created_at, id))
using BoosterResponse = session::ZevResponse<Booster>;

}  // namespace zevrin::games::race

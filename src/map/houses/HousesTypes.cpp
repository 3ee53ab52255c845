/*
 * Adds the types used for houses to the engine's registry in one call, and keeps no state itself.
 */
#include "map/houses/HousesTypes.h"

#include "map/houses/HouseProductPinner.h"
#include "map/houses/HousesView.h"

namespace zevrin::map::houses {

using engine::Types;

void RegisterHousesTypes() {
  Types::Add<HouseInfo>();
  Types::Add<HousesView>();
  Types::Add<HouseProductPinner>();
  Types::Add<HousePin>();
  Types::Add<ObjectDataToJsonWriter>();
}

}  // namespace zevrin::map::houses

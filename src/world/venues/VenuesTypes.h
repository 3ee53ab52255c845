/*
 * Declares the call that registers the component types of the venues.
 */
#pragma once

namespace zevrin::world::venues {

void RegisterVenuesTypes();

}  // namespace zevrin::world::venues

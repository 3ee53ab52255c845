/*
 * Registers the component types of the venues with the engine, among them the two schedule loaders
 * but not the base they share.
 */
#include "world/venues/VenuesTypes.h"

#include "engine/json/TextForms.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "world/venues/CameraModvik.h"
#include "world/venues/GetBundle.h"
#include "world/venues/Movers.h"
#include "world/venues/Schedule.h"
#include "world/venues/Show.h"

namespace zevrin::world::venues {

using namespace engine;

void RegisterVenuesTypes() {
  const engine::ForSpaces all;
  Types::Add<ScheduleReceiver>();
  // CurrentPeriodEndTime is a method that the description of ScheduleLoader leaves out, so each of
  // the two loaders gets it as a property here.
  constexpr auto kEndTime = &ScheduleLoader::CurrentPeriodEndTime;
  Types::Add<ScheduleTableLoader>().Property<kEndTime>("CurrentPeriodEndTime");
  Types::Add<ScheduleSettingsLoader>().Property<kEndTime>("CurrentPeriodEndTime");
  Types::Add<ChangeSkybox>();
  Types::Add<ShowControl>();
  Types::Add<MoverUpDownRotate>();
  Types::Add<TextOffsetGoing>();
  Types::Add<CameraModvik>();
  Types::Add<GetBundle>();
}

}  // namespace zevrin::world::venues

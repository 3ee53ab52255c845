#include "games/GamesTypes.h"

#include "engine/scene/Types.h"
#include "games/BonusPickupTrigger.h"
#include "games/BonusShop.h"
#include "games/BuyTicketRequest.h"
#include "games/CalendarManager.h"
#include "games/Checkpoint.h"
#include "games/CompetitionRecord.h"
#include "games/CompetitionRecordSet.h"
#include "games/CompetitionTimeTracker.h"
#include "games/GetCalendarRequest.h"
#include "games/MainMenuPoint.h"
#include "games/PostCalendarRequest.h"
#include "games/RaceTimeDisplay.h"
#include "games/ReActivateTimer.h"
#include "games/SetActiveTrigger.h"
#include "games/ToggleButtonGroup.h"
#include "games/UseTicketRequest.h"
#include "games/Win.h"

namespace zevrin::games {

using engine::Types;

void RegisterGamesTypes() {
  Types::Add<BonusBehaviour>();
  Types::Add<BonusPickupTrigger>();
  Types::Add<BonusShop>();
  Types::Add<Checkpoint>();
  Types::Add<CompetitionTimeTracker>();
  Types::Add<DetectMainMenuPoint>();
  Types::Add<SkrUIElementsHolder>();
  Types::Add<FinishLineTrigger>();
  Types::Add<RaceTimeDisplay>();
  Types::Add<ReActivateTimer>();
  Types::Add<SetActiveTrigger>();
  Types::Add<Win>();

  Types::Add<BuyTicketRequest>();
  Types::Add<CompetitionRecord>();
  Types::Add<CompetitionRecordSet>();
  Types::Add<UseTicketRequest>();

  Types::Add<CalendarManager>();
  Types::Add<DateController>();
  Types::Add<GetCalendarRequest>().Field<&GetCalendarRequest::calendarManager>("CalendarManager");
  Types::Add<PostCalendarRequest>();
  Types::Add<ToggleButton>().Property<&ToggleButton::Checked, &ToggleButton::SetChecked>("Checked");
  Types::Add<ToggleButtonGroup>();
}

}  // namespace zevrin::games

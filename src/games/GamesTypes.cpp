/*
 * Registers the component classes of the games with the engine's type registry, one Types::Add for
 * each class. Nothing here finds classes by itself, so a new component that scenes are to know
 * needs its own line. The abstract LocalPlayerTrigger has none, since it can't be instantiated;
 * only classes derived from it can be.
 */
#include "games/GamesTypes.h"

#include "engine/scene/Types.h"
#include "games/BonusPickupTrigger.h"
#include "games/BonusShop.h"
#include "games/BuyTicketRequest.h"
#include "games/Checkpoint.h"
#include "games/CompetitionRecord.h"
#include "games/CompetitionRecordSet.h"
#include "games/CompetitionTimeTracker.h"
#include "games/MainMenuPoint.h"
#include "games/RaceTimeDisplay.h"
#include "games/ReActivateTimer.h"
#include "games/SetActiveTrigger.h"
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
}

}  // namespace zevrin::games

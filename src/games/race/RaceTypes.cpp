/*
 * Makes the race components known by name, so that scene data can create them, as with "type":
 * "DrawingPeriodManager". It has to run before such a scene is built.
 */
#include "games/race/RaceTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "games/race/BonusPickupTrigger.h"
#include "games/race/BonusShop.h"
#include "games/race/BoosterRequests.h"
#include "games/race/BoosterShop.h"
#include "games/race/BuyTicketRequest.h"
#include "games/race/Checkpoint.h"
#include "games/race/CompetitionRecord.h"
#include "games/race/CompetitionRecordSet.h"
#include "games/race/CompetitionRecordsTable.h"
#include "games/race/CompetitionTimeTracker.h"
#include "games/race/MainMenuPoint.h"
#include "games/race/PrizePeriod.h"
#include "games/race/RaceMenu.h"
#include "games/race/RaceTimeDisplay.h"
#include "games/race/ReActivateTimer.h"
#include "games/race/SetActiveTrigger.h"
#include "games/race/UseTicketRequest.h"
#include "games/race/Win.h"

namespace zevrin::games::race {

using engine::Types;

void RegisterRaceTypes() {
  // Added before the scope object below exists, unlike the other types here: it belongs to the
  // program's first scene.
  Types::Add<LapKeeper>();

  // Lives until the end of the function, so every type added below it is added while it exists.
  const engine::ForSpaces all;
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

  Types::Add<CompetitionRecordsTable>();
  // The managers here only listen to a request component, so a scene needs
  // GetDrawingPeriodApiRequest or GetRewardFundApiRequest along with them.
  Types::Add<DrawingPeriodManager>();
  Types::Add<GetDrawingPeriodApiRequest>();
  Types::Add<GetRewardFundApiRequest>();
  Types::Add<RewardFundManager>();

  Types::Add<BoostersCounter>();
  Types::Add<BuyBoostersRequest>();
  Types::Add<GetBoostersRequest>();
  Types::Add<PostBoostersApiRequest>();
  Types::Add<PostBoostersRequestsManager>();
  Types::Add<UseBoosterRequest>();

  // ZevSkyrushNFTHandler likewise gets its answer from this request.
  Types::Add<GetSkyrushNFTApiRequest>();
  Types::Add<SkyrushShopUI>();
  Types::Add<ZevSkyrushNFTHandler>();
}

}  // namespace zevrin::games::race

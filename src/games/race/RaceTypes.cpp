#include "games/race/RaceTypes.h"

#include "engine/scene/Types.h"
#include "games/race/BoosterRequests.h"
#include "games/race/BoosterShop.h"
#include "games/race/CompetitionRecordsTable.h"
#include "games/race/PrizePeriod.h"
#include "games/race/RaceMenu.h"

namespace zevrin::games::race {

using engine::Types;

void RegisterRaceTypes() {
  Types::Add<CompetitionRecordsTable>();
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

  Types::Add<GetSkyrushNFTApiRequest>();
  Types::Add<SkyrushShopUI>();
  Types::Add<ZevSkyrushNFTHandler>();
}

}  // namespace zevrin::games::race

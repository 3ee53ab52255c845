/*
 * Registers the module's components by type, one call for each, so a new component of this module
 * needs its own line here before scenes can know it.
 */
#include "games/quests/QuestsTypes.h"

#include "engine/scene/ForSpaces.h"
#include "games/quests/CleanOcean.h"
#include "games/quests/CodePuzzle.h"
#include "games/quests/VorqQuiz.h"
#include "games/quests/ZevQuarrowAccessRequest.h"

namespace zevrin::games::quests {

using engine::Types;

void RegisterQuestsTypes() {
  // Lives until the function returns, and so spans all the registrations below.
  const engine::ForSpaces all;
  Types::Add<GetQuestionVorqQuestApiRequest>();
  Types::Add<PostAnswerVorqQuestApiRequest>();
  Types::Add<PostOpenVorqQuestApiRequest>();
  Types::Add<HoverAnswerPoint>();
  Types::Add<VorqMarkersAndObjectsHolder>();
  Types::Add<VorqRequestsManager>();

  Types::Add<BottomTriggerHandler>();
  Types::Add<CleanOceanGameManager>();

  Types::Add<ButtonsMatrixBehaviour>();
  Types::Add<CheckCodeBehaviour>();
  Types::Add<ZevQuarrowAccessRequest>();
}

}  // namespace zevrin::games::quests

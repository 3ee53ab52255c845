/*
 * Enters the components of the small staged scenes in the engine's type table, in groups: the mode
 * controller, the painting room, chess with cooking and score, then figures and vehicles.
 * RegisterPropsTypes() calls it last, so one call from outside covers these types too. An Add
 * alone is enough for most of them; methods chained to it are entered under the given string, as
 * with SetGlobalScore, which goes by "GlobalScore".
 */
#include "world/props/Burger.h"
#include "world/props/Chess.h"
#include "world/props/GameManager.h"
#include "world/props/Painting.h"
#include "world/props/PropsTypes.h"
#include "world/props/SceneModeController.h"
#include "world/props/Shows.h"
#include "world/props/Traffic.h"

namespace zevrin::world::props {

using namespace engine;

void RegisterMiniSceneTypes() {
  using Modes = SceneModeController;
  // The strings don't follow a renamed method, so whatever calls by the old text needs the old
  // string kept.
  Types::Add<Modes>()
      .Method<&Modes::ActivateSlowMusicMode>("ActivateSlowMusicMode")
      .Method<&Modes::ActivateFastMusicMode>("ActivateFastMusicMode")
      .Method<&Modes::ActivateEventMode>("ActivateEventMode")
      .Method<&Modes::ActivateDemoMode>("ActivateDemoMode")
      .Method<&Modes::ToggleMusicFXMode>("ToggleMusicFXMode")
      .Method<&Modes::StartFXAnimations>("StartFXAnimations")
      .Method<&Modes::StopFXAnimations>("StopFXAnimations")
      .Method<&Modes::SetAnimatorState>("SetAnimatorState")
      .Method<&Modes::ActivateAllAnimators>("ActivateAllAnimators")
      .Method<&Modes::SetSceneLightColor>("SetSceneLightColor")
      .Method<&Modes::SetSpotLightColor>("SetSpotLightColor")
      .Method<&Modes::ResetButterflyAnimation>("ResetButterflyAnimation");

  Types::Add<PaintController>();
  Types::Add<triggerJumpDino>();
  // Floor has no members, but Bucket looks for it by type to tell what it has hit.
  Types::Add<Floor>();
  Types::Add<Bucket>();
  Types::Add<PaintingOpacity>();
  Types::Add<PaintingVideoController>();
  Types::Add<DinoController>();

  Types::Add<ChessController>();
  Types::Add<ChessCollapse>();
  Types::Add<CookingPoint>();
  Types::Add<BurgerIngredient>();
  // Scenes write the score by a call; a copy starts without points.
  Types::Add<GameManager>().Method<&GameManager::SetGlobalScore>("GlobalScore");

  Types::Add<MoveNPC>();
  Types::Add<FireworkController>();
  Types::Add<SetPosition>();
  Types::Add<CarController>();
  Types::Add<NPCController>();
}

}  // namespace zevrin::world::props

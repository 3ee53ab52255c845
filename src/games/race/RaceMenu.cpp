/*
 * Passes on that the player is a holder, and hands the picked room to the scene loader.
 */
#include "games/race/RaceMenu.h"

#include "content/AddressableSceneLoader.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::games::race {

void ZevSkyrushNFTHandler::Take(const SkyrushNFTResponse& answer) {
  engine::LogInfo(Tag() + "On Success SkyrushNFT request " + engine::ToText(answer.data));
  if (answer.data) OnSkyrushNFTSet.Raise(true);
}

void SkyrushShopUI::LoadSelectedLevel() {
  // Doesn't return here: the loader gets the empty name and falls back to its default scene.
  if (selected_room_uid.empty()) engine::LogError("Level is not selected", this);
  engine::Ref(Owner().Get<content::AddressableSceneLoader>())->LoadSceneAsync(selected_room_uid);
}

}  // namespace zevrin::games::race

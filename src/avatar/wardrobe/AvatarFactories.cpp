/*
 * Loads one of two finished avatars by its address and puts a copy into the scene; a missing one
 * ends the task with an exception.
 */
#include "avatar/wardrobe/AvatarFactories.h"

#include "engine/core/Console.h"

namespace zevrin::avatar::wardrobe {

using namespace engine;

Task<Ref<SceneObject>> VirevaraAvatarFactory::CreateAvatar(Ref<ScriptableCharacterSet>, int gender,
                                                           ui::SpawnInfo spawnInfo) {
  const std::string address = gender == 0 ? womanAddress : manAddress;
  const auto provider = assetProvider_;  // the factory may go meanwhile
  const auto loading = provider->Load<SceneObject>(address);
  const Ref<SceneObject> original = co_await loading;
  if (!original) throw std::runtime_error("There is no avatar at " + address);
  LogInfo("VirevaraAvatarFactory: avatar created! address:" + address +
          " gender:" + ToText(gender));
  co_return &ui::InstantiateAsGameObject(*original, spawnInfo);
}

Task<Ref<SceneObject>> CustomizedAvatarFactory::CreateAvatar(Ref<ScriptableCharacterSet>, int,
                                                             ui::SpawnInfo) {
  // This is no coroutine, as it has no co_await or co_return, so the exception meets the caller at
  // the call itself and not when the task is awaited.
  throw std::logic_error("CustomizedAvatarFactory is not implemented");
}

}  // namespace zevrin::avatar::wardrobe

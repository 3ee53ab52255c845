#include "content/objects/ObjectsTypes.h"

#include "content/objects/AddressableGameObjectLoader.h"
#include "content/objects/AddressableResources.h"
#include "content/objects/PrefabOverrides.h"
#include "content/objects/Spawners.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"

namespace zevrin::content::objects {

using engine::Types;

namespace {

// Of the overloads, the one that wiring can call.
template <class Class, class Result>
constexpr auto ByKey(Result (Class::*method)(const std::string&)) {
  return method;
}

}  // namespace

void RegisterObjectsTypes() {
  Types::Add<AddressableResources>();

  const engine::ForSpaces rest;
  Types::Add<AddressablePrefab>();
  Types::Add<PrefabOverrides>();
  Types::Add<AddressablePrefabConverter>();
  Types::Add<AddressablePrefabLoader>()
      .Method<ByKey(&AddressablePrefabLoader::Spawn)>("Spawn")
      // A wire has no use for the copy, and a server that never answers would hold the program.
      .Method<ByKey(&AddressablePrefabLoader::Spawn)>("Instantiate");
  Types::Add<PlayerSpawner>().Method<ByKey(&PlayerSpawner::SetPrefab)>("SetPrefab");
  Types::Add<AddressableGameObjectLoader>();
  Types::AddByFullName<loading_utils::AddressableGameObjectLoader>();
}

}  // namespace zevrin::content::objects

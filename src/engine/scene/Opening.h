#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Asset.h"
#include "engine/scene/Scene.h"

namespace engine {

/// Raised when a scene's objects are there, before their callbacks run; those that it replaces have
/// ended. What a listener adds to the scene begins together with it.
Event<Scene, LoadMode>& OnSceneOpening();

/// The key of the file that a scene was read from, "scenes/Rooftop", which Scenes::Load() was given
/// in place of a name. Its name if it has no file.
std::string KeyOf(Scene scene);

/// Opens a scene that was fetched, like OpenScene(). `claim` is called just before it is read: it
/// sees to it that all files are those of the catalog that it comes with, and tells about that.
SceneLoading OpenFetchedScene(std::string_view key, LoadMode mode, bool activate,
                              std::function<Space()> claim);

/// Has files read for a scene on its way in, which opens after that: see ReadAhead. `find` is asked
/// on other threads.
void ReadAheadFor(Scene scene, LoadMode mode, const Assets::Finder& find);

/// Opens one that lies elsewhere, such as in a bundle, as a further scene of the space that asks.
SceneLoading OpenFurtherScene(std::string_view key);

/// The space whose scene is being read has begun: the scenes of the one before have ended.
void EnterNextSpace();
/// While a scene that takes the place of the open ones is read and begins: whether what was loaded
/// for that space goes with those.
bool IsToEnd(const Space& space);

}  // namespace engine

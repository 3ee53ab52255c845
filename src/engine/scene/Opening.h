#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Scene.h"

namespace engine {

/// Raised when a scene's objects are there, before their callbacks run; those that it replaces have
/// ended. What a listener adds to the scene begins together with it.
Event<Scene, LoadMode>& OnSceneOpening();

/// Opens a scene that was fetched, like OpenScene(). `claim` is called just before it is read: it
/// sees to it that all files are those of the catalog that it comes with, and names the address.
SceneLoading OpenFetchedScene(std::string_view key, LoadMode mode, bool activate,
                              std::function<std::string()> claim);

/// The address of the catalog that the open scene came with; none if it wasn't fetched. This tells
/// spaces apart: their folders are names that catalogs give themselves, and may be those of others.
const std::string& CatalogOfOpenScene();

// For those who open scenes. The next one is the open one when those that it replaces have ended.
void SetCatalogOfNextScene(std::string address);
void EnterNextScene();

}  // namespace engine

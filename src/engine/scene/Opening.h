#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/scene/Scene.h"

namespace engine {

/// A downloaded space, as the program knows it: what its files call themselves may be another's.
struct Space {
  std::string folder;   // where they are among the assets, "spaces/Rooftop"
  std::string address;  // of its catalog, which tells spaces apart; none if it wasn't fetched
  std::string place;    // of that, see ContentCatalog; what is kept for the space goes by this
};

/// Raised when a scene's objects are there, before their callbacks run; those that it replaces have
/// ended. What a listener adds to the scene begins together with it.
Event<Scene, LoadMode>& OnSceneOpening();

/// Opens a scene that was fetched, like OpenScene(). `claim` is called just before it is read: it
/// sees to it that all files are those of the catalog that it comes with, and tells about that.
SceneLoading OpenFetchedScene(std::string_view key, LoadMode mode, bool activate,
                              std::function<Space()> claim);

/// The open one. Each visit has another, also to the same.
const std::shared_ptr<const Space>& TheSpace();

// For those who open scenes. The next one is the open one when the scenes that it replaces have
// ended.
void SetNextSpace(Space next);
void EnterNextSpace();
/// "spaces/Rooftop" for what lies there.
std::string FolderOfSpace(std::string_view key);

}  // namespace engine

/*
 * Fetches shaders from the content and lets the ModelImporter find them by name. OnGameStart sets
 * two hooks: one loads the shaders, the other looks a name up in the map that Keep fills. Callers
 * of PreloadAddressableShaders share one running task and read its outcome from _shadersPreloaded.
 * Once that is true, nothing is loaded again.
 */
#include "avatar/rig/AddressablesGTLFLoader.h"

#include <map>

#include "engine/content/Content.h"
#include "engine/core/Console.h"
#include "engine/models/ModelImporter.h"
#include "engine/scene/Types.h"
#include "engine/view/Shader.h"

namespace zevrin::avatar::rig {

using namespace engine;

namespace {

const std::string kTag = "[AddressablesGTLFLoader] ";

std::map<std::string, std::string> shaders;  // from their names to what materials call them
Task<> preloadTask;
bool _shadersPreloaded = false;

void Keep(const Object& loaded, const ContentLocation& location) {
  // Compares the exact type, so a class derived from Shader is skipped too. Skipping doesn't count
  // as a failure of the load.
  if (typeid(loaded) != typeid(Shader)) {
    return LogWarning(kTag + "Skipped non-shader asset with label 'preload-shaders': " +
                      loaded.Describe() + " (" + NameOf(typeid(loaded)) + ")");
  }
  LogInfo(kTag + "Preloaded shader: " + loaded.Describe());
  // A shader "Glass" with the asset "x/glass" is entered as "@x/glass". If a name comes twice, the
  // later one wins.
  shaders[loaded.Describe()] = '@' + location.asset;
}

/// Whether all could be had.
Task<bool> LoadAll() {
  for (const ContentLocation& location : Content::Find("preload-shaders", ContentKind::Asset)) {
    auto load = Content::Load(location.key);
    const auto end = load.Completion();
    try {
      co_await end;
    } catch (const std::exception&) {
      // One failed asset ends the whole load. Shaders entered before it stay in the map, and a
      // retry writes them again.
      load.Release();
      co_return false;
    }
    Keep(*load.Result(), location);
    // Can be released already, as Keep stores only text.
    load.Release();
  }
  co_return true;
}

// Catches standard exceptions itself, so that those who wait for the shared task just find
// _shadersPreloaded still false.
Task<> LoadShadersAsync() {
  try {
    const auto loading = LoadAll();
    _shadersPreloaded = co_await loading;
  } catch (const std::exception& error) {
    LogError(kTag + "Exception during shader loading: " + error.what());
    co_return;
  }
  if (_shadersPreloaded) {
    LogInfo(kTag + "All shaders with label 'preload-shaders' (" + std::to_string(shaders.size()) +
            ") have been loaded.");
  } else {
    LogError(kTag + "Failed to load shaders with label 'preload-shaders'.");
  }
}

}  // namespace

void AddressablesGTLFLoader::OnGameStart() {
  LogInfo(kTag + "Registering materialPrerequisiteResolver and ShaderResolver.");
  ModelImporter::materialPrerequisiteResolver = PreloadAddressableShaders;
  ModelImporter::ShaderResolver = [](const std::string& name) {
    const auto found = shaders.find(name);
    return found == shaders.end() ? std::nullopt : std::optional(found->second);
  };
}

Task<bool> AddressablesGTLFLoader::PreloadAddressableShaders() {
  if (_shadersPreloaded) {
    LogInfo(kTag + "Shaders already preloaded.");
    co_return true;
  }
  // If two models ask at once, the second joins the first one's task. A task that is done but left
  // the flag false is replaced, which is the retry.
  if (preloadTask && !preloadTask.IsDone()) {
    LogInfo(kTag + "Preload already in progress. Awaiting existing task.");
  } else {
    LogInfo(kTag + "PreloadAddressableShaders");
    preloadTask = LoadShadersAsync();
  }
  // Waits on its own copy, since another call may replace preloadTask in the meantime.
  const Task<> preload = preloadTask;
  co_await preload;
  co_return _shadersPreloaded;
}

}  // namespace zevrin::avatar::rig

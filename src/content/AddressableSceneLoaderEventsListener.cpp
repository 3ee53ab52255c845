/*
 * Passes the program-wide static events of the scene loaders on to the events of one component,
 * from when it is enabled until it is disabled. A single list pairs every source with its relay,
 * and both enabling and disabling walk that list, so whatever was added is also removed.
 */
#include "content/AddressableSceneLoaderEventsListener.h"

namespace zevrin::content {

// Calls use once for each pair. The argument types differ from pair to pair, which is why the
// callers take both parameters as auto.
template <class Use>
void AddressableSceneLoaderEventsListener::ForEachRelay(Use use) {
  using Self = AddressableSceneLoaderEventsListener;
  using Loader = AddressableSceneLoader;
  using Text = std::string;
  use(Loader::OnSceneLoadStartedGlobal, &Self::Relay<&Self::OnStartLoading, Text>);
  use(Loader::OnSceneSizeDiscoveredGlobal, &Self::Relay<&Self::OnSizeDiscovered, Text>);
  use(Loader::OnSceneLoadProgressUpdateGlobal, &Self::Relay<&Self::OnProgressUpdate, float>);
  use(Loader::OnSceneLoadProgressInfoGlobal, &Self::Relay<&Self::OnProgressInfo, Text>);
  use(Loader::OnSceneLoadFailedGlobal, &Self::Relay<&Self::OnLoadFailure, Text>);
  use(Loader::OnSceneUnavailableGlobal, &Self::Relay<&Self::OnUnavailable, Text>);
  use(Loader::OnSceneDownloadFinishedGlobal, &Self::Relay<&Self::OnDownloadFinished, Text>);
  use(Loader::OnSceneLoadSuccessGlobal, &Self::Relay<&Self::OnLoadSuccess, Loader::SceneInstance>);
}

void AddressableSceneLoaderEventsListener::WhenEnabled() {
  ForEachRelay([this](auto& event, auto relay) { event.Add(this, relay); });
}
void AddressableSceneLoaderEventsListener::WhenDisabled() {
  ForEachRelay([this](auto& event, auto relay) { event.Remove(this, relay); });
}

}  // namespace zevrin::content

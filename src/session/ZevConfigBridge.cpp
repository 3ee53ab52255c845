/*
 * Passes outside messages on to the session, which may not exist yet. Tokens, names and ids go
 * through WithSession(), whose routine waits for ZevConfig::Instance. Scene loads go through
 * WhenAllIsLoaded(): the wish is put into deferredAction_, the catalogs are requested, and
 * OnAllLocationsLoaded() takes it out and hands it to WithSession(), so it waits for both. The
 * choice of dev or prod goes straight to Environment.
 */
#include "session/ZevConfigBridge.h"

#include "engine/core/Console.h"
#include "session/Environment.h"
#include "session/ZevConfig.h"

namespace zevrin::session {

using engine::LogInfo;

void ZevConfigBridge::SetToken(const std::string& token) {
  // Captured by copy, since the routine may run frames later, when the caller's string is gone.
  WithSession([token](ZevConfig& session) { session.SetToken(token); });
}

void ZevConfigBridge::SetNetworkRoomName(const std::string& name) {
  WithSession([name](ZevConfig& session) { session.SetNetworkRoomName(name); });
}

void ZevConfigBridge::SetParcelId(int id) {
  WithSession([id](ZevConfig& session) { session.SetParcelId(id); });
}

void ZevConfigBridge::SetDevConfig() {
  Environment::Instance().SetDevConfig();
}

void ZevConfigBridge::SetProdConfig() {
  Environment::Instance().SetProdConfig();
}

void ZevConfigBridge::SetBaseURL(const std::string& url) {
  LogInfo("[ZevConfigBridge] (Deprecated!) SetBaseURL '" + url + "'", this);
}

void ZevConfigBridge::SetSceneName(const std::string& name) {
  ListenToLoader();
  WithSession([name](ZevConfig& session) {
    session.SetSceneName(name);
    session.SetNextSceneName(name);
  });
  // The name needs only a session, the load needs the catalogs too, so the name is asked for
  // first.
  LoadNextScene();
}

void ZevConfigBridge::LoadNextScene() {
  LogInfo("[ZevConfigBridge] LoadNextScene deferred", this);
  WhenAllIsLoaded([](ZevConfig& session) { session.LoadNextScene(); });
}

void ZevConfigBridge::LoadDefaultScene() {
  LogInfo("[ZevConfigBridge] LoadDefaultScene deferred", this);
  WhenAllIsLoaded([](ZevConfig& session) { session.LoadDefaultScene(); });
}

void ZevConfigBridge::SetBaseURLDefault() {
  LogInfo("[ZevConfigBridge] SetBaseURLDefault, loading default scene deferred", this);
  WhenAllIsLoaded([](ZevConfig& session) {
    LogInfo("[ZevConfigBridge] ZevConfigAvailable -> LoadDefaultScene '" +
            ZevConfig::defaultSceneName + "'");
    session.LoadDefaultScene();
  });
}

engine::Routine ZevConfigBridge::WaitForSession(Action action) {
  while (!ZevConfig::Instance) co_await engine::NextFrame();
  action(*ZevConfig::Instance);
}

void ZevConfigBridge::WhenAllIsLoaded(Action action) {
  // There is one slot: LoadNextScene() followed by LoadDefaultScene() before the catalogs are in
  // loads just the default scene.
  deferredAction_ = std::move(action);
  if (!loadAllCatalogsBehaviour) {
    return engine::LogError("[ZevConfigBridge] loadAllCatalogsBehaviour is null", this);
  }
  LogInfo("[ZevConfigBridge] OnBeforeCatalogsLoadingRequested", this);
  // Registered before the request, so that an answer that comes at once is heard.
  ListenToLoader();
  OnBeforeCatalogsLoadingRequested.Raise();
  loadAllCatalogsBehaviour->RequestCatalogsInfo();
}

void ZevConfigBridge::ListenToLoader() {
  // A second registration is avoided; without a loader isListening_ stays false, so a later call
  // tries again.
  if (isListening_ || !loadAllCatalogsBehaviour) return;
  LogInfo("[ZevConfigBridge] Registering OnAllLocationsLoaded listener", this);
  loadAllCatalogsBehaviour->OnAllLocationsLoaded.Add(this, &ZevConfigBridge::OnAllLocationsLoaded);
  isListening_ = true;
}

void ZevConfigBridge::OnAllLocationsLoaded() {
  LogInfo("[ZevConfigBridge] OnAllLocationsLoaded", this);
  if (!deferredAction_) {
    return LogInfo("[ZevConfigBridge] No deferred action to execute", this);
  }
  LogInfo("[ZevConfigBridge] Executing deferred action", this);
  // Emptied before it runs, so a further OnAllLocationsLoaded finds nothing to repeat.
  WithSession(std::exchange(deferredAction_, {}));
}

void ZevConfigBridge::WhenDisabled() {
  if (!isListening_) return;
  LogInfo("[ZevConfigBridge] Unregistering OnAllLocationsLoaded listener", this);
  if (loadAllCatalogsBehaviour) {
    loadAllCatalogsBehaviour->OnAllLocationsLoaded.Remove(this,
                                                          &ZevConfigBridge::OnAllLocationsLoaded);
  }
  // Lets the next scene wish register again.
  isListening_ = false;
}

}  // namespace zevrin::session

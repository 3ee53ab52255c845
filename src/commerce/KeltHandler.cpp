/*
 * Loads a person's batteries and their statistics, and sends harvests and activations. Opening
 * starts two requests at once, and keltDataLoaded is raised when both have answered. IsUpdating
 * tells that a change is under way, IsPageLoading that a page is. Listeners are attached only
 * while the component is enabled.
 */
#include "commerce/KeltHandler.h"

#include "engine/scene/Listen.h"
#include "engine/scene/SceneObject.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"
#include "ui/media/ZevMobileNotifications.h"

namespace zevrin::commerce {

using engine::WebResult;
using session::Outcome;

namespace {

// Keeps the request that a scene has set, or else adds one to the object and stores it in the
// reference.
template <class Request>
Request& Supply(engine::Ref<Request>& request, engine::SceneObject& object) {
  if (!request) request = &object.Add<Request>();
  return *request;
}

}  // namespace

void KeltHandler::WhenCreated() {
  Instance = this;
  // The three requests that read are marked as replaceable by a newer one; those that change
  // something are left with their default. All have to exist before ListenToAll() attaches to
  // them.
  Supply(batteriesGetRequest, Owner()).isCanBeReplacedByNew = true;
  Supply(batteriesPageGetRequest, Owner()).isCanBeReplacedByNew = true;
  Supply(batteriesStatisticsGetRequest, Owner()).isCanBeReplacedByNew = true;
  Supply(harvestPostRequest, Owner());
  Supply(activateAllPostRequest, Owner());
  Supply(activateOneRequest, Owner());
}

void KeltHandler::WhenEnabled() {
  // Set again because another handler may have become the instance while this one was disabled.
  Instance = this;
  ListenToAll(true);
}

void KeltHandler::WhenDisabled() {
  ListenToAll(false);
  // The answers that would clear these are not heard any more.
  IsUpdating = IsPageLoading = isBatteriesGet_ = isStatisticsGet_ = false;
}

void KeltHandler::ListenToAll(bool listens) {
  engine::Listen(listens, batteriesGetRequest, this, &KeltHandler::OnBatteries,
                 &KeltHandler::OnErrorCommon);
  engine::Listen(listens, batteriesStatisticsGetRequest, this, &KeltHandler::OnStatistics,
                 &KeltHandler::OnErrorCommon);
  engine::Listen(listens, harvestPostRequest, this, &KeltHandler::OnHarvested,
                 &KeltHandler::OnHarvestError);
  engine::Listen(listens, activateAllPostRequest, this, &KeltHandler::OnActivated,
                 &KeltHandler::OnActivationError);
  engine::Listen(listens, activateOneRequest, this, &KeltHandler::OnActivated,
                 &KeltHandler::OnActivationError);
  if (!batteriesPageGetRequest) return;
  // Before the screen hears of a page, for that may ask for the next one at once.
  engine::Listen(listens, batteriesPageGetRequest->onSuccessRawData, this, &KeltHandler::OnPage);
  engine::Listen(listens, batteriesPageGetRequest->onError, this, &KeltHandler::OnPageError);
}

void KeltHandler::OpenKelt() {
  // Raised also for somebody who isn't logged in, for whom nothing is loaded.
  keltOpen.Raise();
  if (session::ZevConfig::IsLoggedIn()) LoadAll();
}

void KeltHandler::LoadAll() {
  // Otherwise the batteries of an earlier load and the statistics of this one could pass for a
  // complete pair.
  isBatteriesGet_ = isStatisticsGet_ = false;
  batteriesGetRequest->Send();
  batteriesStatisticsGetRequest->Send();
}

void KeltHandler::LoadPage(bool isActiveBatteries, int page) {
  IsCurrentRequestPageForActive = batteriesPageGetRequest->IsActive = isActiveBatteries;
  batteriesPageGetRequest->Page = page;
  // Set before Send(), so that a failure reported during that call can still clear it.
  IsPageLoading = true;
  batteriesPageGetRequest->Send();
}

void KeltHandler::Harvest() {
  harvestPostRequest->Send();
  // Read back after sending, so a Send() that started nothing doesn't leave the screen waiting.
  IsUpdating = harvestPostRequest->IsBusy();
}

void KeltHandler::ActivateOne(int id) {
  activateOneRequest->BatteryId = id;
  // Refused only if something else is under way. While activateOneRequest itself is busy, the call
  // goes on to Send(), as that request can have more than one battery to do.
  if (IsUpdating && !activateOneRequest->IsBusy()) return activateOneRequest->RefuseMeanwhile();
  activateOneRequest->Send();
  IsUpdating = activateOneRequest->IsBusy();
}

void KeltHandler::ActivateAll() {
  // Stricter than ActivateOne(): a running activation of a single battery refuses this too.
  if (IsUpdating) return activateAllPostRequest->RefuseMeanwhile();
  activateAllPostRequest->Send();
  IsUpdating = activateAllPostRequest->IsBusy();
}

void KeltHandler::OnBatteries(const BatteriesResponse& response) {
  userBatteriesInfo = response.data;
  // Without active units no page is asked for.
  if (userBatteriesInfo.data.active.units != 0) batteriesPageGetRequest->Send();
  ui::media::IAppHarvestNotification::CreateHarvestNotification(response);
  isBatteriesGet_ = true;
  CheckLoaded();
}

void KeltHandler::OnStatistics() {
  isStatisticsGet_ = true;
  CheckLoaded();
}

void KeltHandler::CheckLoaded() {
  if (!isBatteriesGet_ || !isStatisticsGet_) return;
  // Cleared before the event, so a listener may call LoadAll() at once without its new flags being
  // lost.
  isBatteriesGet_ = isStatisticsGet_ = false;
  keltDataLoaded.Raise();
}

void KeltHandler::OnPageError(WebResult result, const std::string& error) {
  IsPageLoading = false;
  NoteFailure(Outcome::Of(result, error),
              engine::Format("KeltHandler OnPageError result:{0} error:{1}", result, error), this);
}

void KeltHandler::OnHarvested() {
  // Cleared before onHarvest, so a listener can start the next change straight away.
  IsUpdating = false;
  onHarvest.Raise(true);
  harvestPostRequest->TellOfSuccess();
}

void KeltHandler::OnHarvestError(WebResult result, const std::string& error) {
  IsUpdating = false;
  OnErrorCommon(result, error);
  onHarvest.Raise(false);
}

void KeltHandler::OnActivated() {
  // Activations of one and of all end here. The flag stays true while activateOneRequest has more
  // to do.
  IsUpdating = activateOneRequest->HasMore();
  onActivateAll.Raise(true);
}

void KeltHandler::OnActivationError(WebResult result, const std::string& error) {
  // A failure doesn't clear the flag either if more activations are to come.
  IsUpdating = activateOneRequest->HasMore();
  OnErrorCommon(result, error);
  onActivateAll.Raise(false);
}

// Also hears failures of the two loading requests. The flag of the failed one stays false, so
// keltDataLoaded isn't raised for that load.
void KeltHandler::OnErrorCommon(WebResult result, const std::string& error) {
  NoteFailure(Outcome::Of(result, error),
              engine::Format("KeltHandler OnErrorCommon result:{0} error:{1}", result, error),
              this);
}

}  // namespace zevrin::commerce

#include "commerce/KeltHandler.h"

#include "commerce/Listen.h"
#include "commerce/Toast.h"
#include "engine/scene/SceneObject.h"
#include "session/ZevConfig.h"
#include "ui/AppConstants.h"
#include "ui/media/ZevMobileNotifications.h"

namespace zevrin::commerce {

using engine::WebResult;

namespace {

template <class Request>
Request& Supply(engine::Ref<Request>& request, engine::SceneObject& object) {
  if (!request) request = &object.Add<Request>();
  return *request;
}

}  // namespace

void KeltHandler::WhenCreated() {
  Instance = this;
  Supply(batteriesGetRequest, Owner()).isCanBeReplacedByNew = true;
  Supply(batteriesPageGetRequest, Owner()).isCanBeReplacedByNew = true;
  Supply(batteriesStatisticsGetRequest, Owner()).isCanBeReplacedByNew = true;
  Supply(harvestPostRequest, Owner()).isCanBeReplacedByNew = true;
  Supply(activateAllPostRequest, Owner()).isCanBeReplacedByNew = true;
  Supply(activateOneRequest, Owner());
}

void KeltHandler::WhenDisabled() {
  ListenToAll(false);
  // The answers that would clear these are not heard any more.
  IsUpdating = IsPageLoading = isBatteriesGet_ = isStatisticsGet_ = false;
}

void KeltHandler::ListenToAll(bool listens) {
  Listen(listens, batteriesGetRequest, this, &KeltHandler::OnBatteries,
         &KeltHandler::OnErrorCommon);
  Listen(listens, batteriesStatisticsGetRequest, this, &KeltHandler::OnStatistics,
         &KeltHandler::OnErrorCommon);
  Listen(listens, harvestPostRequest, this, &KeltHandler::OnHarvested, &KeltHandler::OnUpdateError);
  Listen(listens, activateAllPostRequest, this, &KeltHandler::OnActivatedAll,
         &KeltHandler::OnUpdateError);
  Listen(listens, activateOneRequest, this, &KeltHandler::OnActivatedOne,
         &KeltHandler::OnUpdateError);
  if (!batteriesPageGetRequest) return;
  // Before the screen hears of a page, for that may ask for the next one at once.
  Listen(listens, batteriesPageGetRequest->onSuccessRawData, this, &KeltHandler::OnPage);
  Listen(listens, batteriesPageGetRequest->onError, this, &KeltHandler::OnPageError);
}

void KeltHandler::OpenKelt() {
  keltOpen.Raise();
  if (session::ZevConfig::IsLoggedIn()) LoadAll();
}

void KeltHandler::LoadAll() {
  isBatteriesGet_ = isStatisticsGet_ = false;
  batteriesGetRequest->Send();
  batteriesStatisticsGetRequest->Send();
}

void KeltHandler::LoadPage(bool isActiveBatteries, int page) {
  IsCurrentRequestPageForActive = batteriesPageGetRequest->IsActive = isActiveBatteries;
  batteriesPageGetRequest->Page = page;
  IsPageLoading = true;
  batteriesPageGetRequest->Send();
}

void KeltHandler::Harvest() {
  IsUpdating = true;
  harvestPostRequest->Send();
}

void KeltHandler::ActivateOne(int id) {
  if (std::exchange(IsUpdating, true)) return;
  activateOneRequest->BatteryId = id;
  activateOneRequest->Send();
}

void KeltHandler::ActivateAll() {
  if (std::exchange(IsUpdating, true)) return;
  activateAllPostRequest->Send();
}

void KeltHandler::OnBatteries(const BatteriesResponse& response) {
  userBatteriesInfo = response.data;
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
  isBatteriesGet_ = isStatisticsGet_ = false;
  keltDataLoaded.Raise();
}

void KeltHandler::OnPageError(WebResult result, const std::string& error) {
  IsPageLoading = false;
  engine::LogError(engine::Format("KeltHandler OnPageError result:{0} error:{1}", result, error),
                   this);
}

void KeltHandler::OnHarvested(const BoolDataResponse& response) {
  IsUpdating = false;
  onHarvest.Raise(response.data.success);
  if (response.data.success) {
    ShowToast(ui::NotificationType::Success, ui::AppConstants::HarvestSuccessful);
  }
}

void KeltHandler::OnActivatedAll(const BoolDataResponse& response) {
  IsUpdating = false;
  onActivateAll.Raise(response.data.success);
}

void KeltHandler::OnActivatedOne() {
  IsUpdating = false;
  onActivateAll.Raise(true);
}

void KeltHandler::OnUpdateError(WebResult result, const std::string& error) {
  IsUpdating = false;
  OnErrorCommon(result, error);
}

void KeltHandler::OnErrorCommon(WebResult result, const std::string& error) {
  engine::LogError(engine::Format("KeltHandler OnErrorCommon result:{0} error:{1}", result, error),
                   this);
}

}  // namespace zevrin::commerce

#include "quellin/cloud/CloudService.h"

#include "quellin/cloud/CloudUniqueIdPool.h"
#include "quellin/cloud/ReportConnection.h"
#include "quellin/foundation/SimulatorUtility.h"

namespace quellin::cloud {
namespace {

CloudUniqueId OrBorrowed(CloudUniqueId id, bool isBorrowed, const std::string& projectId) {
  return isBorrowed ? CloudUniqueIdPool::Get(projectId) : id;
}

}  // namespace

CloudService::Ptr CloudService::ForClient(CloudUniqueId uniqueId, const RuntimeSettings& settings) {
  const Ptr service(new CloudService(std::move(uniqueId), settings));
  service->auth_->services = service;
  return service;
}

CloudService::Ptr CloudService::ForSimulator(const RuntimeSettings& settings) {
  static auto* shared = new Ptr;
  if (!*shared) {
    *shared = ForClient({"SimulatorInCloud"}, settings);
    const SessionToken token{SimulatorUtility::AuthToken().value_or("")};
    (*shared)->auth_->KeepSession(token).Forget();
  }
  return *shared;
}

CloudService::CloudService(CloudUniqueId uniqueId, const RuntimeSettings& settings)
    : settings_(settings),
      isIdBorrowed_(uniqueId.text.empty() && !settings.projectID.empty()),
      uniqueId_(OrBorrowed(std::move(uniqueId), isIdBorrowed_, settings.projectID)),
      requestFactory_(std::make_shared<RequestFactory>(settings, true)),
      auth_(std::make_shared<AuthClient>(requestFactory_, settings.projectID, uniqueId_)) {
  requestFactory_->OnWebSocketEvent().Add(this, &CloudService::WhenWebSocketEvent);
}

CloudService::~CloudService() {
  Dispose();
}

void CloudService::Dispose() {
  if (std::exchange(isDisposed_, true)) return;
  requestFactory_->OnWebSocketEvent().Remove(this, &CloudService::WhenWebSocketEvent);
  for (const auto& feature : std::vector(features_)) {
    auth_->OnLogin.Remove(feature.get(), &CloudFeature::WhenLoggedIn);
    auth_->OnLogout.Remove(feature.get(), &CloudFeature::WhenLoggedOut);
    feature->WhenDisposed();
  }
  auth_->Dispose();
  requestFactory_->Dispose();
  if (isIdBorrowed_) CloudUniqueIdPool::Release(settings_.projectID, uniqueId_);
}

bool CloudService::IsConnectedToCloud() const {
  return requestFactory_->IsReady();
}

std::shared_ptr<CloudRoomsService> CloudService::GetRoomServiceForRegion(
    const std::string& region) {
  auto& service = rooms_[region];
  if (!service) {
    service = std::make_shared<CloudRoomsService>(region, auth_, settings_.simulatorSlug);
  }
  return service;
}

void CloudService::Attach(std::shared_ptr<CloudFeature> feature) {
  features_.push_back(feature);
  if (isDisposed_) return feature->WhenDisposed();
  auth_->OnLogin.Add(feature.get(), &CloudFeature::WhenLoggedIn);
  auth_->OnLogout.Add(feature.get(), &CloudFeature::WhenLoggedOut);
  if (auth_->LoggedIn()) feature->WhenLoggedIn(auth_->GetPlayerAccount()->GetLoginResponse());
}

void CloudService::WhenWebSocketEvent(WebSocketEvent event, const std::string&) {
  if (event == WebSocketEvent::ConnectionError) OnConnectionLost.Raise();
  if (event == WebSocketEvent::Connected) ReportConnection(*requestFactory_, settings_, uniqueId_);
}

}  // namespace quellin::cloud

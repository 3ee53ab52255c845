/*
 * Builds a login with its request factory and account client, and ties the lifetime of the
 * features to it. The factories choose who owns the login: a player's service ends it on disposal,
 * while simulators that share credentials get services around one AuthClient that none of them
 * ends. Features subscribe to login and logout through Attach() and are unsubscribed and told in
 * Dispose(), the path that the destructor and DisposeAsync() also take. The cancelled token of
 * disposed_ is the one mark of a service that has ended, and the waits, IsBusy() and Attach() go
 * by it.
 */
#include "quellin/cloud/CloudService.h"

#include <algorithm>

#include "quellin/cloud/CloudUniqueIdPool.h"
#include "quellin/cloud/ReportConnection.h"
#include "quellin/foundation/SimulatorUtility.h"

namespace quellin::cloud {
namespace {

// Takes the AuthClient and the token by value, so that the waiting coroutine holds both itself and
// never touches the CloudService, which may be gone before the wait ends.
engine::Task<bool> WaitForLogin(std::shared_ptr<AuthClient> auth, engine::CancelToken cancel) {
  // Comes before the check for readiness, so that a disposed service cancels the wait even if its
  // login is still ready.
  cancel.ThrowIfCancelled();
  if (!auth->IsReady()) co_await engine::Until([&] { return auth->IsReady(); }, cancel);
  co_return true;
}

}  // namespace

CloudService::Ptr CloudService::ForClient(CloudUniqueId uniqueId, const RuntimeSettings& settings) {
  const auto requestFactory = std::make_shared<RequestFactory>(settings, true);
  const auto auth = std::make_shared<AuthClient>(requestFactory, settings.projectID);
  const Ptr service(new CloudService(auth, settings, true));
  auth->services = service;
  service->SetCloudUniqueId(std::move(uniqueId));
  return service;
}

CloudService::Ptr CloudService::ForSimulator(const RuntimeSettings& settings) {
  if (!SimulatorUtility::UseSharedCloudCredentials()) return WithSimulatorsSession(settings);
  // Holds the owner of the shared login for the rest of the process. It is replaced only when its
  // AuthClient has been disposed; the services handed out below do not own the login and so leave
  // it running.
  static auto& shared = *new Ptr;
  if (!shared || shared->auth_->IsDisposed()) shared = WithSimulatorsSession(settings);
  return Ptr(new CloudService(shared->auth_, settings, false));
}

CloudService::Ptr CloudService::WithSimulatorsSession(const RuntimeSettings& settings) {
  const auto service = ForClient({"SimulatorInCloud"}, settings);
  service->auth_->KeepSession({SimulatorUtility::AuthToken().value_or("")}).Forget();
  return service;
}

CloudService::CloudService(std::shared_ptr<AuthClient> auth, const RuntimeSettings& settings,
                           bool ownsLogin)
    : settings_(settings), auth_(std::move(auth)), ownsLogin_(ownsLogin) {
  auth_->GetRequestFactory().OnWebSocketEvent().Add(this, &CloudService::WhenWebSocketEvent);
}

CloudService::~CloudService() {
  Dispose();
}

void CloudService::Dispose() {
  if (disposed_.Token().IsCancelled()) return;
  const auto self = weak_from_this().lock();  // those who are told may let go of it
  // Comes before anyone is told: waits end, IsBusy() turns false, and a second call made from a
  // callback returns at once.
  disposed_.Cancel();
  auth_->GetRequestFactory().OnWebSocketEvent().Remove(this, &CloudService::WhenWebSocketEvent);
  // Goes over a copy, since a feature that is told may ask for another one, and Attach() would
  // then grow features_ during the loop. Such a latecomer is told by Attach() itself.
  for (const auto& feature : std::vector(features_)) {
    auth_->OnLogin.Remove(feature.get(), &CloudFeature::WhenLoggedIn);
    auth_->OnLogout.Remove(feature.get(), &CloudFeature::WhenLoggedOut);
    feature->WhenDisposed();
  }
  if (!ownsLogin_) return;
  auth_->Dispose();
  auth_->GetRequestFactory().Dispose();
  auth_->borrowedId.reset();
}

engine::Task<> CloudService::DisposeAsync(bool waitForOngoingOperationsToFinish) {
  const auto self = shared_from_this();
  const auto exit = engine::Application::ExitToken();
  if (waitForOngoingOperationsToFinish && IsBusy() && !exit.IsCancelled()) {
    // Gives the borrowed id back before the wait, so that the next service can have it while this
    // one finishes.
    auth_->borrowedId.reset();
    if (ownsLogin_) auth_->Retire();
    try {
      // Also ends if someone calls Dispose() meanwhile, as IsBusy() is false from then on; the
      // Dispose() below then does nothing.
      co_await engine::Until([this] { return !IsBusy(); }, exit);
    } catch (const engine::Cancelled&) {  // the program ends
    }
  }
  Dispose();
}

bool CloudService::IsBusy() const {
  return !disposed_.Token().IsCancelled() && std::ranges::any_of(features_, &CloudFeature::IsBusy);
}

bool CloudService::IsConnectedToCloud() const {
  return auth_->GetRequestFactory().IsReady();
}

engine::Task<bool> CloudService::WaitForCloudServiceLoginAsync() const {
  return WaitForLogin(auth_, disposed_.Token());
}

void CloudService::SetCloudUniqueId(CloudUniqueId uniqueId) {
  auto& borrowed = auth_->borrowedId;
  if (borrowed && (uniqueId.text.empty() || uniqueId == *borrowed)) return;
  // Gives the old id back to the pool. If "a" is borrowed, asking for "b" frees "a" and uses "b",
  // while asking for none has already returned above and keeps "a".
  borrowed.reset();
  if (uniqueId.text.empty() && !settings_.projectID.empty()) {
    borrowed = CloudUniqueIdPool::Borrow(settings_.projectID);
  }
  auth_->uniqueId = borrowed ? *borrowed : std::move(uniqueId);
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
  // A feature that comes too late stays in features_, so that Get() finds it again, but it is
  // never subscribed.
  if (disposed_.Token().IsCancelled()) return feature->WhenDisposed();
  auth_->OnLogin.Add(feature.get(), &CloudFeature::WhenLoggedIn);
  auth_->OnLogout.Add(feature.get(), &CloudFeature::WhenLoggedOut);
  // Makes up for the login that came before the subscription.
  if (auth_->LoggedIn()) feature->WhenLoggedIn(auth_->GetPlayerAccount()->GetLoginResponse());
}

void CloudService::WhenWebSocketEvent(WebSocketEvent event, const std::string&) {
  if (event == WebSocketEvent::ConnectionError) OnConnectionLost.Raise();
  // Services that share a login all hear this event; only the owner reports it, so that one
  // connection is not reported by each of them.
  if (event == WebSocketEvent::Connected && ownsLogin_) {
    ReportConnection(auth_->GetRequestFactory(), settings_, auth_->uniqueId);
  }
}

}  // namespace quellin::cloud

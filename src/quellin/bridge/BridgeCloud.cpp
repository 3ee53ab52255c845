/*
 * Gives a bridge its cloud service, either borrowed from the main player account or made for the
 * bridge alone. Changes of service go through Set, which keeps the bridge's unique id, its
 * subscription to play sessions and the ownership flag in step. SetUp takes or awaits the main
 * account at the start, Get makes up for it on demand, and Dispose ends the waiting and lets go of
 * the service.
 */
#include "quellin/bridge/BridgeCloud.h"

#include <utility>

#include "quellin/bridge/QuellinBridge.h"
#include "quellin/foundation/SimulatorUtility.h"
#include "quellin/periphery/lobbies/LobbiesService.h"

namespace quellin::bridge {

using cloud::CloudService, cloud::PlayerAccount;

namespace {

auto& PlaySessions(CloudService& service) {
  return service.Get<periphery::lobbies::LobbiesService>().OnPlaySessionStartedInternal;
}

}  // namespace

BridgeCloud::Service BridgeCloud::Get() {
  if (service_ || !bridge_.IsAlive()) return service_;
  if (bridge_.playerAccount == QuellinBridgePlayerAccount::Main) {
    TakeMainAccount();
  } else {
    // Also reached when the account is None: the bridge then has a service, but LogInAsGuest
    // returns at once.
    Make();
    LogInAsGuest().Forget();
  }
  return service_;
}

// The asked id is kept only when coming from no service: with id x, taking A and then B leaves x
// in askedId_, so Set(nullptr, false) brings back x and not A's id. The old service is disposed of
// last, and only if it was the bridge's own. Passing the current service changes nothing, not even
// the ownership flag.
void BridgeCloud::Set(Service service, bool isItsOwn) {
  if (service == service_) return;
  const Service before = std::exchange(service_, std::move(service));
  if (!before) askedId_ = bridge_.uniqueId;
  bridge_.uniqueId = service_ ? service_->GetCloudUniqueId().text : askedId_;
  if (before) PlaySessions(*before).Remove(&bridge_, &QuellinBridge::JoinRoom);
  if (service_) PlaySessions(*service_).Add(&bridge_, &QuellinBridge::JoinRoom);
  if (std::exchange(isItsOwn_, isItsOwn) && before) before->Dispose();
}

bool BridgeCloud::CloudServiceEquals(const Service& other) const {
  const bool wouldTakeMain = !service_ && bridge_.playerAccount == QuellinBridgePlayerAccount::Main;
  const auto main = wouldTakeMain ? PlayerAccount::Main() : nullptr;
  return other == (main ? main->Services() : service_);
}

void BridgeCloud::Dispose() {
  waiting_.Cancel();
  // Clearing the flag first keeps Set from calling Dispose on the service, which is to end through
  // DisposeAsync instead.
  const Service own = std::exchange(isItsOwn_, false) ? service_ : nullptr;
  Set(nullptr, false);
  if (own) own->DisposeAsync(true).Forget();
}

/// Simulators share their login, which outlasts this service.
void BridgeCloud::Make() {
  if (SimulatorUtility::UseSharedCloudCredentials()) {
    Set(CloudService::ForSimulator(), true);
  } else {
    Set(CloudService::ForClient({bridge_.uniqueId}), true);
  }
}

engine::Task<> BridgeCloud::SetUp() {
  // The bridge may be destroyed during the waits below. The hold keeps its memory readable for
  // IsAlive and playerAccount afterwards.
  const engine::Hold memory(&bridge_);
  if (bridge_.playerAccount == QuellinBridgePlayerAccount::AutoLoginAsGuest) Get();
  for (const bool isLoggedIn : {false, true}) {
    // Asked again on each pass, as the choice can change in between: IsTakenByAnother sets it to
    // None.
    if (bridge_.playerAccount != QuellinBridgePlayerAccount::Main) co_return;
    co_await PlayerAccount::GetMainAsync(isLoggedIn, waiting_.Token());
    if (bridge_.IsAlive()) TakeMainAccount();
  }
}

void BridgeCloud::TakeMainAccount() {
  const auto account = PlayerAccount::Main();
  const Service services = account ? account->Services() : nullptr;
  if (services && !IsTakenByAnother(services)) Set(services, false);
}

// More than a question: if another bridge has the service, this one's account becomes None and its
// own service is dropped.
bool BridgeCloud::IsTakenByAnother(const Service& service) {
  const auto* other = sync::QuellinBridgeStore::TryGetBridge([&](sync::IQuellinBridge& each) {
    const auto* bridge = dynamic_cast<QuellinBridge*>(&each);
    return bridge && bridge != &bridge_ && bridge->cloud.service_ == service;
  });
  if (!other) return false;
  bridge_.logger().Warning(
      log::Warning::AnotherBridgeAlreadyConnectedToMainPlayerAccount,
      TextOf("QuellinBridge on '", bridge_.Owner().name,
             "' had 'Player Account' set to 'Main', but another QuellinBridge on '",
             other->Owner().name,
             "' is already connected to the same player account. Setting 'Player Account' to "
             "'None'."));
  bridge_.playerAccount = QuellinBridgePlayerAccount::None;
  Set(nullptr, false);
  return true;
}

engine::Task<> BridgeCloud::LogInAsGuest() {
  const bool isWanted = bridge_.playerAccount == QuellinBridgePlayerAccount::AutoLoginAsGuest;
  if (!isWanted || SimulatorUtility::UseSharedCloudCredentials()) co_return;
  const engine::Hold memory(&bridge_);
  const auto result = co_await service_->Auth().LoginAsGuest(waiting_.Token());
  if (!result.HasSucceeded()) bridge_.logger().Error(result.error, result.errorMessage);
}

}  // namespace quellin::bridge

#include "rooms/QuellinExt.h"

#include <utility>

#include "content/PersonsWay.h"
#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/text/Format.h"
#include "quellin/core/IDelivery.h"

namespace zevrin::rooms {

using quellin::bridge::QuellinBridge;
using quellin::sync::QuellinSync;

void QuellinExt::WhenCreated() {
  if (!sync) sync = Owner().GetUpwards<QuellinSync>();
  sync->OnAuthorityRequestRejected.Add(this, &QuellinExt::WhenRejected);
  sync->OnInputAuthority.Add(this, &QuellinExt::TellInputAuthority);
  sync->OnStateAuthority.Add(this, &QuellinExt::TellStateAuthority);
  sync->OnAuthTransferComplete.Add(this, &QuellinExt::TellTransfer);
}

void QuellinExt::KeepFullAuthority() {
  if (!sync->HasStateAuthority()) RequestFullAuthority();
}

void QuellinExt::AbandonAuthority() {
  const std::string& name = sync->Owner().name;
  if (sync->AbandonAuthority()) {
    engine::LogInfo(name + " authority abandoned");
  } else {
    engine::LogWarning(name + " failed to abandon authority", this);
  }
}

void QuellinExt::WhenRejected(quellin::AuthorityType type) {
  engine::LogWarning(engine::Format("{0} {1} authority request rejected", sync->Owner().name, type),
                     this);
}

static constexpr double kLongestToTell = 2;  // seconds, on a bad line

/// What has just been done with a thing that this client decides over.
static engine::Task<> TellOthers(engine::Ref<QuellinSync> sync) {
  const double end = engine::Clock::UnscaledNow() + kLongestToTell;
  co_await engine::NextFrame();
  if (sync && sync->Updater()) sync->Updater()->ManuallySendAllChanges(true);
  const auto isOnWay = [&] {
    const auto* bridge = sync ? sync->QuellinBridge() : nullptr;
    if (!bridge || !bridge->IsConnected() || !sync->EntityState()) return false;
    const auto* delivery = dynamic_cast<const quellin::core::IDelivery*>(bridge->Client());
    return delivery && !delivery->HasArrived(sync->EntityState()->entityID);
  };
  while (isOnWay() && engine::Clock::UnscaledNow() < end) co_await engine::NextFrame();
}

void QuellinVoidCommand::WhenCreated() {
  if (!sync) sync = Owner().GetUpwards<QuellinSync>();
}

void QuellinVoidCommand::SendCommandToAuthority() {
  if (sync->HasStateAuthority()) return ExecuteCommand();
  // Whoever presses once more before anything could happen wants the same.
  constexpr double kUsualDelay = 1;
  const double now = engine::Clock::UnscaledNow();
  if (seeingToIt_.IsRunning() && now - sentAt_ < kUsualDelay) return;
  sentAt_ = now;
  constexpr double kLongestWay = 2;  // it may come back to this client, which decides by then
  const bool isUnderWay = !switched || !sync->IsOrphaned();
  if (isUnderWay) {
    sync->commands.SendCommand(
        &QuellinVoidCommand::ExecuteCommand,
        {.target = quellin::MessageTarget::StateAuthorityOnly, .receiver = this});
  }
  if (switched && !seeingToIt_.IsRunning()) {
    seeingToIt_ = StartRoutine(SeeToIt(!switched->IsActive(), isUnderWay ? kLongestWay : 0));
    content::PersonsWay::StayFor(WhenSeenTo());
  }
}

/// What is still on its way to whoever decides would be lost with this client.
engine::Task<> QuellinVoidCommand::WhenSeenTo() const {
  const engine::Ref self = this;
  const double end = engine::Clock::UnscaledNow() + kLongestToTell;
  while (self && self->seeingToIt_.IsRunning() && engine::Clock::UnscaledNow() < end) {
    co_await engine::NextFrame();
  }
}

/// One after the other, for all to see: of two who press at once, one undoes what the other has
/// done, and both would take it that nobody has heard them. No more than one waits: whoever presses
/// meanwhile sees what he wishes before it or after it.
void QuellinVoidCommand::ExecuteCommand() {
  constexpr double kUntilSeen = 0.25;
  const double now = engine::Clock::UnscaledNow();
  if (switched && now < isSeenAt_) {
    if (!std::exchange(isOneWaiting_, true)) SendLater(isSeenAt_ - now).Forget();
    return;
  }
  isSeenAt_ = now + kUntilSeen;
  if (switched) content::PersonsWay::StayFor(TellOthers(sync));
  onCommandExecuted.Raise();
}

/// By then somebody else may decide. Not a routine, as the object may be off.
engine::Task<> QuellinVoidCommand::SendLater(double seconds) {
  const engine::Ref self = this;
  co_await engine::RealDelay(seconds);
  if (!self) co_return;
  isOneWaiting_ = false;
  SendCommandToAuthority();
}

/// Said again to whoever decides next, it could be done twice. So it is done here, once this client
/// decides and knows how things stand.
engine::Routine QuellinVoidCommand::SeeToIt(bool wished, double earliest) {
  constexpr double kSilence = 7;  // when somebody's line ends, the server gives up waiting before
  constexpr double kLongest = 12;
  const double begin = engine::Clock::UnscaledNow();
  const auto isOpen = [&] {
    const auto* bridge = sync ? sync->QuellinBridge() : nullptr;
    return switched && switched->IsActive() != wished && bridge && bridge->IsConnected();
  };
  while (isOpen()) {
    const double waited = engine::Clock::UnscaledNow() - begin;
    if (sync->HasStateAuthority() && waited >= earliest) co_return ExecuteCommand();
    if (waited > kLongest) co_return;
    const bool mustAsk = waited > kSilence && !sync->IsOrphaned();
    if (mustAsk) sync->RequestAuthority(quellin::AuthorityType::State);
    co_await engine::Delay(mustAsk ? 1 : 0);
  }
}

void StateAuthorityEventsBehaviour::WhenCreated() {
  if (!sync) sync = Owner().GetUpwards<QuellinSync>();
  sync->OnStateAuthority.Add(this, &StateAuthorityEventsBehaviour::WhenOwner);
  sync->OnStateRemote.Add(this, &StateAuthorityEventsBehaviour::WhenRemote);
}

void StateAuthorityEventsBehaviour::WhenOwner() {
  const bool wasOwner = std::exchange(isOwner_, true);
  if (!wasOwner || !notAfterOutage) InvokeEvents();
}

void StateAuthorityEventsBehaviour::InvokeEvents() {
  if (!IsEnabled()) return;
  const auto* bridge = sync->QuellinBridge();
  const bool isAlone = !bridge || !bridge->IsConnected();
  (isAlone || sync->HasStateAuthority() ? StartedAsOwner : StartedAsClient).Raise();
}

void QuellinNetworkTimeReplicator::WhenEnabled() {
  if (!bridge) bridge = QuellinBridge::Find(Owner().GetScene());
  if (!bridge) return;
  bridge->onConnected.Add(this, &QuellinNetworkTimeReplicator::SyncTime);
  if (bridge->IsConnected()) SyncTime();
}

void QuellinNetworkTimeReplicator::WhenDisabled() {
  if (bridge) bridge->onConnected.Remove(this, &QuellinNetworkTimeReplicator::SyncTime);
}

}  // namespace zevrin::rooms

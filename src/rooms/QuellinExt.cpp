#include "rooms/QuellinExt.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"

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

void QuellinVoidCommand::WhenCreated() {
  if (!sync) sync = Owner().GetUpwards<QuellinSync>();
}

void QuellinVoidCommand::SendCommandToAuthority() {
  if (sync->HasStateAuthority()) return ExecuteCommand();
  sync->commands.SendCommand(
      &QuellinVoidCommand::ExecuteCommand,
      {.target = quellin::MessageTarget::StateAuthorityOnly, .receiver = this});
}

void StateAuthorityEventsBehaviour::WhenCreated() {
  if (!sync) sync = Owner().GetUpwards<QuellinSync>();
  sync->OnStateAuthority.Add(this, &StateAuthorityEventsBehaviour::InvokeEvents);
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

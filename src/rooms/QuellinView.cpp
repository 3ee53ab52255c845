/*
 * Carries the data of scripts from the client with input authority over an object to the others.
 * Scripts register by UID through whichever view they have, and the view beside the QuellinSync
 * collects them. While it is connected and has authority, that root view serializes each script in
 * turn and sends the bytes with the UID. The receiving view finds its own script by that UID, so
 * the UIDs have to agree on both sides.
 */
#include "rooms/QuellinView.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::rooms {

using engine::Format, engine::LogInfo, engine::LogWarning;
using quellin::sync::QuellinSync;

namespace {

std::string NameOf(const engine::Ref<IDataSync>& script) {
  // Empty for a null reference and for a script that isn't a component.
  const auto* component = dynamic_cast<const engine::Component*>(script.Get());
  return component ? component->Describe() : "";
}

}  // namespace

QuellinSync* QuellinView::quellinSync() const {
  // Kept once found; while there is none, each call searches again.
  if (!quellinSync_) quellinSync_ = Owner().GetUpwards<QuellinSync>(engine::Seen::All);
  return quellinSync_.Get();
}

bool QuellinView::isRoot() const {
  return quellinSync() && &quellinSync()->Owner() == &Owner();
}

bool QuellinView::isConnected() const {
  const auto* bridge = quellinSync() ? quellinSync()->QuellinBridge() : nullptr;
  return bridge && bridge->IsConnected();
}

QuellinView* QuellinView::Root() {
  QuellinView* root = quellinSync() ? quellinSync()->Owner().Get<QuellinView>() : nullptr;
  // Also reached when the sync exists but its object has no view.
  if (!root) engine::LogError("[QuellinView] quellinSync is null", this);
  return root;
}

void QuellinView::RegisterSync(IDataSync& script) {
  QuellinView* root = Root();
  if (!root) return;
  const auto uid = script.UID();
  // The subscript makes an empty entry for a new UID. The first script keeps its UID, while an
  // entry whose reference is empty can be taken over.
  auto& known = root->registeredComponents_[uid];
  if (known) {
    LogWarning(Format("[QuellinView] Component with UID {0} is already registered: {1}", uid,
                      NameOf(known)),
               this);
    return;
  }
  known = &script;
  LogInfo(Format("[QuellinView] Register component: {0} with {1}", uid, NameOf(known)), this);
}

void QuellinView::UnregisterSync(const IDataSync& script) {
  QuellinView* root = Root();
  if (!root) return;
  auto& scripts = root->registeredComponents_;
  const auto found = scripts.find(script.UID());
  // Compares the script as well as the UID, so a duplicate that was turned away can't remove the
  // one that is registered.
  if (found != scripts.end() && found->second == &script) scripts.erase(found);
}

void QuellinView::SyncData(std::int32_t uid, const Bytes& data) {
  // The client with input authority is the source of the data, so what others send must not
  // overwrite it.
  if (isConnected() && quellinSync()->HasInputAuthority()) return;
  const auto found = registeredComponents_.find(uid);
  if (found != registeredComponents_.end() && found->second) {
    found->second->OnDeserialize(data);
  } else {
    LogWarning(Format("[QuellinView] SyncData: No component with UID {0} found", uid), this);
  }
}

void QuellinView::EachFrame() {
  const bool sends = isRoot() && isConnected() && quellinSync()->HasInputAuthority();
  // Compares what should be with what is, so a gain or loss of authority or connection takes
  // effect by the next frame.
  if (sends == networkUpdateRoutine_.IsRunning()) return;
  if (sends) {
    networkUpdateRoutine_ = StartRoutine(NetworkUpdate_Routine());
  } else {
    networkUpdateRoutine_.Stop();
  }
}

engine::Routine QuellinView::NetworkUpdate_Routine() {
  LogInfo("[QuellinView] " + Owner().name + " NetworkUpdate_Routine started", this);
  // Sends at once and then after each period. Authority is checked anew before every round, as it
  // may go during the wait.
  while (quellinSync()->HasInputAuthority()) {
    SendAll();
    co_await engine::Delay(NETWORK_PERIOD);
  }
  LogInfo("[QuellinView] " + Owner().name + " NetworkUpdate_Routine stopped", this);
}

void QuellinView::SendAll() {
  Bytes data;
  const auto scripts = registeredComponents_;  // one may take itself out
  for (const auto& [uid, script] : scripts) {
    if (!script) continue;
    script->OnSerialize(data);
    // The UID travels with the bytes because SyncData has nothing else to choose the script by.
    quellinSync()->commands.SendCommand(&QuellinView::SyncData, quellin::MessageTarget::Other, uid,
                                        data);
  }
}

}  // namespace zevrin::rooms

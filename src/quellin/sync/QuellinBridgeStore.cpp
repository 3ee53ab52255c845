/*
 * Holds one program-wide table that leads from a scene to its bridge. A lookup by scene asks the
 * bridge that is instantiating first, then the scene's entry, then the master. Bridges enter and
 * leave through RegisterBridge and DeregisterBridge, while an Instantiating scope overrides the
 * lookup for as long as it lives.
 */
#include "quellin/sync/QuellinBridgeStore.h"

#include <utility>

#include "engine/core/OrderedMap.h"
#include "quellin/foundation/Log.h"

namespace quellin::sync {
namespace {

struct State {
  engine::OrderedMap<int, engine::Ref<IQuellinBridge>> bridges;  // by the scene's handle
  engine::Ref<IQuellinBridge> master, instantiating;
  QuellinBridgeStore::Resolver<engine::Component> resolver;
};

State& Shared() {
  // Never deleted, so that objects destroyed late, at the program's exit, can still ask.
  static auto* state = new State;
  return *state;
}

}  // namespace

IQuellinBridge* QuellinBridgeStore::TryGetBridge(engine::Scene scene) {
  if (IQuellinBridge* bridge = Shared().instantiating.Get()) return bridge;
  const auto found = Shared().bridges.find(scene.Handle());
  return found == Shared().bridges.end() ? MasterBridge() : found->second.Get();
}

IQuellinBridge* QuellinBridgeStore::TryGetBridge(const std::function<bool(IQuellinBridge&)>& test) {
  for (const auto& [scene, bridge] : Shared().bridges) {
    if (bridge && test(*bridge)) return bridge.Get();
  }
  return nullptr;
}

IQuellinBridge* QuellinBridgeStore::Resolve(engine::Component& component) {
  return Shared().resolver ? Shared().resolver(component) : nullptr;
}

void QuellinBridgeStore::SetBridgeResolve(Resolver<engine::Component> resolver) {
  // To put another resolver in place, set an empty one first.
  if (resolver && Shared().resolver) {
    Log::GetLogger<QuellinBridgeStore>().Error(
        log::Error::ToolkitBridgeStoreBridgeResolveTooManyCallbacks,
        "BridgeResolve can have only one callback");
    return;
  }
  Shared().resolver = std::move(resolver);
}

IQuellinBridge* QuellinBridgeStore::MasterBridge() {
  return Shared().master.Get();
}

void QuellinBridgeStore::RegisterBridge(IQuellinBridge& bridge, engine::Scene scene, bool isMain) {
  // A second main bridge is entered under its scene like any other, as long as the master is
  // there.
  if (isMain && !Shared().master) {
    Shared().master = &bridge;
  } else {
    Shared().bridges[scene.Handle()] = &bridge;
  }
}

void QuellinBridgeStore::DeregisterBridge(engine::Scene scene) {
  // Only the scene's entry goes. The master is held apart from these and stays.
  Shared().bridges.EraseIf([&](const auto& entry) { return entry.first == scene.Handle(); });
}

void QuellinBridgeStore::DeregisterBridge(const IQuellinBridge& bridge) {
  Shared().bridges.EraseIf([&](const auto& entry) { return entry.second.Id() == bridge.Id(); });
}

bool QuellinBridgeStore::IsEmpty() {
  return Shared().bridges.empty();
}

QuellinBridgeStore::Instantiating::Instantiating(IQuellinBridge& bridge)
    : outer_(std::exchange(Shared().instantiating, &bridge)) {}
QuellinBridgeStore::Instantiating::~Instantiating() {
  Shared().instantiating = outer_;
}

}  // namespace quellin::sync

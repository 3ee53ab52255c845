#pragma once
#include "quellin/core/IClient.h"
#include "quellin/sync/QuellinBehaviour.h"
#include "quellin/sync/QuellinBridgeStore.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::bridge {

class QuellinBridge;

/// Asks the server for entities that this client wants to know of, as long as it is switched on.
///
/// The entity of the networked object that it is on or below carries the question to the server;
/// without one that has joined by its first frame, the query has an entity of its own.
class QuellinQuery : public sync::QuellinBehaviour {
 public:
  /// Chooses a query's bridge in place of its scene. May answer none.
  static inline sync::QuellinBridgeStore::Resolver<QuellinQuery> BridgeResolve;

  const Entity& EntityID() const { return entity_; }

 protected:
  /// Whether the server has to hear of a change.
  virtual bool NeedsUpdate() const = 0;
  /// Asks, also once more. False when there is nothing to ask for.
  virtual bool Ask(core::IClient& client, AbsoluteSimulationFrame frame) = 0;
  virtual void TakeBack(core::IClient& client) = 0;

  void WhenCreated() override;
  void WhenEnabled() override { Update(); }
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDisabled() override;
  void WhenDestroyed() override;

 private:
  void Follow(sync::IQuellinBridge* found);
  void Update();
  void ChooseEntity();
  Entity EntityOfObject() const;
  void HandleConnected();
  void HandleDisconnected();
  void HandleEntityDestroyed(Entity entity, DestroyReason reason);
  void WarnOf(DestroyReason reason);

  engine::Ref<QuellinBridge> bridge_;
  engine::Ref<sync::QuellinSync> sync_;
  Entity entity_;
  bool isEntityItsOwn_ = false;
  bool isCarriedByObject_ = false;  // once it was: it then waits for the object's next entity
  bool isAsked_ = false;
};

}  // namespace quellin::bridge

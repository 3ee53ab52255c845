#pragma once
#include <string>
#include <vector>

#include "quellin/core/IClient.h"
#include "quellin/sync/NetworkEntityState.h"

namespace quellin::bridge {

/// What this client has made and thrown away while somebody else looked after it, since the line
/// was broken. It is asked for, to end it for all.
class ThrownAway {
 public:
  explicit ThrownAway(core::IClient& client);

  /// By its unique id, and its entity if that is known.
  void Add(std::string id, const sync::NetworkEntityState* state);
  /// Whether an entity that has come is one of these: then it needs no object.
  bool Take(const std::string& id, const EntityWithMeta& meta);
  /// Once a frame.
  void Step();
  void HandleDisconnected();

 private:
  struct Thing {
    std::string id;
    Entity entity;  // invalid until it has come
    bool isOrphan = false;
    double askedAt = 0;
  };
  bool End(Thing& thing);
  void HandleRejected(core::AuthorityRequestRejection rejection);

  core::IClient& client_;
  std::vector<Thing> things_;
};

}  // namespace quellin::bridge

#pragma once
#include <string>
#include <vector>

#include "quellin/core/IClient.h"

namespace quellin::bridge {

/// What this client has made and thrown away. Somebody else may have looked after it then, since
/// the line was broken, or the line may have broken before anybody heard of it. Where it is still
/// there, it is asked for, to end it for all.
class ThrownAway {
 public:
  explicit ThrownAway(core::IClient& client);

  /// By its unique id, and its entity if somebody else has that.
  void Add(std::string id, const Entity& entity);
  /// Whether an entity that has come is one of these: then it needs no object.
  bool Take(const std::string& id, const Entity& entity);
  /// Once a frame.
  void Step();
  void HandleDisconnected();

 private:
  struct Thing {
    std::string id;
    Entity entity;  // invalid until it has come
    double askedAt = 0;
  };
  void End(Thing& thing);
  void HandleRejected(core::AuthorityRequestRejection rejection);

  core::IClient& client_;
  std::vector<Thing> things_;
};

}  // namespace quellin::bridge

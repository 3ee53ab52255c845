#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/json/Json.h"
#include "engine/web/Routes.h"

namespace zevrin::local {

class CloudAccounts;
class CloudRoomList;

/// The lobbies of the local cloud. One ends when its last player leaves. Everybody sees all
/// attributes, and none are aggregated. Network thread only.
class CloudLobbies {
 public:
  /// How the cloud reaches those who are connected by web socket.
  struct Connections {
    std::function<void(const std::string& playerId, const char* path, const engine::Json& body)>
        push;
    std::function<int()> countPlayers;
  };

  CloudLobbies(CloudRoomList& rooms, Connections connections);
  ~CloudLobbies();

  /// Takes over what lies below "/lobbies", and has each login name the player's lobbies.
  void AddTo(engine::Routes<engine::HttpHandler>& routes, CloudAccounts& accounts);

 private:
  struct Lobby;
  struct Call;
  enum class Right { Anybody, Member, Owner };
  using Action = std::function<engine::HttpResponse(Lobby& lobby, const Call& call)>;

  engine::HttpResponse Create(const Call& call);
  engine::HttpResponse Match(const Call& call);
  engine::HttpResponse Search(const Call& call);
  engine::HttpResponse List(const Call& call);
  engine::HttpResponse Stats(const Call& call);

  /// Does something with the lobby that the path names, if the player may.
  engine::HttpResponse Act(Right right, const Action& action, const Call& call);
  engine::HttpResponse Join(Lobby& lobby, const Call& call, const engine::Json& attributes);
  engine::HttpResponse Remove(Lobby& lobby, const Call& call);
  engine::HttpResponse PassOn(Lobby& lobby, const Call& call);
  engine::HttpResponse SetPlayerAttributes(Lobby& lobby, const Call& call);
  engine::HttpResponse SetAttributes(Lobby& lobby, const Call& call);
  engine::HttpResponse Play(Lobby& lobby, const Call& call);

  /// The listed and open ones without a password that pass a body's filters, in its order.
  std::vector<Lobby*> Find(const engine::Json& body);
  /// Tells the lobby's players, but for one.
  void Tell(const Lobby& lobby, const char* path, engine::Json news,
            const std::string& except = {}) const;

  CloudRoomList& rooms_;
  const Connections connections_;
  std::vector<Lobby> lobbies_;  // the oldest first
  int lastNumber_ = 0;
};

}  // namespace zevrin::local

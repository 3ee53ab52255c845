#pragma once
#include <boost/describe/class.hpp>
#include <functional>
#include <optional>
#include <string>

#include "engine/scene/Event.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/sync/QuellinSync.h"

namespace zevrin::rooms {

/// Who the player behind an avatar is to the others: his name, whether he is muted, and whether he
/// is a moderator. The player's own client decides over these; moderators ask it to mute him or to
/// leave the room, and it checks that they are.
class QuellinPawn : public engine::Component {
 public:
  static constexpr std::size_t kLongestName = 40;  // in UTF-16 units; what is longer is cut

  // Replicated.
  std::string playerName = "DefaultPlayer";
  bool isMuted = false;
  bool isModerator = false;

  engine::Event<std::string> OnNameChanged;
  engine::Event<bool> OnMuteStateChangedAuthority;  // at the muted player alone
  engine::Event<bool> OnMuteStateChangeAll;
  /// A moderator has put the local player out of the room.
  inline static engine::Event<> OnRemoved;

  quellin::sync::QuellinSync& sync() const { return *sync_; }
  /// Whether it is the object that stands for a client connection.
  bool IsOfConnection() const;
  /// At the others: who has made himself known as its player.
  const std::optional<quellin::ClientID>& Client() const { return client_; }

  // For the player's own client.
  void SetPlayerName(const std::string& name);
  void SetModeratorRights(bool hasRights);
  /// Tells the others which client is his.
  void SayThisIsMe() const;

  // For moderators, at another player's avatar.
  void Kick();
  void Mute(bool value);

  // Arrive at the player's client; the second one also at the others, from SayThisIsMe().
  void NetworkKick();
  void NetworkMute(bool value);

  // A new value has arrived.
  void OnNameValueSynced(const std::string& oldName, const std::string& newName);
  void InvokeMuteStateChanged(bool oldValue, bool value);

  /// Lets the networked object look for its bridge again.
  void BridgeResolve();

  /// Paths of objects have a slash between the names.
  static std::string SanitizeName(const std::string& name);

 protected:
  void WhenCreated() override;

 private:
  quellin::bridge::QuellinBridge* Bridge() const;
  QuellinPawn* FindPawn(const std::function<bool(const QuellinPawn&)>& isMeant) const;
  const QuellinPawn* PawnOf(quellin::ClientID client) const;
  void MakeModeratorKnown() const;
  bool MayBeDone(const std::string& command) const;
  void OnDisconnected(engine::Ref<quellin::bridge::QuellinBridge> bridge,
                      quellin::ConnectionCloseReason reason);

  engine::Ref<quellin::sync::QuellinSync> sync_;
  std::optional<quellin::ClientID> client_;
};
BOOST_DESCRIBE_STRUCT(QuellinPawn, (),
                      (playerName, isMuted, isModerator, OnNameChanged, OnMuteStateChangedAuthority,
                       OnMuteStateChangeAll, SetPlayerName, SetModeratorRights, Kick, Mute,
                       BridgeResolve))

}  // namespace zevrin::rooms

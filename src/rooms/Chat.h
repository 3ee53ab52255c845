#pragma once
#include <boost/describe/class.hpp>
#include <deque>
#include <memory>
#include <optional>
#include <string>

#include "engine/scene/Event.h"
#include "engine/scene/Listed.h"
#include "engine/ui/StringTable.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/sync/QuellinSync.h"
#include "rooms/Conversation.h"
#include "rooms/IDataSync.h"
#include "rooms/LinePace.h"

namespace zevrin::rooms {

/// Carries what the player behind an avatar writes: from the chat window to his avatar's copies at
/// the others, whose chats put it into the windows there. Nobody is shown more lines than he can
/// read: what comes too quickly waits for a while, and whoever has said least of late goes first.
class Chat : public engine::Listed<Chat> {
 public:
  /// Of a line, in UTF-16 units; what is longer is cut. In any script it fits into one packet.
  static constexpr std::size_t kLongest = 330;

  engine::Ref<quellin::sync::QuellinSync> sync;  // none: that of its object
  std::string playerName;                        // before the lines

  engine::LocalizedString forgedMark;  // behind what others write in his name

  engine::Event<std::string> OnChatMessageReceived;

  void SetPlayerName(const std::string& name) { playerName = name; }

  /// What the local player writes.
  void SendText(const std::string& line);
  /// A line of this avatar, in UTF-8. Arrives at the others. At the player himself arrives what
  /// another client tells his alone (Aside.h), or what somebody else has written in his name.
  void SendChatMessage(const Bytes& encodedMessage);

  /// The player is the local one: his lines are sent from here.
  bool hasInputAuthority() const { return hasInputAuthority_; }

  /// The local player's chat in the same room; none if he has no avatar there.
  Chat* Own() const;
  /// When its avatar appeared.
  double Came() const { return came_; }
  /// Who has made himself known as its player.
  std::optional<quellin::ClientID> Client() const;
  bool HasName() const;

  /// For the local player's: puts somebody else's line into the window.
  void ShowOthers(const std::string& author, const std::string& line,
                  std::optional<quellin::ClientID> writer) const;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override { CheckAuthority(); }
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  void CheckAuthority();
  void SetInputAuthority(bool has);
  void OnDisconnected(engine::Ref<quellin::bridge::QuellinBridge> bridge,
                      quellin::ConnectionCloseReason reason);
  void OnConnectionError(engine::Ref<quellin::bridge::QuellinBridge> bridge,
                         const quellin::ConnectionException& failure);
  void BeLed(engine::Ref<quellin::bridge::QuellinBridge> bridge);
  void Leave();
  void ShowWaiting();
  bool CanGoOn(double now) const;
  void Announce(const std::string& line);

  struct Line {
    std::string text;
    std::int64_t number;  // see Missed
  };

  bool hasInputAuthority_ = false;
  std::unique_ptr<Conversation> conversation_;  // of the local player
  double came_ = 0;
  std::deque<Line> waiting_;
  LinePace pace_{5};
  double lastShown_ = 0;
  inline static LinePace paceOfAll_{20};  // one client may have many avatars
};
BOOST_DESCRIBE_STRUCT(Chat, (),
                      (sync, playerName, forgedMark, OnChatMessageReceived, SetPlayerName))

}  // namespace zevrin::rooms

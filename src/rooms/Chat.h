#pragma once
#include <boost/describe/class.hpp>
#include <deque>
#include <string>

#include "engine/scene/Event.h"
#include "quellin/sync/QuellinSync.h"
#include "rooms/IDataSync.h"

namespace zevrin::rooms {

/// Carries what the player behind an avatar writes: from the chat window to his avatar's copies at
/// the others, whose chats put it into the windows there.
class Chat : public engine::Component {
 public:
  /// Of a line; what is longer is cut. It must fit into one packet.
  static constexpr std::size_t kMostOctets = 1000;

  engine::Ref<quellin::sync::QuellinSync> sync;  // none: that of its object
  std::string playerName;                        // before the lines

  engine::Event<std::string> OnChatMessageReceived;

  void SetPlayerName(const std::string& name) { playerName = name; }

  /// A line of this avatar, in UTF-8. Arrives at the others.
  void SendChatMessage(const Bytes& encodedMessage);

  /// The player is the local one: his lines are sent from here.
  bool hasInputAuthority() const { return hasInputAuthority_; }

 protected:
  void WhenCreated() override;
  void WhenEnabled() override { CheckAuthority(); }
  void WhenDisabled() override { SetInputAuthority(false); }

 private:
  void CheckAuthority();
  void SetInputAuthority(bool has);
  void SendText(const std::string& line);
  bool MayShowLine();

  bool hasInputAuthority_ = false;
  std::deque<double> shownAt_;  // the last lines
};
BOOST_DESCRIBE_STRUCT(Chat, (), (sync, playerName, OnChatMessageReceived, SetPlayerName))

}  // namespace zevrin::rooms

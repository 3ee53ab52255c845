#pragma once
#include <boost/describe/class.hpp>
#include <deque>
#include <string>

#include "engine/scene/Event.h"
#include "engine/scene/Listed.h"
#include "quellin/sync/QuellinSync.h"
#include "rooms/IDataSync.h"

namespace zevrin::rooms {

/// Lets so many lines through in five seconds.
class LinePace {
 public:
  explicit LinePace(std::size_t most) : most_(most) {}
  bool HasRoom(double now) const { return times_.size() < most_ || times_.front() <= now - 5; }
  void Take(double now);

 private:
  std::size_t most_;
  std::deque<double> times_;  // of the last lines
};

/// Carries what the player behind an avatar writes: from the chat window to his avatar's copies at
/// the others, whose chats put it into the windows there. Nobody is shown more lines than he can
/// read: what comes too quickly waits for a while, and whoever has said least of late goes first.
class Chat : public engine::Listed<Chat> {
 public:
  /// Of a line, in UTF-16 units; what is longer is cut. In any script it fits into one packet.
  static constexpr std::size_t kLongest = 330;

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
  void EachFrame() override { ShowWaiting(); }
  void WhenDisabled() override;

 private:
  void CheckAuthority();
  void SetInputAuthority(bool has);
  void SendText(const std::string& line);
  void ShowWaiting();
  bool CanGoOn(double now) const { return !waiting_.empty() && pace_.HasRoom(now); }
  void Show(const std::string& line);

  bool hasInputAuthority_ = false;
  std::deque<std::string> waiting_;
  LinePace pace_{5};
  double lastShown_ = 0;
  inline static LinePace paceOfAll_{20};  // one client may have many avatars
};
BOOST_DESCRIBE_STRUCT(Chat, (), (sync, playerName, OnChatMessageReceived, SetPlayerName))

}  // namespace zevrin::rooms

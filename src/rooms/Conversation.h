#pragma once
#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "quellin/foundation/ClientID.h"

namespace zevrin::rooms {

class Chat;

/// Sees to it that outages take nothing out of what is written in a space. It belongs to the chat
/// of the local player. What the connection has swallowed, or what he writes without one, waits
/// until somebody is there again who was there before, and then goes out in order.
///
/// Whoever was cut off asks those whom he meets again. Each tells him all that he has lately
/// written since they first met, and he takes of it what he hasn't read. So nobody has to know when
/// a line was away, or whose. Clients that know nothing of this neither ask nor are told. Who tells
/// something is its author, whatever he says.
class Conversation {
 public:
  explicit Conversation(Chat& own) : own_(own) {}

  void Write(const std::string& line);
  void EachFrame();
  void LoseConnection(bool isCutOff);
  /// He has been put out: what is said until he is back isn't for him.
  void Leave();

  // The others.
  void Meet(const Chat& person);
  void LetGo(const Chat& person);
  void Hear(const std::string& author, const std::string& line);
  /// It went before he could read it.
  void Forget(const std::string& author, const std::string& line);
  /// To somebody who has asked.
  void Tell(const Chat& person) const;
  /// What somebody tells him. False if it is something else.
  bool TakeTold(const std::string& text);

  /// He has asked, and the others are about to tell him what was written before.
  bool IsCatchingUp() const;

 private:
  enum class Stage { Waiting, OnItsWay, There };
  struct Line {
    std::string text;
    std::int64_t number = 0;  // no other has it
    Stage stage = Stage::Waiting;
    double time = 0;  // when it was sent last
  };
  struct HeardLine {
    std::string author, text;
    double time = 0;          // when it was sent
    std::int64_t number = 0;  // 0: not known yet, as lines come without it
  };
  struct ToldLine {
    HeardLine line;  // still without its author
    quellin::ClientID by;
  };
  using Identity = std::pair<std::string, std::uint32_t>;
  using People = std::map<Identity, double>;

  static Identity IdentityOf(const Chat& person);
  bool IsOwn(const Chat& person) const;
  std::vector<const Chat*> Others() const;
  double FirstCame(const Chat& person) const;
  bool IsConnected() const;
  Line* FirstWaiting();
  bool IsCompanyHere(const Line& line) const;
  void Change(Stage from, Stage to);
  void Send(Line& line);
  void SendWaiting();
  void ShowWhatWaits() const;
  bool HasAsked(double secondsAgo) const;
  const Chat* ChatOf(quellin::ClientID client) const;
  bool HasHeard(const HeardLine& told);
  void ShowTold();

  Chat& own_;
  std::deque<Line> lines_;
  People people_;  // who has left, and when each first came
  std::deque<HeardLine> heard_;
  std::vector<ToldLine> told_;  // and not looked at yet
  bool wasCutOff_ = false;
  double came_ = 0;        // into the company; 0: he isn't there
  double asks_ = 0;        // when he asks, or did so last
  double shownSince_ = 0;  // the question whose answers have been shown
  bool hasToAsk_ = false;
  double nextWaiting_ = 0;  // when the next line may go out
};

}  // namespace zevrin::rooms

#pragma once
#include <deque>
#include <map>
#include <string>

namespace zevrin::rooms {

class Chat;

/// Sees to it that outages take nothing out of what is written in a space. It belongs to the chat
/// of the local player. What the connection has swallowed, or what he writes without one, waits
/// until somebody is there again who was there before, and then goes out in order. Whoever of the
/// others was away gets what he has missed.
class Conversation {
 public:
  explicit Conversation(Chat& own) : own_(own) {}

  void Write(const std::string& line);
  void EachFrame();
  void LoseConnection(bool isCutOff);

  // The others.
  void Hear(const std::string& name, const std::string& line);
  void LetGo(const std::string& name);
  /// He is back after he was cut off: such a one makes himself known.
  void Welcome(const Chat& person);

  /// He is just back, and the others are about to tell him what he has missed.
  bool IsCatchingUp() const;
  /// Whether somebody may tell now that this line was missed. The last ones may have come through.
  bool HasMissed(const std::string& name, const std::string& line);

 private:
  enum class Stage { Waiting, OnItsWay, There };
  struct Line {
    std::string text;
    Stage stage = Stage::Waiting;
    double time = 0;  // when it was sent last
  };
  struct Person {
    std::deque<std::string> lastLines;
    double heardUntil = 0;  // if he has left
  };

  bool IsConnected() const;
  bool IsCompanyHere() const;
  bool IsAnyWaiting() const;
  void Change(Stage from, Stage to);
  void Send(Line& line);
  void SendWaiting();
  void ShowWhatWaits() const;

  Chat& own_;
  std::deque<Line> lines_;
  std::map<std::string, Person> people_;
  bool wasCutOff_ = false;  // and the others haven't been told that he is back
  double back_ = 0;         // when he was
  double nextWaiting_ = 0;  // when the next line may go out
};

}  // namespace zevrin::rooms

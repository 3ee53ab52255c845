#pragma once
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "rooms/Card.h"

namespace zevrin::rooms {

class Chat;

/// Who is in the local player's room, and since when he knows each. By their cards he knows people
/// again after an outage, also when they have started their programs anew. Whoever shows none, as
/// other programs do, goes by name and voice.
///
///           | begins when                  | then the player's client
///   New     | his avatar has its name      | soon tells all whose client it is
///   Met     | at once                      | waits until his has told that, too
///   Greeted | he has been shown a card     | waits for his
///   Known   | he has shown that            | tells him what he has missed
class Acquaintances {
 public:
  explicit Acquaintances(const Chat& own) : own_(own) {}

  bool IsInRoom() const;
  /// When he came into the room; 0: he isn't in one.
  double Joined() const { return joined_; }

  /// The others. The player's own earlier avatar, which the server hasn't taken away yet, is none.
  std::vector<const Chat*> Here() const;
  /// When he first came.
  double Since(const Chat& person) const;
  /// Who has said that this is his client, or none.
  const Chat* PersonOf(quellin::ClientID client) const;
  bool HasCard(const Chat& person) const;
  /// Whether somebody of that name has shown one since the player came into the space.
  bool KnowsName(const std::string& name) const { return names_.contains(name); }
  /// Since he came into the space. The first others may have made a room of their own.
  bool HasMetAnybody() const { return company_ || !names_.empty() || !Here().empty(); }
  /// Whether it is another window of the player's own.
  bool IsOwnWindow(std::optional<quellin::ClientID> client) const;

  using Identities = std::set<std::string>;
  /// Who was there when the player's connection last ended; none if it is his first.
  const std::optional<Identities>& Company() const { return company_; }
  /// Those who are here and have shown no card.
  Identities WithoutCard() const;
  /// Whether an identity is that person's. If he had shown no card yet, he goes by name and voice.
  std::function<bool(const std::string&)> IsHe(const Chat& person) const;

  struct Asker {
    const Chat* person;
    double missedFor;  // see Card
  };
  /// For each frame in a room. Answers who has become known. The player himself may have missed
  /// something, too.
  std::vector<Asker> Greet(double missedFor);
  void LoseConnection();
  void LetGo(const Chat& person);
  void TakeCard(const Aside& card, quellin::ClientID sender);

 private:
  enum class Stage { New, Met, Greeted, Known };
  struct Person {
    std::string name;
    std::uint32_t voice = 0;
    std::string key;  // of his card, if he has shown one
    double came = 0;

    bool LooksLike(const Person& other) const { return Looks() == other.Looks(); }
    std::string Looks() const { return name + '\n' + std::to_string(voice); }
    std::string Identity() const { return key.empty() ? Looks() : key; }
  };

  static std::string RememberedAs(const Person& who);
  const Card* CardOf(std::optional<quellin::ClientID> client) const;
  Person Describe(const Chat& person) const;
  bool IsOwn(const Chat& person) const;
  Card::Way WayBetween(quellin::ClientID from, quellin::ClientID to) const;
  void ShowCard(const Chat& person, double missedFor);

  const Chat& own_;
  std::optional<engine::Signer> signer_;
  std::map<const Chat*, Stage> stages_;
  std::map<quellin::ClientID, std::optional<Card>> cards_;
  std::set<std::string> names_;  // of those whom he knows
  std::deque<Person> left_;
  std::optional<Identities> company_;
  double joined_ = 0;
  double introduction_ = 0;  // when he tells whose client it is; 0: he has
};

}  // namespace zevrin::rooms

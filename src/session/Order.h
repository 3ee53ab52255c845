#pragma once
#include <string>

#include "engine/platform/HeldFile.h"
#include "session/Asker.h"
#include "session/Outcome.h"

namespace zevrin::session {

/// Something that a person orders by a press and could order again, such as a withdrawal or that
/// lootbox. It is his, and no screen's: what has become of it counts in the next space, in his
/// other windows, when he signs in again and when the program starts anew. So files say it.
class Order {
 public:
  enum class State {
    Settled,   // he knows what has become of it, or has never ordered it
    UnderWay,  // he hasn't heard of it yet
    Unheard    // nor will he: the program that sent it has ended first
  };
  /// How the last one of whoever is signed in stands.
  static State Find(const std::string& what);
  /// Whether he may have it since an earlier time, of which no answer came.
  static bool MayBeDone(const std::string& what);
  /// Tells him of all that is unheard.
  static void TellOfUnheard();
  /// The same of that alone, when he orders it again. Whether he was told: then he looks first.
  static bool TellOfUnheard(const std::string& what);

  /// He orders it. It is under way for as long as this lives.
  explicit Order(const std::string& what);
  /// It is known how it went, and he will hear of it when he is back. Elsewhere he can go on.
  void AwaitHim() { held_.LetGo(); }
  /// He has heard how it went.
  void Settle(Outcome::Kind outcome) const;

  Asker whose;  // as he was last

 private:
  std::filesystem::path file_;
  engine::HeldFile held_;
};

}  // namespace zevrin::session

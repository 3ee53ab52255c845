#pragma once
#include <memory>
#include <string>

#include "session/Asker.h"

namespace zevrin::session {

/// Something that a person orders by a press and could order again, such as a withdrawal or that
/// lootbox. It is his, and no screen's: what has become of it counts in the next space, too, and
/// when he has signed in again.
struct Order {
  std::string what;
  Asker whose;          // as he was when he ordered it last
  std::string unheard;  // the preference that tells the next start of it
  bool isUnderWay = false;
  bool mayBeDone = false;  // the last answer was lost

  /// That of whoever is signed in.
  static std::shared_ptr<Order> Of(const std::string& what);
  /// He orders it. It is under way for as long as anybody keeps this.
  static std::shared_ptr<Order> Begin(const std::string& what);

  /// When the program ends, nobody will hear any more of what is under way.
  static void KeepUnheard();
  /// Tells whoever is signed in that there was something.
  static void TellOfUnheard();
};

}  // namespace zevrin::session

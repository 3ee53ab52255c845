/*
 * Bits switched by index make up one number, which goes out as an integer, as binary digits and as
 * decimal text; a separate check compares an integer with the expected code and raises one of two
 * events.
 */
#include "games/quests/CodePuzzle.h"

#include <bitset>

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::games::quests {

using engine::Format, engine::LogInfo;

void ButtonsMatrixBehaviour::SetButton(int index, bool active) {
  // The mask keeps the shift below the width of an int: index 35 becomes 3 and gives 8.
  const int bit = 1 << (index & 31);
  bitmask = active ? bitmask | bit : bitmask & ~bit;
  LogInfo(
      Format("[ButtonsMatrixBehaviour] Button index {0} set to {1}. New bitmask: {2}, Binary: {3}",
             index, active ? "active" : "inactive", bitmask, Binary()));
  Tell();
}

void ButtonsMatrixBehaviour::ResetAllButtons() {
  // Raised before the number is cleared, so bits that a listener sets here are wiped.
  onResetAllButtons.Raise();
  bitmask = 0;
  Tell();
}

std::string ButtonsMatrixBehaviour::Binary() const {
  const std::string digits = std::bitset<32>(static_cast<std::uint32_t>(bitmask)).to_string();
  // Drops leading zeros down to eight digits: 5 gives 00000101, 300 gives 100101100. Without a 1,
  // find() returns npos and the minimum is 24.
  return digits.substr(std::min(digits.find('1'), digits.size() - 8));
}

void ButtonsMatrixBehaviour::Tell() {
  // Each is read anew: a listener may have reset the number.
  onBitmaskChanged.Raise(bitmask);
  onBitmaskChangedBinary.Raise(Binary());
  onBitmaskChangedDecimal.Raise(std::to_string(bitmask));
}

void CheckCodeBehaviour::CheckCode(int inputCode) {
  if (inputCode == correctCode) {
    LogInfo("[CheckCodeBehaviour] Correct code entered!");
    return onCorrectCode.Raise();
  }
  LogInfo(Format("[CheckCodeBehaviour] Incorrect code {0}. Try again.", inputCode));
  onIncorrectCode.Raise();
}

}  // namespace zevrin::games::quests

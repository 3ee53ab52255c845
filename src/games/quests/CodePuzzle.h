#pragma once
#include <string>

#include "engine/scene/Types.h"

namespace zevrin::games::quests {

/// A number that is put together of switches, a bit for each.
class ButtonsMatrixBehaviour : public engine::Component {
 public:
  engine::Event<int> onBitmaskChanged;
  engine::Event<std::string> onBitmaskChangedBinary;  // of eight digits at least
  engine::Event<std::string> onBitmaskChangedDecimal;
  engine::Event<> onResetAllButtons;
  int bitmask = 0;

  /// The 33rd button is the first again.
  void SetButtonActive(int buttonIndex) { SetButton(buttonIndex, true); }
  void SetButtonInactive(int buttonIndex) { SetButton(buttonIndex, false); }
  void ResetAllButtons();

 private:
  void SetButton(int index, bool active);
  std::string Binary() const;
  void Tell();
};
BOOST_DESCRIBE_STRUCT(ButtonsMatrixBehaviour, (),
                      (onBitmaskChanged, onBitmaskChangedBinary, onBitmaskChangedDecimal,
                       onResetAllButtons, bitmask, SetButtonActive, SetButtonInactive,
                       ResetAllButtons))

/// Tells whether a number solves the scene's puzzle.
class CheckCodeBehaviour : public engine::Component {
 public:
  int correctCode = 80246;
  engine::Event<> onCorrectCode, onIncorrectCode;

  void CheckCode(int inputCode);
};
BOOST_DESCRIBE_STRUCT(CheckCodeBehaviour, (),
                      (correctCode, onCorrectCode, onIncorrectCode, CheckCode))

}  // namespace zevrin::games::quests

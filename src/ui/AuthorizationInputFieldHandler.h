#pragma once
#include <string>
#include <vector>

#include "engine/ui/InputField.h"

namespace engine {
class Keyboard;
}

namespace zevrin::ui {

/// A row of boxes for a one-time code, a character each. It moves the keyboard from box to box and
/// colours their borders. The three lists have an entry for each box, from the left.
class AuthorizationInputFieldHandler : public engine::Component {
 public:
  /// Tells the code whenever a change leaves all boxes filled.
  engine::Event<std::string> OnAllLetersInputed;

  std::vector<engine::Ref<engine::InputField>> _lettersInputFieldList;
  std::vector<engine::Ref<engine::Image>> _thickBordersList;
  std::vector<engine::Ref<engine::Image>> _boldBordersList;  // enabled once the code is complete
  engine::Color _notFilledInColor = engine::Color(engine::Color32{218, 218, 218, 255});
  engine::Color _filledInColor = engine::Color(engine::Color32{214, 187, 251, 255});
  engine::Color _errorColor = engine::Color(engine::Color32{251, 187, 187, 255});

  /// The scene wires each box's OnValueChanged to this.
  void HandleOnValueChangedFields();
  /// Goes back to the last box that is filled. It hears the key by itself.
  void HandlePressedBackspaceIfCurrentLetterIsEmpty();

  /// The code was refused; and the person begins to correct it.
  void OnAllLettersError();
  void ResetAllLettersToDefaultColor();

 protected:
  void EachFrameLate() override;

 private:
  void TakeLetter(std::size_t box);
  void StopAtEmpty(std::size_t box);
  void PassLetterOn(const engine::Keyboard& keyboard);

  std::vector<std::string> letters_;      // of the code so far
  engine::Ref<engine::InputField> full_;  // had the keyboard in the last frame, and a letter
  std::string letterOfFull_;
};
BOOST_DESCRIBE_STRUCT(AuthorizationInputFieldHandler, (),
                      (OnAllLetersInputed, _lettersInputFieldList, _thickBordersList,
                       _boldBordersList, _notFilledInColor, _filledInColor, _errorColor,
                       HandleOnValueChangedFields, HandlePressedBackspaceIfCurrentLetterIsEmpty,
                       OnAllLettersError, ResetAllLettersToDefaultColor))

}  // namespace zevrin::ui

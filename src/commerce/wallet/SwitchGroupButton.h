#pragma once
#include "engine/scene/Types.h"
#include "engine/text/Texts.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/ClickRelay.h"

namespace zevrin::commerce::wallet {

/// One of a row of buttons, of which one is chosen.
class SwitchGroupButton : public engine::Component {
 public:
  std::string TextValue;  // what it stands for, and says; "" leaves its label alone
  engine::Ref<engine::Button> Button;
  engine::Ref<engine::Image> Image;
  engine::Ref<engine::Label> TextComponent;
  bool isUpperCase = false;
  bool keepsTextColor = false;

  void Setup(engine::Object* listener, std::function<void()> action) {
    ui::ClickRelay::Add(*Button, listener, std::move(action));
  }
  void Say(const std::string& value) {
    TextValue = value;
    TextComponent->text = isUpperCase ? engine::ToUpper(value) : value;
  }
  /// The chosen one can't be pressed, and has its two colours the other way round, unless the text
  /// keeps its own.
  void Paint(bool isChosen, const engine::Color& chosen, const engine::Color& other) {
    Button->interactable = !isChosen;
    Image->color = isChosen ? chosen : other;
    if (!keepsTextColor) TextComponent->color = isChosen ? other : chosen;
  }

 protected:
  void WhenCreated() override {
    if (!TextValue.empty()) Say(TextValue);
  }
};
BOOST_DESCRIBE_STRUCT(SwitchGroupButton, (),
                      (TextValue, Button, Image, TextComponent, isUpperCase, keepsTextColor))

}  // namespace zevrin::commerce::wallet

#pragma once
#include <functional>
#include <vector>

#include "engine/scene/SharedVariable.h"
#include "engine/ui/Button.h"

namespace zevrin::ui::widgets {

/// The two buttons that leaf through the variants of something.
class ElementVariantsUI : public engine::Component {
 public:
  engine::Ref<engine::Button> prevButton, nextButton;

  /// These take the place of all that code has had the buttons do.
  void Initialize(std::function<void()> prevAction, std::function<void()> nextAction);

 private:
  // Called as copies: they may be replaced while they run.
  void Prev() { std::function<void()>{prevAction_}(); }
  void Next() { std::function<void()>{nextAction_}(); }

  std::function<void()> prevAction_, nextAction_;
};
BOOST_DESCRIBE_STRUCT(ElementVariantsUI, (), (prevButton, nextButton))

/// Buttons of which the chosen one has another colour.
class SelectColorVariantUI : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Button>> buttons;
  engine::Color normalColor, selectedColor;
  int initialSelectedIndex = 0;
  engine::Ref<engine::SharedInt> SelectVariable;  // gets the choice, if there is one

  /// Throws std::out_of_range where there is no such button.
  void SelectVariant(int selectedIndex);

 protected:
  void WhenCreated() override;

 private:
  engine::Ref<engine::Image> selected_;
};
BOOST_DESCRIBE_STRUCT(SelectColorVariantUI, (),
                      (buttons, normalColor, selectedColor, initialSelectedIndex, SelectVariable,
                       SelectVariant))

/// Buttons of which the chosen one has another sprite.
class SelectImageVariantUI : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Button>> buttons;
  engine::Ref<engine::Texture> normalSprite, selectedSprite;
  int initialSelectedVariant = 0;

  void SelectVariant(engine::Ref<engine::Image> selectedImage);

 protected:
  void WhenCreated() override;

 private:
  engine::Ref<engine::Image> selected_;
};
BOOST_DESCRIBE_STRUCT(SelectImageVariantUI, (),
                      (buttons, normalSprite, selectedSprite, initialSelectedVariant,
                       SelectVariant))

}  // namespace zevrin::ui::widgets

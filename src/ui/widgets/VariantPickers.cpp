/*
 * Connects buttons with a choice among variants. One component passes two buttons' clicks to given
 * actions. The other two give their buttons the normal look at creation, relay clicks to
 * SelectVariant and remember the chosen image, so that the next choice has just that one to
 * restore.
 */
#include "ui/widgets/VariantPickers.h"

#include "ui/ClickRelay.h"
#include "ui/Extensions.h"
#include "ui/widgets/Beside.h"

namespace zevrin::ui::widgets {

using engine::Image;

void ElementVariantsUI::Initialize(std::function<void()> prevAction,
                                   std::function<void()> nextAction) {
  prevAction_ = std::move(prevAction);
  nextAction_ = std::move(nextAction);
  SetSingleListener(*prevButton, this, &ElementVariantsUI::Prev);
  SetSingleListener(*nextButton, this, &ElementVariantsUI::Next);
}

void SelectColorVariantUI::WhenCreated() {
  int index = 0;
  for (const auto& button : buttons) {
    Beside<Image>(*button).color = normalColor;
    ClickRelay::Add(*button, this, [this, own = index++] { SelectVariant(own); });
  }
  // Goes the way of a click, so SelectVariable gets the initial choice too.
  SelectVariant(initialSelectedIndex);
}

void SelectColorVariantUI::SelectVariant(int selectedIndex) {
  // A negative index turns into a huge one, so it throws as well, before any colour changes.
  auto& image = Beside<Image>(*buttons.at(static_cast<std::size_t>(selectedIndex)));
  // Restored before the new one is coloured, so choosing the same button again leaves it selected.
  if (selected_) selected_->color = normalColor;
  selected_ = &image;
  image.color = selectedColor;
  if (SelectVariable) SelectVariable->Set(selectedIndex);
}

void SelectImageVariantUI::WhenCreated() {
  int index = 0;
  for (const auto& button : buttons) {
    const engine::Ref<Image> image = &Beside<Image>(*button);
    image->sprite = normalSprite;
    ClickRelay::Add(*button, this, [this, image] { SelectVariant(image); });
    // A number that fits no button, such as -1, leaves none chosen.
    if (index++ == initialSelectedVariant) SelectVariant(image);
  }
}

void SelectImageVariantUI::SelectVariant(engine::Ref<Image> selectedImage) {
  if (selected_) selected_->sprite = normalSprite;
  selected_ = selectedImage;
  selected_->sprite = selectedSprite;
}

}  // namespace zevrin::ui::widgets

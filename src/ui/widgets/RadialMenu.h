#pragma once
#include <vector>

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"

namespace zevrin::ui::widgets {

/// A sector of a RadialMenu. It does nothing until it is made interactable.
class RadialButton : public engine::Component {
 public:
  engine::Event<> onClick;
  engine::Ref<engine::Image> targetGraphic;
  engine::Color selectedColor, normalColor, disabledColor;
  bool isInteractable = false;

  /// It can be clicked while this group is interactable or stops the pointer.
  void Construct(engine::Ref<engine::CanvasGroup> canvasGroup) { canvasGroup_ = canvasGroup; }
  void SetInteractable(bool canInteract);

  void SelectMe();
  void DeselectMe();
  void ClickMe();

 private:
  engine::Ref<engine::CanvasGroup> canvasGroup_;
};
BOOST_DESCRIBE_STRUCT(RadialButton, (),
                      (onClick, targetGraphic, selectedColor, normalColor, disabledColor,
                       isInteractable, Construct, SetInteractable, SelectMe, DeselectMe, ClickMe))

/// A ring of buttons on an overlay. The one that the pointer's direction leads to is selected, and
/// a click on the menu goes to that one.
class RadialMenu : public engine::Component, public engine::ClickHandler {
 public:
  engine::Ref<engine::CanvasGroup> canvasGroup;
  std::vector<engine::Ref<RadialButton>> buttons;  // from the top, counter-clockwise
  float minRadius = 0;                             // pixels
  float maxRadius = 0;
  float angleOffset = 0;                   // degrees that the sectors are turned by, clockwise
  bool isScaleMinRadiusWithHeight = true;  // it is given for a screen that is 1080 pixels high

  void OnPointerClick(const engine::PointerEvent&) override;

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  bool isClickAllowed_ = false;  // the pointer is in the ring
  std::size_t activeElement_ = 0;
};
BOOST_DESCRIBE_STRUCT(RadialMenu, (),
                      (canvasGroup, buttons, minRadius, maxRadius, angleOffset,
                       isScaleMinRadiusWithHeight))

}  // namespace zevrin::ui::widgets

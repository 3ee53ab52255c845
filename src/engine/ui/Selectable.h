#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"

namespace engine {

/// Something that a person can use, and whose graphic shows whether he does. It can be used while
/// it is interactable and no canvas group above it forbids it.
class Selectable : public Component,
                   public HoverHandler,
                   public PressHandler,
                   public SelectHandler {
 public:
  bool interactable = true;
  Ref<Graphic> graphic;  // none: the one on its own object
  // What an image shows in these states; none: its own sprite, a little darker or paler.
  Ref<Texture> highlightedSprite, pressedSprite, disabledSprite;

  bool IsInteractable() const;
  void Select();

  void OnPointerEnter(const PointerEvent&) override { isHovered_ = true; }
  void OnPointerExit(const PointerEvent&) override { isHovered_ = false; }
  void OnPointerDown(const PointerEvent&) override { isPressed_ = true; }
  void OnPointerUp(const PointerEvent&) override { isPressed_ = false; }

 protected:
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  void Show(const Color& tint, const Ref<Texture>& sprite);

  bool isHovered_ = false;
  bool isPressed_ = false;
};
BOOST_DESCRIBE_STRUCT(Selectable, (),
                      (interactable, graphic, highlightedSprite, pressedSprite, disabledSprite,
                       Select))

}  // namespace engine

/*
 * Keeps hover and press flags from pointer events and once a frame shows the resulting state on a
 * graphic, by tint or sprite. The flags change even while it can't be used, but disabled is shown
 * before pressed, and pressed before hovered.
 */
#include "engine/ui/Selectable.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/EventSystem.h"

namespace engine {
namespace {

constexpr Color kHighlighted{0.93f, 0.93f, 0.93f, 1};
constexpr Color kPressed{0.75f, 0.75f, 0.75f, 1};
constexpr Color kDisabled{0.8f, 0.8f, 0.8f, 0.5f};

}  // namespace

bool Selectable::IsInteractable() const {
  if (!interactable || !IsActiveAndEnabled()) return false;
  // One enabled group that forbids it is enough, however far above.
  for (const Transform* at = &GetTransform(); at; at = at->Parent()) {
    const auto* group = at->Owner().Get<CanvasGroup>();
    if (group && group->IsEnabled() && !group->interactable) return false;
  }
  return true;
}

void Selectable::Select() {
  EventSystem::Select(&Owner());
}

void Selectable::EachFrameLate() {
  if (!IsInteractable()) {
    Show(kDisabled, disabledSprite);
  } else if (isPressed_) {
    Show(kPressed, pressedSprite);
  } else if (isHovered_) {
    Show(kHighlighted, highlightedSprite);
  } else {
    Show(Color::white, nullptr);
  }
}

void Selectable::WhenDisabled() {
  // Tell skips disabled components, so a missed exit or release would leave these flags set when
  // it is enabled again.
  isHovered_ = isPressed_ = false;
  Show(Color::white, nullptr);
}

void Selectable::Show(const Color& tint, const Ref<Texture>& sprite) {
  Graphic* shown = graphic ? graphic.Get() : Owner().Get<Graphic>();
  if (!shown) return;
  // A state's sprite replaces the tint; a null one also clears the sprite of the state before.
  shown->stateTint = sprite ? Color::white : tint;
  if (auto* image = dynamic_cast<Image*>(shown)) image->stateSprite = sprite;
}

}  // namespace engine

/*
 * Copies the template button once per variant, each labelled with its index and wired to set the
 * shared variable to it.
 */
#include "avatar/VariantsSelectorUI.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"

namespace zevrin::avatar {

using namespace engine;

void VariantsSelectorUI::WhenStarted() {
  const SceneObject& original = buttonPrefab->Owner();
  const Transform& place = original.GetTransform();
  const int count = selector->VariantsCount();
  for (int i = 0; i < count; ++i) {
    SceneObject& copy = Copy(original, place.Position(), place.Rotation(), &GetTransform());
    copy.name = original.name + ' ' + ToText(i);
    if (auto* label = copy.GetDownwards<Label>(Seen::All)) label->text = ToText(i);
    copy.Need<Button>().OnClick.Wired().push_back({variantIntVariable, "Set", i});
    // A copy of a switched-off template is switched off too, so each is switched on once it is
    // wired.
    copy.SetActive(true);
  }
}

}  // namespace zevrin::avatar

/*
 * Makes one button for each material at the start, in its "_Color", wired to call Set on the
 * shared variable with the material's index.
 */
#include "avatar/ColorsSelectorUI.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

namespace zevrin::avatar {

using namespace engine;

void ColorsSelectorUI::WhenStarted() {
  for (int i = 0; const auto& material : materials) {
    SceneObject& copy = Copy(*buttonPrefab, &GetTransform());
    copy.name = Owner().name + ' ' + ToText(i);
    copy.Need<Image>().color = material->colors.at("_Color");
    // Counts up only here, after the name used it.
    copy.Need<Button>().OnClick.Wired().push_back({variantIntVariable, "Set", i++});
  }
}

}  // namespace zevrin::avatar

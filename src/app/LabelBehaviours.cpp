/*
 * Small components that adjust a label, or what goes with it, to the state they look up or are
 * given.
 */
#include "app/LabelBehaviours.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Numbers.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Image.h"
#include "engine/ui/LocalizedText.h"

namespace zevrin::app {

using engine::Camera;

void FacesCamera::EachFrameLate() {
  if (const Camera* camera = Camera::Main()) {
    // The camera's own rotation, not the direction to it, so texts stay parallel to the picture
    // wherever they are.
    GetTransform().SetRotation(camera->GetTransform().Rotation());
  }
}

void BehindText::EachFrameLate() {
  Owner().Need<engine::Graphic>().SetEnabled(!label->text.empty());
}

void ToggledText::EachFrame() {
  auto& shown = Owner().Need<engine::LocalizedText>();
  const auto& entry = toggle->IsOn() ? on : off;
  if (shown.text.entry != entry) shown.SetEntry(entry);
}

void Counter::Add(int amount) {
  count += amount;
  // With the default text, Add(2) on a count of 3 writes "Counted: 5".
  Owner().Need<engine::Label>().text = text + engine::ToText(count);
}

}  // namespace zevrin::app

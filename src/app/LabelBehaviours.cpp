#include "app/LabelBehaviours.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Numbers.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Image.h"

namespace zevrin::app {

using engine::Camera;

void FacesCamera::EachFrameLate() {
  if (const Camera* camera = Camera::Main()) {
    GetTransform().SetRotation(camera->GetTransform().Rotation());
  }
}

void BehindText::EachFrameLate() {
  Owner().Need<engine::Graphic>().SetEnabled(!label->text.empty());
}

void Counter::Add(int amount) {
  count += amount;
  Owner().Need<engine::Label>().text = text + engine::ToText(count);
}

}  // namespace zevrin::app

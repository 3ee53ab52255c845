/*
 * Takes the ring's parent as the record of what is marked, and replaces the ring only when the
 * variable points elsewhere.
 */
#include "app/ChosenMark.h"

#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

namespace zevrin::app {

void ChosenMark::EachFrameLate() {
  const auto& children = GetTransform().Children();
  // A negative number becomes a huge one here, so -1 marks nothing, just as 3 does among three
  // children.
  const auto number = static_cast<std::size_t>(variable->Get());
  engine::Transform* chosen = number < children.size() ? children[number] : nullptr;
  if ((ring_ ? ring_->GetTransform().Parent() : nullptr) == chosen) return;
  engine::Destroy(ring_.Get());
  ring_ = nullptr;
  if (!chosen) return;
  ring_ = &engine::Copy(*engine::Template("templates/ChosenRing"), chosen);
  ring_->GetTransform().SetSiblingIndex(0);  // below what is written there
  ring_->GetTransform().Find("Inner")->Owner().Need<engine::Image>().color =
      chosen->Owner().Need<engine::Image>().color;
}

}  // namespace zevrin::app

/*
 * Handles what a visitor does to things on show: stepping through a list of models, turning one by
 * dragging, checking a pasted link. The two ways of stepping share TakeNext, which hands out a
 * position and moves index on, so each call advances the list once. The remaining methods switch
 * objects on or off or change how an image looks.
 */
#include "world/media/Viewers.h"

#include "engine/core/Console.h"
#include "engine/platform/Device.h"
#include "engine/text/Numbers.h"
#include "engine/text/Pattern.h"
#include "engine/text/Texts.h"
#include "engine/view/MeshRenderer.h"

namespace zevrin::world::media {

using namespace engine;

void StartScreen::HideScreen() {
  Owner().SetActive(false);
  MouseInput->SetActive(true);
}

int EnableNextItem::TakeNext() {
  const int count = static_cast<int>(activeChildren.size());
  if (count == 0) throw std::out_of_range("There is nothing to show");
  // An index outside the list counts as 0. With three items, an index of 2 returns 2 and leaves 0
  // for the next call.
  const int next = index >= 0 && index < count ? index : 0;
  index = (next + 1) % count;
  return next;
}

void EnableNextItem::EnableNext() {
  if (activeChildren.empty()) {
    for (const Transform* child : GetTransform().Children()) {
      if (child->Owner().IsActive()) activeChildren.push_back(&child->Owner());
    }
  }
  const auto next = activeChildren[TakeNext()];
  for (const auto& child : activeChildren)
    Ref(child->Get<MeshRenderer>())->SetEnabled(child == next);
}

void EnableNextItem::EnableNext3D() {
  const auto next = activeChildren[TakeNext()];
  for (const auto& child : activeChildren) child->SetActive(false);
  next->SetActive(true);
}

void EnableNextItem::SetFirstModel(const std::string& number) {
  LogInfo("-------SetFirstModel-------");
  LogInfo(number);
  // Text that is no number becomes 0, which the range check below refuses like any other wrong
  // number.
  const int first = ParseNumber<int>(number).value_or(0);
  if (first < 1 || first > std::ssize(activeChildren))
    throw std::out_of_range("There is no model " + number);
  // Counted from 0 this is already the item after the one shown. After the last item it equals the
  // size, and TakeNext starts again at 0.
  index = first;
  activeChildren[first - 1]->SetActive(true);
}

void RotateObjectController::OnDrag(const PointerEvent& event) {
  const Vector2 degrees =
      event.delta * (Device::IsMobile() ? MobileRotationSpeed : PCRotationSpeed);
  Transform& model = GetTransform();
  const Vector3 away = model.Position() - cam->GetTransform().Position();
  // Both axes come from the camera's view of the model, not from the model's own turn. Multiplying
  // from the left below applies them in world space, so a drag keeps its direction on screen
  // however the model is turned.
  const Vector3 right = Cross(cam->GetTransform().Up(), away);
  const Vector3 up = Cross(away, right);
  model.SetRotation(Quaternion::AngleAxis(degrees.y, right) *
                    Quaternion::AngleAxis(-degrees.x, up) * model.Rotation());
}

void RPMLinkValidator::Validate(const std::string& text) {
  static const Pattern link(R"(https://([^/]+)/\w+\.glb(\?\S*)?)");
  const std::string rpmLink = engine::Trim(text);  // whoever copies it may have a line end, too
  // The full match comes first, so First has a match to give. The host is compared as plain text,
  // so a dot in it stands only for a dot.
  OnValidate.Raise(link.MatchesAll(rpmLink) && (*link.First(rpmLink))[1] == host);
}

void ImageSetMaterial::SetMaterial(Ref<Material> material) {
  _image->material = material;
  _image->color = _blueColor;
}

void ImageSetMaterial::ResetMaterial() {
  _image->material = nullptr;
  _image->color = Color::white;
}

}  // namespace zevrin::world::media

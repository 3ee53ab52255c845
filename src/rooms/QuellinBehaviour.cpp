/*
 * Gives a component a number made from its place in the scene, and a link to the view above it,
 * with which it is registered while enabled.
 */
#include "rooms/QuellinBehaviour.h"

#include <algorithm>

#include "engine/text/Texts.h"
#include "rooms/QuellinView.h"

namespace zevrin::rooms {

// The units go in turn to two hashes, which wrap around on overflow; a zero unit ends the text.
// For "a" the first becomes 5381 * 33 ^ 97 = 177604 and the second stays 5381.
std::int32_t IdentityHash(std::string_view text) {
  std::uint32_t hashes[2] = {5381, 5381};
  std::size_t next = 0;
  for (const char16_t unit : engine::ToUtf16(text)) {
    if (unit == 0) break;
    std::uint32_t& hash = hashes[next++ % 2];
    hash = hash * 33 ^ unit;
  }
  return static_cast<std::int32_t>(hashes[0] + hashes[1] * 1566083941u);
}

// The third component of an object below Boat/Hull hashes "Boat/Hull/2"; the object's own name
// isn't in it. A number other than 0 is kept, so later moves don't change it.
std::int32_t QuellinBehaviour::GetUID() const {
  if (_viewID != 0) return _viewID;
  std::string path;
  for (const auto* at = GetTransform().Parent(); at; at = at->Parent()) {
    path.insert(0, at->Owner().name + "/");
  }
  const auto& components = Owner().Components();
  const auto place = std::ranges::find(components, this) - components.begin();
  return _viewID = IdentityHash(path + std::to_string(place));
}

QuellinView* QuellinBehaviour::quellinView() const {
  if (!view_) view_ = Owner().GetUpwards<QuellinView>(engine::Seen::All);
  return view_.Get();
}

quellin::sync::QuellinSync* QuellinBehaviour::quellinSync() const {
  return quellinView() ? quellinView()->quellinSync() : nullptr;
}

void QuellinBehaviour::WhenEnabled() {
  if (auto* view = quellinView()) view->RegisterSync(*this);
}

void QuellinBehaviour::WhenDisabled() {
  if (auto* view = quellinView()) view->UnregisterSync(*this);
}

}  // namespace zevrin::rooms

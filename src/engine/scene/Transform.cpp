/*
 * Keeps the tree of transforms and works out world places only when they are asked for. A setter
 * stores the local value and counts the change; LocalToWorld later compares counters up the chain
 * of parents and rebuilds just the matrices that are out of date. Watchers are the exception: they
 * are told at once, but not again until the matrix has been read. World setters convert through
 * the parent and end in the local ones, so refusal and counting happen in one place.
 */
#include "engine/scene/Transform.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Console.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Levels.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

// An axis divided by zero gives 0 instead of an infinity or NaN: (6, 4, 2) by (2, 0, 1) is (3, 0,
// 2).
Vector3 Divide(const Vector3& a, const Vector3& b) {
  return {b.x == 0 ? 0 : a.x / b.x, b.y == 0 ? 0 : a.y / b.y, b.z == 0 ? 0 : a.z / b.z};
}

}  // namespace

void Transform::SetLocalPosition(const Vector3& position) {
  // A NaN would spread through the matrices to everything below. On refusal the old value stays
  // and no change is counted.
  if (!IsNumber(position)) {
    LogError("A position that is not a number was refused", this);
    return;
  }
  localPosition_ = position;
  PlaceChanged();
}

void Transform::SetLocalRotation(const Quaternion& rotation) {
  if (!IsNumber(rotation)) {
    LogError("A rotation that is not a number was refused", this);
    return;
  }
  localRotation_ = Normalized(rotation);
  PlaceChanged();
}

void Transform::SetLocalScale(const Vector3& scale) {
  if (!IsNumber(scale)) {
    LogError("A scale that is not a number was refused", this);
    return;
  }
  localScale_ = scale;
  PlaceChanged();
}

// The counter is shared by all transforms, so each of them checks its chain at its next read, but
// only this one is marked as stale itself.
void Transform::PlaceChanged() {
  ++changes_;
  isStale_ = true;
  if (isWatched_) TellWatchers();
}

void Transform::TellWatchers() {
  if (std::exchange(hasTold_, true)) return;  // and so have all below
  for (PlaceWatcher* watcher : watchers_) watcher->WhenPlaceChanged();
  if (!isWatchedBelow_) return;
  for (Transform* child : children_) {
    if (child->isWatched_) child->TellWatchers();
  }
}

void Transform::Watch(PlaceWatcher& watcher) {
  watchers_.push_back(&watcher);
  MarkWatched();
}

void Transform::MarkWatched() {
  isWatched_ = true;
  // Stops at the first ancestor that is already marked, since those above it were marked along
  // with it.
  for (Transform* at = parent_; at && !at->isWatchedBelow_; at = at->parent_) {
    at->isWatched_ = at->isWatchedBelow_ = true;
  }
}

const Matrix4x4& Transform::LocalToWorld() const {
  // Nothing has moved anywhere since the last check, so the whole chain can be skipped.
  if (checkedAt_ == changes_) return toWorld_;
  checkedAt_ = changes_;
  hasTold_ = false;
  // Needed even if this place is unchanged. It brings the parent's version up to date and clears
  // hasTold_ up the chain; otherwise the next change above would stop at an ancestor that has
  // already told, and never reach the watchers here.
  if (parent_) parent_->LocalToWorld();
  // If the parent was rebuilt from version 4 to 5 and this matrix was made from 4, it is made
  // anew. Its own version then rises too, which is how the children notice.
  const std::uint32_t parentVersion = parent_ ? parent_->version_ : 0;
  if (isStale_ || parentVersion != parentVersion_) {
    toWorld_ = Matrix4x4::Place(localPosition_, localRotation_, localScale_);
    if (parent_) toWorld_ = parent_->toWorld_ * toWorld_;
    isStale_ = false;
    parentVersion_ = parentVersion;
    ++version_;
  }
  return toWorld_;
}

Vector3 Transform::Position() const {
  // A root answers without the matrix, so this read doesn't make its watchers be told again.
  return parent_ ? PositionOf(LocalToWorld()) : localPosition_;
}

Quaternion Transform::Rotation() const {
  Quaternion rotation = localRotation_;
  // Each ancestor goes on the left, so the own rotation applies first and the root's last.
  for (const Transform* at = parent_; at; at = at->parent_)
    rotation = at->localRotation_ * rotation;
  return rotation;
}

Vector3 Transform::Scale() const {
  if (!parent_) return localScale_;
  // What is left of the matrix without the turn: exact unless it is skewed.
  const Matrix4x4& m = LocalToWorld();
  const Quaternion back = Inverse(Rotation());
  return {(back * TransformVector(m, Vector3::right)).x, (back * TransformVector(m, Vector3::up)).y,
          (back * TransformVector(m, Vector3::forward)).z};
}

void Transform::SetPosition(const Vector3& position) {
  SetLocalPosition(parent_ ? parent_->ToLocalPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
  // A root hands the rotation on as it is, because SetLocalRotation normalizes it.
  SetLocalRotation(parent_ ? Inverse(parent_->Rotation()) * Normalized(rotation) : rotation);
}

void Transform::SetPositionAndRotation(const Vector3& position, const Quaternion& rotation) {
  SetPosition(position);
  SetRotation(rotation);
}

void Transform::Turn(const Vector3& degrees, bool inWorld) {
  const Quaternion turn = Quaternion::Euler(degrees);
  // A turn on the left is about the world's axes, one on the right about the object's own.
  if (inWorld) {
    SetRotation(turn * Rotation());
  } else {
    SetLocalRotation(localRotation_ * turn);
  }
}

Vector3 Transform::ToWorldPoint(const Vector3& point) const {
  return TransformPoint(LocalToWorld(), point);
}
Vector3 Transform::ToWorldVector(const Vector3& vector) const {
  return TransformVector(LocalToWorld(), vector);
}

Vector3 Transform::ToLocalPoint(const Vector3& point) const {
  // Step by step, so that a scale of zero on one axis spoils only that axis.
  const Vector3 inParent = parent_ ? parent_->ToLocalPoint(point) : point;
  // Undoes the placing in reverse: position, rotation, scale. Unturned at x = 10 with a scale of
  // 2, a parent's x of 16 becomes (16 - 10) / 2 = 3.
  return Divide(Inverse(localRotation_) * (inParent - localPosition_), localScale_);
}

Vector3 Transform::ToLocalVector(const Vector3& vector) const {
  const Vector3 inParent = parent_ ? parent_->ToLocalVector(vector) : vector;
  return Divide(Inverse(localRotation_) * inParent, localScale_);
}

Vector3 Transform::ToLocalDirection(const Vector3& direction) const {
  return Inverse(Rotation()) * direction;
}

void Transform::SetParent(Transform* parent, bool keepWorldPlace) {
  if (parent == parent_) return;
  // A loop of parents would keep every climb to the root from ending.
  if (parent && parent->IsBelowOrSame(*this)) {
    LogError("An object can't be put below itself", this);
    return;
  }
  if (parent && !HasRoomBelow(*parent, this)) {
    LogError("A space can't have so many levels of objects", this);
    return;
  }
  if (parent && Foreign::Is(*parent) && !Foreign::Is(*this) &&
      Owner().GetScene() == Scenes::Kept()) {
    LogError("What the program keeps can't end with a space", this);
    return;
  }
  // The world place must be read while the old parent still counts.
  const Vector3 position = Position(), scale = Scale();
  const Quaternion rotation = Rotation();

  Transform* before = parent_;
  // Taken before the links change, so that an object that loses its parent becomes a root of the
  // scene it was in.
  const Scene scene = Owner().GetScene();
  if (before) {
    std::erase(before->children_, this);
  } else {
    Scenes::Leave(Owner());
  }
  parent_ = parent;
  if (parent) {
    parent->children_.push_back(this);
    // The new ancestors don't know yet that something below them is watched, and TellWatchers
    // would not come down to it.
    if (isWatched_) MarkWatched();
  } else {
    Scenes::Enter(Owner(), scene);
  }
  ParentChanged();

  if (keepWorldPlace) {
    SetPositionAndRotation(position, rotation);
    // A world scale of 6 under a parent of 3 becomes 2. Where the parent's scale is 0, so is the
    // result.
    SetLocalScale(parent ? Divide(scale, parent->Scale()) : scale);
  }
  // Matters most when the world place isn't kept: the new parent may have the same version number
  // as the old one, and only isStale_ then forces a new matrix.
  PlaceChanged();
  Owner().ActivityMayHaveChanged();
  if (before) before->Owner().ChildrenChanged();
  if (parent) parent->Owner().ChildrenChanged();
}

std::size_t Transform::SiblingIndex() const {
  if (!parent_) {
    const auto roots = Owner().GetScene().Roots();
    return static_cast<std::size_t>(std::ranges::find(roots, &Owner()) - roots.begin());
  }
  return static_cast<std::size_t>(std::ranges::find(parent_->children_, this) -
                                  parent_->children_.begin());
}

void Transform::SetSiblingIndex(std::size_t index) {
  if (!parent_) return Scenes::Reorder(Owner(), index);
  auto& siblings = parent_->children_;
  std::erase(siblings, this);
  // The index counts after the removal and is capped at the end: in A, B, C, moving A to 1 gives
  // B, A, C, and moving it to 9 gives B, C, A.
  siblings.insert(siblings.begin() + static_cast<std::ptrdiff_t>(std::min(index, siblings.size())),
                  this);
  parent_->Owner().ChildrenChanged();
}

Transform& Transform::Root() {
  Transform* at = this;
  while (at->parent_) at = at->parent_;
  return *at;
}

bool Transform::IsBelowOrSame(const Transform& other) const {
  for (const Transform* at = this; at; at = at->parent_) {
    if (at == &other) return true;
  }
  return false;
}

Transform* Transform::Find(std::string_view path) const {
  const auto slash = path.find('/');
  const auto name = path.substr(0, slash);
  for (Transform* child : children_) {
    if (child->Owner().name != name) continue;
    if (slash == std::string_view::npos) return child;
    // A dead end doesn't settle it. With two children "A" of which only the second has a "B",
    // "A/B" is still found. The path starts with a child's name, not with that of this object.
    if (Transform* found = child->Find(path.substr(slash + 1))) return found;
  }
  return nullptr;
}

}  // namespace engine

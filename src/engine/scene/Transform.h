#pragma once
#include <cstdint>
#include <vector>

#include "engine/math/Matrix4x4.h"
#include "engine/scene/Component.h"

namespace engine {

/// For parts of the engine that keep a picture of the world of their own: told when the place of an
/// object that it watches may have changed. Told once, and again only after somebody has read that
/// object's LocalToWorld().
class PlaceWatcher {
 public:
  virtual void WhenPlaceChanged() = 0;

 protected:
  ~PlaceWatcher() = default;
};

/// Where an object is, and its place among the others: the first component of each.
class Transform : public Component {
 public:
  const Vector3& LocalPosition() const { return localPosition_; }
  const Quaternion& LocalRotation() const { return localRotation_; }
  const Vector3& LocalScale() const { return localScale_; }
  void SetLocalPosition(const Vector3& position);
  /// An all-zero rotation counts as none; one that is not a number is refused.
  void SetLocalRotation(const Quaternion& rotation);
  void SetLocalScale(const Vector3& scale);

  Vector3 Position() const;
  Quaternion Rotation() const;
  Vector3 Scale() const;  // as near as can be, under turned and unevenly scaled parents
  void SetPosition(const Vector3& position);
  void SetRotation(const Quaternion& rotation);
  void SetPositionAndRotation(const Vector3& position, const Quaternion& rotation);
  Vector3 LocalAngles() const { return EulerAngles(localRotation_); }
  Vector3 Angles() const { return EulerAngles(Rotation()); }

  Vector3 Forward() const { return Rotation() * Vector3::forward; }
  Vector3 Up() const { return Rotation() * Vector3::up; }
  Vector3 Right() const { return Rotation() * Vector3::right; }

  /// Moves in world axes; turns about them, or about its own.
  void Move(const Vector3& way) { SetPosition(Position() + way); }
  void Turn(const Vector3& degrees, bool inWorld = false);

  /// Between this object's space and the world. A point goes through position, rotation and scale,
  /// a vector through rotation and scale, a direction through rotation alone.
  Vector3 ToWorldPoint(const Vector3& point) const;
  Vector3 ToWorldVector(const Vector3& vector) const;
  Vector3 ToWorldDirection(const Vector3& direction) const { return Rotation() * direction; }
  Vector3 ToLocalPoint(const Vector3& point) const;
  Vector3 ToLocalVector(const Vector3& vector) const;
  Vector3 ToLocalDirection(const Vector3& direction) const;
  const Matrix4x4& LocalToWorld() const;

  Transform* Parent() const { return parent_; }
  /// None puts it at the top of its scene.
  void SetParent(Transform* parent, bool keepWorldPlace = true);
  const std::vector<Transform*>& Children() const { return children_; }
  std::size_t SiblingIndex() const;
  void SetSiblingIndex(std::size_t index);
  Transform& Root();
  bool IsBelowOrSame(const Transform& other) const;

  /// A descendant by names joined by "/", one level each, inactive ones included; or none.
  Transform* Find(std::string_view path) const;

  void Watch(PlaceWatcher& watcher);
  void Unwatch(PlaceWatcher& watcher) { std::erase(watchers_, &watcher); }

 protected:
  /// It hangs on another parent, or that has become another kind of transform.
  virtual void ParentChanged() {}

 private:
  friend class SceneObject;
  friend class Scenes;
  void PlaceChanged();
  void TellWatchers();
  void MarkWatched();

  // Most objects move often and are looked at seldom. So a change is not spread to those below:
  // whoever reads a place finds out whether one above has changed.
  inline static std::uint64_t changes_ = 1;  // of all places that there are
  mutable std::uint64_t checkedAt_ = 0;      // after how many of them toWorld_ was right
  mutable std::uint32_t version_ = 0;        // of toWorld_
  mutable std::uint32_t parentVersion_ = 0;  // that it was made from
  mutable bool isStale_ = true;              // its own place has changed since then

  bool isWatched_ = false;        // it or something below it, now or earlier
  bool isWatchedBelow_ = false;   // something below it
  mutable bool hasTold_ = false;  // those who watch, since its place was read
  Transform* parent_ = nullptr;
  Vector3 localPosition_;
  Quaternion localRotation_ = Quaternion::identity;
  Vector3 localScale_ = Vector3::one;
  mutable Matrix4x4 toWorld_;
  std::vector<Transform*> children_;
  std::vector<PlaceWatcher*> watchers_;
};

}  // namespace engine

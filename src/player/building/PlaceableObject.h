#pragma once
#include <vector>

#include "engine/media/Material.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/Types.h"

namespace zevrin::player::building {

enum class PlacementStatus { Relocating, Accommodated };

/// What a `typeId` means.
enum class BuildObjectType { Scene = -1, Painting, Bed, Vase };

class IPlaceableObject {
 public:
  /// Goes to stand on a point of a surface, which is the up of the rotation. Answers whether it may
  /// stay there.
  virtual bool Relocate(const engine::Vector3& position, const engine::Quaternion& rotation,
                        float distanceToGround) = 0;
  /// Where it is; whether it stands on anything is not asked.
  virtual bool CanBePlaced() = 0;
  virtual void Accommodate() = 0;
  virtual void Remove() = 0;

 protected:
  ~IPlaceableObject() = default;
};

/// A thing that a builder may move. While it is carried it bumps into nothing, and shows by its
/// material whether it fits. Where the person may not build, this leaves its object at its start.
class PlaceableObject : public engine::Component,
                        public IPlaceableObject,
                        public engine::TriggerListener {
 public:
  engine::Event<> OnStartMoving;
  engine::Event<> OnAccomodated;
  engine::Event<> OnDestroyed;

  int typeId = static_cast<int>(BuildObjectType::Scene);
  bool canBePlacedAtPlaceable = false;  // on objects with the tag "Placeable"
  bool rotateTowardsZ = false;          // its quarter turns go about z, not y
  bool notNeedToBeDestroyed = false;    // it stays for those who may not build
  bool canBeResized = false;            // for screens to show
  /// How the template is turned against the way it is to stand.
  engine::Quaternion additionalRotation = engine::Quaternion::identity;

  std::vector<engine::Ref<engine::Material>> mainMaterials;  // none: those that it is created with
  engine::Ref<engine::Material> relocateMaterial, blockedMaterial;

  // How far its up may lean from `floorNormal`, in degrees, and how far it did when last asked.
  float angleWithFloorMin = 0, angleWithFloorMax = 180;
  float angleWithSurface = 0;
  engine::Vector3 floorNormal = engine::Vector3::up;

  // The box that it takes up, in its own space.
  engine::Vector3 colliderBoundsCenterLocal, colliderExtentsLocal;

  bool Relocate(const engine::Vector3& position, const engine::Quaternion& rotation,
                float distanceToGround) override;
  bool CanBePlaced() override;
  void Accommodate() override;
  void Remove() override;

  bool CanBePlacedAt(const engine::Vector3& position, const engine::Quaternion& rotation,
                     float distanceToGround);
  /// From a place on a surface to that of the object standing there.
  void GetCorrectPositionAndRotation(engine::Vector3& position, engine::Quaternion& rotation) const;

  void SetTypeId(int id) { typeId = id; }
  /// Another for each in a run.
  int ObjectId() const { return number_; }

  /// For authors: takes the box from the collider. A turned object is only set straight, to be
  /// measured by the next call and turned back by ReturnRotation().
  void CalculateBounds();
  void ReturnRotation();

  void WhenTriggerEntered(engine::Collider& other) override;
  void WhenTriggerLeft(engine::Collider& other) override;

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void WhenDestroyed() override { OnDestroyed.Raise(); }

 private:
  void SetStatus(PlacementStatus status);
  void SetKinematic(bool isKinematic);
  void ShowAllIn(const engine::Ref<engine::Material>& material);
  float HalfHeight() const;
  bool MayLean(const engine::Quaternion& rotation);
  bool IsFree(const engine::Vector3& center, const engine::Quaternion& rotation) const;

  inline static int made_ = 0;
  const int number_ = ++made_;
  PlacementStatus status_ = PlacementStatus::Accommodated;
  std::vector<std::pair<engine::Ref<engine::Collider>, bool>> colliders_;  // and whether enabled
  engine::Quaternion originalRotation_ = engine::Quaternion::identity;
};
BOOST_DESCRIBE_STRUCT(PlaceableObject, (),
                      (OnStartMoving, OnAccomodated, OnDestroyed, typeId, canBePlacedAtPlaceable,
                       rotateTowardsZ, notNeedToBeDestroyed, canBeResized, additionalRotation,
                       mainMaterials, relocateMaterial, blockedMaterial, angleWithFloorMin,
                       angleWithFloorMax, floorNormal, colliderBoundsCenterLocal,
                       colliderExtentsLocal, Accommodate, Remove, SetTypeId, CalculateBounds,
                       ReturnRotation))

}  // namespace zevrin::player::building

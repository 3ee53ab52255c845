#pragma once
#include "engine/ui/VirtualCamera.h"
#include "world/PlayerTrigger.h"

namespace zevrin::world::venues {

/// A place for photos: shows the player of this client through a camera of its own, from when he
/// comes into its trigger until anything leaves it.
class CameraModvik : public engine::Component, public engine::TriggerListener {
 public:
  engine::Ref<engine::VirtualCamera> vcam;
  engine::Event<> Enter, Exit;

  void ChangeToPhotoCamera();

  void WhenTriggerEntered(engine::Collider& other) override;
  void WhenTriggerLeft(engine::Collider& other) override;

 private:
  engine::Ref<engine::Transform> followCamera_;
};
BOOST_DESCRIBE_STRUCT(CameraModvik, (), (vcam, Enter, Exit, ChangeToPhotoCamera))

}  // namespace zevrin::world::venues

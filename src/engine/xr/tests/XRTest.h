#pragma once
#include "engine/input/InputTypes.h"
#include "engine/media/MediaTypes.h"
#include "engine/physics/tests/PhysicsTest.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/ViewTypes.h"
#include "engine/xr/SimulatedHeadset.h"
#include "engine/xr/XRInteraction.h"
#include "engine/xr/XRRig.h"
#include "engine/xr/XRTypes.h"

namespace engine {

/// A program with a headset that has not been started, and the origin of a rig with its camera.
struct XRTest : PhysicsTest {
  XRTest() {
    RegisterInputTypes();
    RegisterMediaTypes();
    RegisterUiTypes();
    RegisterViewTypes();
    RegisterXRTypes();
    manager.loaders = {&headset};
    origin = &world.Add<XROrigin>("Origin");
    origin->camera = &SceneObject::Make("Camera", &origin->GetTransform()).Add<Camera>();
  }

  void PutOn() {
    manager.InitializeLoaderSync();
    manager.StartSubsystems();
  }

  /// Moves a control, and lives the frame in which that counts.
  void Do(const Ref<InputDevice>& device, const char* control, const InputValue& value) {
    device->Send(control, value);
    world.Frames();
  }

  template <class Interactor>
  Interactor& Hand(XRNode node = XRNode::RightHand) {
    auto& hand = SceneObject::Make("Hand", &origin->GetTransform());
    hand.Add<XRController>().node = node;
    return hand.Add<Interactor>();
  }

  XRGrabInteractable& Thing(const Vector3& position) {
    return Ball(position, 0.2f).Owner().Add<XRGrabInteractable>();
  }

  Vector3 Eye() const { return origin->camera->GetTransform().Position(); }

  SimulatedHeadset& headset = Assets::Make<SimulatedHeadset>("Simulated");
  XRManager& manager = Assets::Make<XRManager>("XR");
  Ref<XROrigin> origin;
};

}  // namespace engine

#pragma once
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::player::interaction {

class InteractiveObject;

/// Lets somebody use things. It sits beside his collider, and of the interactive objects in whose
/// triggers that is, it selects the one that he looks at most directly.
class InteractionManager : public engine::Component {
 public:
  engine::Event<engine::SceneObject*> onObjectInteractionAvailable;  // another one is selected
  engine::Event<> onNoObjectInteractionAvailable;  // not when the selected one is destroyed
  engine::Event<engine::SceneObject*> onInteractionHappened;

  std::vector<engine::Ref<InteractiveObject>> interactiveObjects;  // as they have come
  engine::Ref<engine::Transform> viewTransform;                    // none: its own
  float interactionViewAngle = 45;        // degrees from the view's direction, at most
  float maximumInteractionDistance = 10;  // from the view; at twice that an object is forgotten

  void RegisterInteractionPossibility(InteractiveObject* object);
  void RemoveInteractionPossibility(InteractiveObject* object);

  /// The selected one, or none.
  InteractiveObject* ClosestObject() const { return closest_.Get(); }
  void SetClosestObject(InteractiveObject* object);
  void InteractWithClosestObject();

  void SetDisabled(bool disabled) { SetEnabled(!disabled); }

 protected:
  void EachFrame() override;
  void WhenDisabled() override { SetClosestObject(nullptr); }

 private:
  float AngleTo(const InteractiveObject& object) const;
  void ForgetFar(InteractiveObject& object);

  engine::Ref<InteractiveObject> closest_;
};
BOOST_DESCRIBE_STRUCT(InteractionManager, (),
                      (onObjectInteractionAvailable, onNoObjectInteractionAvailable,
                       onInteractionHappened, interactiveObjects, viewTransform,
                       interactionViewAngle, maximumInteractionDistance,
                       RegisterInteractionPossibility, RemoveInteractionPossibility,
                       InteractWithClosestObject, SetDisabled))

}  // namespace zevrin::player::interaction

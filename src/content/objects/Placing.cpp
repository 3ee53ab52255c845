/*
 * Starts copying a template for a component, and passes the finished copy to it.
 */
#include "content/objects/Placing.h"

#include "engine/core/Guard.h"
#include "engine/scene/Foreign.h"

namespace zevrin::content::objects {

using namespace engine;

Placement Place(const Component& asker, const std::string& key, Transform* parent,
                Content::Change change) {
  Content::Start();
  return Content::Instantiate(key, parent, Foreign::Is(asker), std::move(change));
}

void WhenPlaced(const Placement& placement, Component& asker,
                std::function<void(SceneObject*)> take) {
  // The callback keeps only a Ref to the asker, so it can tell later whether the component is
  // still there.
  placement.Completion().WhenDone([placement, asker = Ref(&asker), take = std::move(take)] {
    if (placement.Status() == TaskStatus::Cancelled) return;
    // A failure isn't the end here: take is still called, with null, and has to check for that.
    if (placement.Status() == TaskStatus::Failed) LogError(placement.Error(), asker.Get());
    const auto* result = placement.ResultAs<Ref<SceneObject>>();
    SceneObject* copy = result ? result->Get() : nullptr;
    if (!asker) return DestroyNow(copy);
    // take may end the asker or the copy, so both are held until it has returned.
    const Hold askerMemory(asker.Get()), copyMemory(copy);
    Guarded("Placing " + placement.Name(), asker.Get(), [&] { take(copy); });
  });
}

}  // namespace zevrin::content::objects

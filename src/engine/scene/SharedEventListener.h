#pragma once
#include "engine/scene/SharedVariable.h"
#include "engine/scene/Types.h"

namespace engine {

/// Tells a scene of a shared event, while it is enabled.
class SharedEventListener : public Component {
 public:
  Ref<SharedEvent> event;
  Event<> OnRaised;

 protected:
  void WhenEnabled() override { event->OnRaised.Add(this, &SharedEventListener::Pass); }
  void WhenDisabled() override {
    if (event) event->OnRaised.Remove(this, &SharedEventListener::Pass);
  }

 private:
  void Pass() { OnRaised.Raise(); }
};
BOOST_DESCRIBE_STRUCT(SharedEventListener, (), (event, OnRaised))

}  // namespace engine

#pragma once
#include "engine/ui/PointerEvent.h"

namespace engine {

/// Turns what the pointer does to its object into events that scenes and code can listen to.
class EventTrigger : public Component, public HoverHandler, public PressHandler {
 public:
  Event<PointerEvent> OnEnter, OnExit, OnDown, OnUp;

  void OnPointerEnter(const PointerEvent& event) override { OnEnter.Raise(event); }
  void OnPointerExit(const PointerEvent& event) override { OnExit.Raise(event); }
  void OnPointerDown(const PointerEvent& event) override { OnDown.Raise(event); }
  void OnPointerUp(const PointerEvent& event) override { OnUp.Raise(event); }
};
BOOST_DESCRIBE_STRUCT(EventTrigger, (), (OnEnter, OnExit, OnDown, OnUp))

}  // namespace engine

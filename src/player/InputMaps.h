/*
 * Turns lists of action names into C++ types, so that code asks for an action by a method instead
 * of by a string. Each list is a macro that applies another macro to its entries, and
 * ZEVRIN_INPUT_MAPS pairs the lists with the maps of the asset. At the end they are expanded into
 * an interface of handlers and a class for each map. Constructing such a class finds its map and
 * hooks up its actions, and throws on a name that isn't found; after that, events of the actions
 * reach the listeners that were added.
 */
#pragma once
#include <stdexcept>

#include "engine/input/InputAsset.h"

// The maps and actions of "input/ZevrinInputAsset", each by the name that code calls it by and the
// one that the file has.

#define ZEVRIN_PLAYER_ACTIONS(ACTION)                  \
  ACTION(Move, "Move")                                 \
  ACTION(Look, "Look")                                 \
  ACTION(LookVR, "LookVR")                             \
  ACTION(Fire, "Fire")                                 \
  ACTION(Jump, "Jump")                                 \
  ACTION(Sprint, "Sprint")                             \
  ACTION(Interaction, "Interaction")                   \
  ACTION(LeftMouse, "LeftMouse")                       \
  ACTION(RightMouse, "RightMouse")                     \
  ACTION(SwitchBuildMode, "SwitchBuildMode")           \
  ACTION(Build, "Build")                               \
  ACTION(Exit, "Exit")                                 \
  ACTION(PlaceableDelete, "PlaceableDelete")           \
  ACTION(PlaceableRotateLeft, "PlaceableRotateLeft")   \
  ACTION(PlaceableRotateRight, "PlaceableRotateRight") \
  ACTION(PlaceableResizeMinus, "PlaceableResizeMinus") \
  ACTION(PlaceableResizePlus, "PlaceableResizePlus")   \
  ACTION(Menu, "Menu")

// Two maps share this list: the XRI UI map as it is, and the UI map with two more actions.
#define ZEVRIN_POINTING_ACTIONS(ACTION) \
  ACTION(Navigate, "Navigate")          \
  ACTION(Submit, "Submit")              \
  ACTION(Cancel, "Cancel")              \
  ACTION(Point, "Point")                \
  ACTION(Click, "Click")                \
  ACTION(ScrollWheel, "ScrollWheel")    \
  ACTION(MiddleClick, "MiddleClick")    \
  ACTION(RightClick, "RightClick")

#define ZEVRIN_UI_ACTIONS(ACTION)                        \
  ZEVRIN_POINTING_ACTIONS(ACTION)                        \
  ACTION(TrackedDevicePosition, "TrackedDevicePosition") \
  ACTION(TrackedDeviceOrientation, "TrackedDeviceOrientation")

// The names in the file hold blanks, which a method name can't, so both forms are needed.
#define ZEVRIN_TOUCH_ACTIONS(ACTION)                   \
  ACTION(TapStartPosition, "Tap Start Position")       \
  ACTION(DragCurrentPosition, "Drag Current Position") \
  ACTION(DragDelta, "Drag Delta")                      \
  ACTION(PinchStartPosition, "Pinch Start Position")   \
  ACTION(PinchGap, "Pinch Gap")                        \
  ACTION(PinchGapDelta, "Pinch Gap Delta")             \
  ACTION(TwistStartPosition, "Twist Start Position")   \
  ACTION(TwistDeltaRotation, "Twist Delta Rotation")   \
  ACTION(ScreenTouchCount, "Screen Touch Count")       \
  ACTION(SpawnObject, "Spawn Object")

// Both hands use this list. Move is also in the player's list, which is no clash, as each map gets
// its own class.
#define ZEVRIN_LOCOMOTION_ACTIONS(ACTION)            \
  ACTION(TeleportMode, "Teleport Mode")              \
  ACTION(TeleportModeCancel, "Teleport Mode Cancel") \
  ACTION(Turn, "Turn")                               \
  ACTION(SnapTurn, "Snap Turn")                      \
  ACTION(Move, "Move")                               \
  ACTION(GrabMove, "Grab Move")

// Also for both hands, so a new entry must exist in the right and the left map, or constructing
// one of them throws.
#define ZEVRIN_INTERACTION_ACTIONS(ACTION)                    \
  ACTION(Select, "Select")                                    \
  ACTION(SelectValue, "Select Value")                         \
  ACTION(Activate, "Activate")                                \
  ACTION(ActivateValue, "Activate Value")                     \
  ACTION(UIPress, "UI Press")                                 \
  ACTION(UIPressValue, "UI Press Value")                      \
  ACTION(UIScroll, "UI Scroll")                               \
  ACTION(TranslateManipulation, "Translate Manipulation")     \
  ACTION(RotateManipulation, "Rotate Manipulation")           \
  ACTION(DirectionalManipulation, "Directional Manipulation") \
  ACTION(ScaleToggle, "Scale Toggle")                         \
  ACTION(ScaleOverTime, "Scale Over Time")

// Differs from the left hand's list in the name of IndexFinger alone, which is why the two can't
// be one.
#define ZEVRIN_RIGHT_FINGER_ACTIONS(ACTION)      \
  ACTION(IndexFingerTouch, "Index Finger Touch") \
  ACTION(IndexFinger, "Index Finger")            \
  ACTION(ThumbsFlat, "Thumbs Flat")              \
  ACTION(Grip, "Grip")

// The blank at the end is in the file.
#define ZEVRIN_LEFT_FINGER_ACTIONS(ACTION)       \
  ACTION(IndexFingerTouch, "Index Finger Touch") \
  ACTION(IndexFinger, "Index Finger ")           \
  ACTION(ThumbsFlat, "Thumbs Flat")              \
  ACTION(Grip, "Grip")

// The second form keeps the file's spelling: DeviceRotation is one word there, Is Tracked is two.
#define ZEVRIN_CONTROLLER_ACTIONS(ACTION)  \
  ACTION(Position, "Position")             \
  ACTION(Rotation, "Rotation")             \
  ACTION(DeviceRotation, "DeviceRotation") \
  ACTION(IsTracked, "Is Tracked")          \
  ACTION(TrackingState, "Tracking State")  \
  ACTION(HapticDevice, "Haptic Device")    \
  ACTION(AimPosition, "Aim Position")      \
  ACTION(AimRotation, "Aim Rotation")      \
  ACTION(AimFlags, "Aim Flags")            \
  ACTION(PinchPosition, "Pinch Position")  \
  ACTION(PokePosition, "Poke Position")    \
  ACTION(PokeRotation, "Poke Rotation")    \
  ACTION(GripPosition, "Grip Position")    \
  ACTION(GripRotation, "Grip Rotation")

#define ZEVRIN_HEAD_ACTIONS(ACTION)               \
  ACTION(Position, "Position")                    \
  ACTION(Rotation, "Rotation")                    \
  ACTION(IsTracked, "Is Tracked")                 \
  ACTION(TrackingState, "Tracking State")         \
  ACTION(EyeGazePosition, "Eye Gaze Position")    \
  ACTION(EyeGazeRotation, "Eye Gaze Rotation")    \
  ACTION(EyeGazeIsTracked, "Eye Gaze Is Tracked") \
  ACTION(EyeGazeTrackingState, "Eye Gaze Tracking State")

// A row gives the name for the types, the name in the file, and the list. XRiRightHandAnimations
// keeps the small i of its map's name. A new row is enough to get the types for a new map.
#define ZEVRIN_INPUT_MAPS(MAP)                                                         \
  MAP(Player, "Player", ZEVRIN_PLAYER_ACTIONS)                                         \
  MAP(UI, "UI", ZEVRIN_UI_ACTIONS)                                                     \
  MAP(TouchscreenGestures, "Touchscreen Gestures", ZEVRIN_TOUCH_ACTIONS)               \
  MAP(XRIUI, "XRI UI", ZEVRIN_POINTING_ACTIONS)                                        \
  MAP(XRIRightLocomotion, "XRI Right Locomotion", ZEVRIN_LOCOMOTION_ACTIONS)           \
  MAP(XRIRightInteraction, "XRI Right Interaction", ZEVRIN_INTERACTION_ACTIONS)        \
  MAP(XRiRightHandAnimations, "XRi RightHand Animations", ZEVRIN_RIGHT_FINGER_ACTIONS) \
  MAP(XRIRight, "XRI Right", ZEVRIN_CONTROLLER_ACTIONS)                                \
  MAP(XRILeftLocomotion, "XRI Left Locomotion", ZEVRIN_LOCOMOTION_ACTIONS)             \
  MAP(XRILeftInteraction, "XRI Left Interaction", ZEVRIN_INTERACTION_ACTIONS)          \
  MAP(XRILeftHandAnimations, "XRI LeftHand Animations", ZEVRIN_LEFT_FINGER_ACTIONS)    \
  MAP(XRILeft, "XRI Left", ZEVRIN_CONTROLLER_ACTIONS)                                  \
  MAP(XRIHead, "XRI Head", ZEVRIN_HEAD_ACTIONS)

namespace zevrin::player {

/// A map of the input asset whose actions have names in code. Components that implement `Callbacks`
/// can hear of all of them at once.
template <class Callbacks>
class ActionMap : public engine::Object {
 public:
  // map_ is a reference, so even a const ActionMap hands out a map that can be changed.
  engine::InputMap& Get() const { return map_; }
  // Lets an ActionMap be passed where an InputMap& is wanted.
  operator engine::InputMap&() const { return map_; }
  void Enable() { map_.Enable(); }
  void Disable() { map_.Disable(); }
  bool IsEnabled() const { return map_.IsEnabled(); }

  /// Once, however often it is added.
  void AddCallbacks(Callbacks* instance) {
    // None is passed over, which lets SetCallbacks() empty the list with it.
    if (instance && !std::ranges::count(listeners_, instance)) listeners_.push_back(instance);
  }
  // Does nothing for one that was never added.
  void RemoveCallbacks(Callbacks* instance) { std::erase(listeners_, instance); }
  /// Takes the place of all others. None: nobody hears.
  void SetCallbacks(Callbacks* instance) {
    listeners_.clear();
    AddCallbacks(instance);
  }

 protected:
  using Handler = void (Callbacks::*)(const engine::ActionContext&);

  // A reference has to be bound here, so Find() throws where there is no map rather than return
  // none.
  ActionMap(const engine::InputAsset& asset, const char* name) : map_(Find(asset, name)) {}

  // Looks the name up anew at each call. The generated constructors ask for the names of their
  // list once, so a wrong one shows there.
  engine::InputAction& Action(const char* name) const {
    if (auto* action = map_.FindAction(name)) return *action;
    throw std::invalid_argument("The map " + map_.Name() + " has no action " + name);
  }
  void Tell(const char* name, Handler handler) {
    engine::InputAction& action = Action(name);
    // Noted before the events are hooked up, since Pass() counts on finding the action in
    // handlers_.
    handlers_.emplace_back(&action, handler);
    for (auto* event : {&action.OnStarted, &action.OnPerformed, &action.OnCanceled}) {
      event->Add(this, &ActionMap::Pass);
    }
  }

 private:
  static engine::InputMap& Find(const engine::InputAsset& asset, const char* name) {
    if (auto* map = asset.FindMap(name)) return *map;
    throw std::invalid_argument("The input asset has no map " + std::string(name));
  }
  void Pass(engine::ActionContext context) {
    const auto isMeant = [&](const auto& entry) { return context.action == entry.first; };
    // Relies on Tell() having noted the action, as only such actions are hooked up to this method.
    const Handler handler = std::ranges::find_if(handlers_, isMeant)->second;
    // Goes through a copy, because a handler may add or remove listeners, which would upset a loop
    // over listeners_ itself.
    for (const auto& listener : std::vector(listeners_)) {
      if (listener) (*listener.*handler)(context);
    }
  }

  // Not owned: the map that was found must outlive this object.
  engine::InputMap& map_;
  std::vector<std::pair<engine::InputAction*, Handler>> handlers_;
  std::vector<engine::Ref<Callbacks>> listeners_;
};

// For each map "Player" the interface IPlayerActions, with a method OnJump() for each action Jump,
// and the class PlayerActions, with an accessor Jump().
#define ZEVRIN_HANDLER(Name, name) \
  virtual void On##Name(const engine::ActionContext& /*context*/) {}
#define ZEVRIN_ACCESSOR(Name, name)   \
  engine::InputAction& Name() const { \
    return Action(name);              \
  }
// Callbacks is the name that the generated class gives its own interface, which is why ZEVRIN_MAP
// declares it.
#define ZEVRIN_TELL(Name, name) Tell(name, &Callbacks::On##Name);
// ACTIONS is the bare name of a list macro and expands only here, where a parenthesis follows. The
// left fingers' row gives IXRILeftHandAnimationsActions with an empty OnIndexFinger(), and
// XRILeftHandAnimationsActions, whose constructor calls Tell() with "Index Finger " and whose
// IndexFinger() returns that action. The handlers are empty by default, so a listener overrides
// only what it needs.
#define ZEVRIN_MAP(Map, map, ACTIONS)                                          \
  class I##Map##Actions {                                                      \
   public:                                                                     \
    virtual ~I##Map##Actions() = default;                                      \
    ACTIONS(ZEVRIN_HANDLER)                                                    \
  };                                                                           \
  class Map##Actions : public ActionMap<I##Map##Actions> {                     \
   public:                                                                     \
    using Callbacks = I##Map##Actions;                                         \
    explicit Map##Actions(const engine::InputAsset& asset)                     \
        : ActionMap(asset, map){ACTIONS(ZEVRIN_TELL)} ACTIONS(ZEVRIN_ACCESSOR) \
  };
// The helpers must still be defined at this point, where the rows are expanded. They are dropped
// right after, while the lists stay defined for whoever includes this.
ZEVRIN_INPUT_MAPS(ZEVRIN_MAP)
#undef ZEVRIN_MAP
#undef ZEVRIN_TELL
#undef ZEVRIN_ACCESSOR
#undef ZEVRIN_HANDLER

}  // namespace zevrin::player

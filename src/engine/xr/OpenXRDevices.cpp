/*
 * Turns what OpenXR knows of the head, two controllers and two bare hands into values of the
 * program's input devices. The constructor makes the actions, suggests where they lie on known
 * controllers, attaches them to the session and then makes the spaces of both sides, in that
 * order. Update adds or removes the devices, sends the head's pose, syncs the actions and goes on
 * to the controllers and hands. Actions are found by name in actions_, so the names in the
 * profiles, the constructor and the reading methods have to agree.
 */
#include "engine/xr/OpenXRDevices.h"

#include <algorithm>
#include <cstring>

#include "engine/input/Input.h"

namespace engine {
namespace {

// Left comes first. paths_ is filled in the same order, and AddSide and Vibrate take 0 for the
// left hand and 1 for the right.
constexpr const char* kSides[] = {"/user/hand/left", "/user/hand/right"};

/// Where the common controllers have what: an action, and its place below a hand.
struct Binding {
  // Has to be a name that the constructor made an action for, or at() throws in Suggest.
  const char* action;
  const char* place;
  // Null for both hands, otherwise an entry of kSides.
  const char* onlyHand = nullptr;
};
struct Profile {
  const char* name;
  std::vector<Binding> bindings;
};

std::vector<Profile> Profiles() {
  const std::vector<Binding> stick{{"stick", "input/thumbstick"},
                                   {"stick-click", "input/thumbstick/click"}};
  // Takes the first list by value, so stick and fingers stay as they are for the next profile that
  // builds on them.
  const auto with = [](std::vector<Binding> some, const std::vector<Binding>& others) {
    some.insert(some.end(), others.begin(), others.end());
    return some;
  };
  const std::vector<Binding> fingers{{"trigger", "input/trigger/value"},
                                     {"trigger-touch", "input/trigger/touch"},
                                     {"grip", "input/squeeze/value"},
                                     {"stick-touch", "input/thumbstick/touch"}};
  // An action that a controller has no place for stays inactive there, and Read then gives 0.
  // Where the hands differ, the same action stands twice: "primary" is x on the left and a on the
  // right.
  return {
      {"khr/simple_controller", {{"trigger", "input/select/click"}, {"menu", "input/menu/click"}}},
      {"oculus/touch_controller",
       with(with(stick, fingers), {{"primary", "input/x/click", kSides[0]},
                                   {"primary-touch", "input/x/touch", kSides[0]},
                                   {"secondary", "input/y/click", kSides[0]},
                                   {"secondary-touch", "input/y/touch", kSides[0]},
                                   {"menu", "input/menu/click", kSides[0]},
                                   {"primary", "input/a/click", kSides[1]},
                                   {"primary-touch", "input/a/touch", kSides[1]},
                                   {"secondary", "input/b/click", kSides[1]},
                                   {"secondary-touch", "input/b/touch", kSides[1]}})},
      {"valve/index_controller",
       with(with(stick, fingers), {{"primary", "input/a/click"},
                                   {"primary-touch", "input/a/touch"},
                                   {"secondary", "input/b/click"},
                                   {"secondary-touch", "input/b/touch"},
                                   // It has no button for menus.
                                   {"menu", "input/trackpad/force", kSides[0]}})},
      {"microsoft/motion_controller", with(stick, {{"trigger", "input/trigger/value"},
                                                   {"grip", "input/squeeze/click"},
                                                   {"menu", "input/menu/click"},
                                                   {"primary", "input/trackpad/click"}})},
      {"htc/vive_controller",
       {{"stick", "input/trackpad"},
        {"stick-click", "input/trackpad/click"},
        {"stick-touch", "input/trackpad/touch"},
        {"trigger", "input/trigger/value"},
        {"grip", "input/squeeze/click"},
        {"menu", "input/menu/click"}}},
  };
}

// Compares with the value that the device has now, so a button that is held down isn't sent again
// with each update.
void SendIfNew(InputDevice& device, const char* name, const InputValue& value) {
  const InputControl& control = device.Get(name);
  if (control.Value() != value) device.Send(control, value);
}

// The name is the beginning of two controls: "device" becomes devicePosition and deviceRotation.
// Poses are sent without comparing.
void SendPose(InputDevice& device, const std::string& name, const Pose& pose) {
  device.Send(name + "Position", pose.position);
  device.Send(name + "Rotation", pose.rotation);
}

// Position and rotation count as known together or not at all, as Locate also sees it.
void SendTracking(InputDevice& device, bool isTracked) {
  constexpr int kPositionAndRotation = 3;
  SendIfNew(device, "isTracked", isTracked);
  SendIfNew(device, "trackingState", isTracked ? kPositionAndRotation : 0);
}

}  // namespace

// The order matters: OpenXR takes neither new actions nor new suggestions for a set once it is
// attached to a session.
OpenXRDevices::OpenXRDevices(const OpenXRInstance& instance, const OpenXRSession& session)
    : instance_(instance), session_(session) {
  XrActionSetCreateInfo info{XR_TYPE_ACTION_SET_CREATE_INFO};
  std::strcpy(info.actionSetName, "controllers");
  std::strcpy(info.localizedActionSetName, "Controllers");
  Require(xrCreateActionSet(instance.Get(), &info, &set_), "actions");
  // Comes before the actions, because MakeAction hands these paths to OpenXR with each of them.
  std::ranges::transform(kSides, paths_.begin(),
                         [&](const char* side) { return instance.Path(side); });
  // These two names are the ones that Read asks for as floats. A new action of this type has to be
  // added there too, since OpenXR refuses to read an action as another type than its own.
  for (const char* name : {"trigger", "grip"}) MakeAction(name, XR_ACTION_TYPE_FLOAT_INPUT);
  for (const char* name : {"trigger-touch", "stick-click", "stick-touch", "primary",
                           "primary-touch", "secondary", "secondary-touch", "menu"}) {
    MakeAction(name, XR_ACTION_TYPE_BOOLEAN_INPUT);
  }
  MakeAction("stick", XR_ACTION_TYPE_VECTOR2F_INPUT);
  for (const char* name : {"grip-pose", "aim-pose"}) MakeAction(name, XR_ACTION_TYPE_POSE_INPUT);
  MakeAction("shake", XR_ACTION_TYPE_VIBRATION_OUTPUT);
  Suggest();
  XrSessionActionSetsAttachInfo attached{XR_TYPE_SESSION_ACTION_SETS_ATTACH_INFO};
  attached.countActionSets = 1;
  attached.actionSets = &set_;
  // A session takes this once, so an action set made later couldn't be added to it.
  Require(xrAttachSessionActionSets(session.Get(), &attached), "actions");

  AddSide(XRNode::LeftHand);
  AddSide(XRNode::RightHand);
}

// The input devices go first, then the hand trackers, whose function has to be looked up because
// it belongs to an extension. Destroying the set also destroys the actions in it.
OpenXRDevices::~OpenXRDevices() {
  Disconnect();
  for (const Side& side : sides_) {
    if (!side.tracker) continue;
    instance_.Find<PFN_xrDestroyHandTrackerEXT>("xrDestroyHandTrackerEXT")(side.tracker);
  }
  xrDestroyActionSet(set_);
}

// Fills the references that the updates follow without asking: a controller for both sides, but a
// bare hand just where there is a tracker. UpdateHand is called under that same condition.
void OpenXRDevices::Connect() {
  head_ = &Input::Add("XRHMD");
  for (Side& side : sides_) {
    const char* usage = side.node == XRNode::LeftHand ? "LeftHand" : "RightHand";
    side.controller = &Input::Add("OculusTouchController", {usage});
    if (side.tracker) side.bareHand = &Input::Add("MetaAimHand", {usage});
  }
}

// May be called again when nothing is connected, as the destructor does after the headset was
// taken off. Each reference is emptied before its device is removed, so a second call finds
// nothing to remove.
void OpenXRDevices::Disconnect() {
  for (Side& side : sides_) {
    // XRDevices keeps this hand beyond the input devices, so it has to be told that nobody tracks
    // it now.
    XRDevices::Hand(side.node).isTracked = false;
    for (auto* device : {&side.controller, &side.bareHand}) {
      if (const auto gone = std::exchange(*device, nullptr)) Input::Remove(*gone);
    }
  }
  if (const auto gone = std::exchange(head_, nullptr)) Input::Remove(*gone);
}

// The name serves as OpenXR's name, as the one shown to people and as the key in actions_. It has
// to fit the arrays of the info, and OpenXR takes just lower-case letters, digits and a few signs
// such as '-' in it.
XrAction OpenXRDevices::MakeAction(const std::string& name, XrActionType type) {
  XrActionCreateInfo info{XR_TYPE_ACTION_CREATE_INFO};
  std::strcpy(info.actionName, name.c_str());
  std::strcpy(info.localizedActionName, name.c_str());
  info.actionType = type;
  // With both hands as subaction paths, one action can be read, located or shaken for either hand
  // by itself.
  info.countSubactionPaths = static_cast<uint32_t>(paths_.size());
  info.subactionPaths = paths_.data();
  // Makes the entry in the map first, and OpenXR then writes the handle straight into it.
  XrAction& action = actions_[name];
  Require(xrCreateAction(set_, &info, &action), name.c_str());
  return action;
}

// Gathers the places for both hands before it calls OpenXR, because a second suggestion for the
// same profile would replace the first. On the left, "stick" of the first list becomes
// /user/hand/left/input/thumbstick.
void OpenXRDevices::Suggest() {
  for (const auto& [name, bindings] : Profiles()) {
    std::vector<XrActionSuggestedBinding> all;
    // A std::string rather than a pointer, so that paths can be joined to it and the comparison
    // with onlyHand goes by letters.
    for (const std::string side : kSides) {
      const auto add = [&](const char* action, const std::string& place) {
        all.push_back({actions_.at(action), instance_.Path(side + '/' + place)});
      };
      // These three places are the same on each controller listed, so the profiles leave them out.
      add("grip-pose", "input/grip/pose");
      add("aim-pose", "input/aim/pose");
      add("shake", "output/haptic");
      for (const auto& [action, place, onlyHand] : bindings) {
        if (!onlyHand || side == onlyHand) add(action, place);
      }
    }
    XrInteractionProfileSuggestedBinding suggested{XR_TYPE_INTERACTION_PROFILE_SUGGESTED_BINDING};
    suggested.interactionProfile = instance_.Path(std::string("/interaction_profiles/") + name);
    suggested.suggestedBindings = all.data();
    suggested.countSuggestedBindings = static_cast<uint32_t>(all.size());
    // A runtime may not know that controller, and then has none.
    xrSuggestInteractionProfileBindings(instance_.Get(), &suggested);
  }
}

// Fills in a side completely before it is added, because sides_ keeps a copy: what is set on the
// local one later wouldn't reach it.
void OpenXRDevices::AddSide(XRNode node) {
  Side side{node, paths_[node == XRNode::LeftHand ? 0 : 1]};
  const auto makeSpace = [&](const char* action) {
    XrActionSpaceCreateInfo info{XR_TYPE_ACTION_SPACE_CREATE_INFO};
    info.action = actions_.at(action);
    // Both hands share the pose action. This path is what ties the space to one of them.
    info.subactionPath = side.path;
    info.poseInActionSpace = kXrOrigin;
    XrSpace space = XR_NULL_HANDLE;
    Require(xrCreateActionSpace(session_.Get(), &info, &space), action);
    return space;
  };
  side.grip = makeSpace("grip-pose");
  side.aim = makeSpace("aim-pose");
  if (instance_.TracksHands()) AddHand(side);
  sides_.push_back(side);
}

// A tracker that can't be made isn't an error here. The side then keeps a null handle and works
// with its controller alone.
void OpenXRDevices::AddHand(Side& side) {
  XrHandTrackerCreateInfoEXT info{XR_TYPE_HAND_TRACKER_CREATE_INFO_EXT};
  info.hand = side.node == XRNode::LeftHand ? XR_HAND_LEFT_EXT : XR_HAND_RIGHT_EXT;
  info.handJointSet = XR_HAND_JOINT_SET_DEFAULT_EXT;
  const auto create = instance_.Find<PFN_xrCreateHandTrackerEXT>("xrCreateHandTrackerEXT");
  if (XR_FAILED(create(session_.Get(), &info, &side.tracker))) side.tracker = XR_NULL_HANDLE;
}

void OpenXRDevices::Update() {
  // Until it knows where it is, his eyes would lie on the floor.
  const bool isThere = session_.IsWorn() && (head_ || session_.SeesHead());
  // To connect, the headset must be worn and see where the head is. Once connected, being worn is
  // enough: if the head is lost for a moment, the devices stay and are told below that they aren't
  // tracked.
  if (isThere != static_cast<bool>(head_)) isThere ? Connect() : Disconnect();
  if (!head_) return;
  // Stands before the question for a picture, so lost tracking is told even when no picture is
  // due.
  SendTracking(*head_, session_.SeesHead());
  const auto time = session_.NextPicture();
  // Poses are worked out for the time at which a picture will be seen. Without one, the devices
  // keep their last values.
  if (!time) return;
  SendPose(*head_, "centerEye", session_.Head());
  SendPose(*head_, "device", session_.Head());

  const XrActiveActionSet active{set_, XR_NULL_PATH};
  XrActionsSyncInfo info{XR_TYPE_ACTIONS_SYNC_INFO};
  info.countActiveActionSets = 1;
  info.activeActionSets = &active;
  // The states that Read and ReadStick get change just in this call, so it has to come before
  // them. A session without the focus isn't a failure: the call succeeds, the actions are inactive
  // and the controls go back to 0.
  Require(xrSyncActions(session_.Get(), &info), "its controllers");
  for (const Side& side : sides_) {
    // Comes before the hand, because UpdateHand asks the controller whether it is tracked.
    UpdateController(side, *time);
    if (side.tracker) UpdateHand(side, *time);
  }
}

// Where one of the two poses is missing, the other stands in for it. If both are, the device keeps
// its last place and is just marked as not tracked.
void OpenXRDevices::UpdateController(const Side& side, XrTime time) {
  InputDevice& device = *side.controller;
  const auto grip = Locate(side.grip, time), aim = Locate(side.aim, time);
  SendTracking(device, grip || aim);
  if (grip || aim) {
    SendPose(device, "device", grip ? *grip : *aim);
    SendPose(device, "pointer", aim ? *aim : *grip);
  }

  // A trigger at 0.3 counts as touched but not as pressed. One that is a plain button, as on the
  // simple controller, is read as 0 or 1 and so passes both limits at once.
  constexpr float kPressed = 0.5f, kTouched = 0.01f;
  const auto read = [&](const char* action) { return Read(action, side); };
  const float trigger = read("trigger"), hold = read("grip");
  const Vector2 stick = ReadStick(side);
  // A stick that is moved or clicked must have a thumb on it, so controllers that don't feel
  // touches still report one. The trigger is treated alike.
  const bool isStickUsed = Length(stick) > kTouched || read("stick-click") > 0;
  SendIfNew(device, "trigger", trigger);
  SendIfNew(device, "triggerPressed", trigger > kPressed);
  SendIfNew(device, "triggerTouched", trigger > kTouched || read("trigger-touch") > 0);
  SendIfNew(device, "grip", hold);
  SendIfNew(device, "gripPressed", hold > kPressed);
  SendIfNew(device, "primary2DAxis", stick);
  SendIfNew(device, "thumbstickClicked", read("stick-click") > 0);
  SendIfNew(device, "thumbstickTouched", isStickUsed || read("stick-touch") > 0);
  // Pairs an action's name with the control's name on the input device. They differ, apart from
  // the menu.
  for (const auto& [action, control] :
       {std::pair("primary", "primaryButton"), std::pair("primary-touch", "primaryTouched"),
        std::pair("secondary", "secondaryButton"), std::pair("secondary-touch", "secondaryTouched"),
        std::pair("menu", "menu")}) {
    SendIfNew(device, control, read(action) > 0);
  }
}

// Gives the place in the session's space, where the head is located too, so that hands and head
// fit together. A place that isn't known gives nothing, while a call that fails throws.
std::optional<Pose> OpenXRDevices::Locate(XrSpace space, XrTime time) const {
  XrSpaceLocation location{XR_TYPE_SPACE_LOCATION};
  Require(xrLocateSpace(space, session_.Space(), time, &location), "the controllers' places");
  constexpr auto kAll =
      XR_SPACE_LOCATION_ORIENTATION_VALID_BIT | XR_SPACE_LOCATION_POSITION_VALID_BIT;
  if ((location.locationFlags & kAll) != kAll) return std::nullopt;
  return FromXr(location.pose);
}

// Chooses the type by the action's name, which has to match how the constructor made it. Buttons
// give 1 or 0, so callers compare with > 0. An inactive action gives 0, whatever state it had
// before.
float OpenXRDevices::Read(const std::string& action, const Side& side) const {
  XrActionStateGetInfo info{XR_TYPE_ACTION_STATE_GET_INFO};
  info.action = actions_.at(action);
  info.subactionPath = side.path;
  if (action == "trigger" || action == "grip") {
    XrActionStateFloat state{XR_TYPE_ACTION_STATE_FLOAT};
    Require(xrGetActionStateFloat(session_.Get(), &info, &state), action.c_str());
    return state.isActive ? state.currentState : 0;
  }
  XrActionStateBoolean state{XR_TYPE_ACTION_STATE_BOOLEAN};
  Require(xrGetActionStateBoolean(session_.Get(), &info, &state), action.c_str());
  return state.isActive && state.currentState ? 1 : 0;
}

// An inactive stick rests in the middle, so nobody keeps walking when a controller falls asleep.
Vector2 OpenXRDevices::ReadStick(const Side& side) const {
  XrActionStateGetInfo info{XR_TYPE_ACTION_STATE_GET_INFO};
  info.action = actions_.at("stick");
  info.subactionPath = side.path;
  XrActionStateVector2f state{XR_TYPE_ACTION_STATE_VECTOR2F};
  Require(xrGetActionStateVector2f(session_.Get(), &info, &state), "the stick");
  if (!state.isActive) return {};
  return {state.currentState.x, state.currentState.y};
}

// Finds the joints, decides whether the hand is bare and tracked, and works out a pinch and a pose
// from them. The result goes both to the shared XRHand and to the input device.
void OpenXRDevices::UpdateHand(const Side& side, XrTime time) {
  std::array<XrHandJointLocationEXT, XR_HAND_JOINT_COUNT_EXT> joints{};
  XrHandJointLocationsEXT locations{XR_TYPE_HAND_JOINT_LOCATIONS_EXT};
  locations.jointCount = XR_HAND_JOINT_COUNT_EXT;
  locations.jointLocations = joints.data();
  XrHandJointsLocateInfoEXT info{XR_TYPE_HAND_JOINTS_LOCATE_INFO_EXT};
  info.baseSpace = session_.Space();
  info.time = time;
  static const auto locate = instance_.Find<PFN_xrLocateHandJointsEXT>("xrLocateHandJointsEXT");
  Require(locate(side.tracker, &info, &locations), "the hands' places");

  // Some headsets work out joints for a hand that holds a controller. That one isn't bare.
  const bool holds = side.controller->Get("isTracked").IsPressed();
  XRHand& hand = XRDevices::Hand(side.node);
  hand.isTracked = locations.isActive && !holds;
  SendTracking(*side.bareHand, hand.isTracked);
  if (!hand.isTracked) {
    // Lets go of what was held: without these two, a hand that vanishes while it pinches would
    // seem to pinch on.
    SendIfNew(*side.bareHand, "pinchStrengthIndex", 0.0f);
    return SendIfNew(*side.bareHand, "indexPressed", false);
  }
  // Copies joint by joint in OpenXR's order, so the indices in XRHand have to follow that order.
  std::ranges::transform(joints, hand.joints.begin(),
                         [](const auto& joint) { return FromXr(joint.pose); });
  constexpr float kOpen = 0.06f, kClosed = 0.015f, kPinch = 0.8f;  // metres between the tips
  const float apart =
      Distance(hand.joints[XRHand::kThumbTip].position, hand.joints[XRHand::kIndexTip].position);
  // Tips 0.03 apart give (0.06 - 0.03) / 0.045, about 0.67, which isn't a press. That begins below
  // 0.024, and from 0.015 down the strength stays 1.
  const float pinch = Clamp01((kOpen - apart) / (kOpen - kClosed));
  SendIfNew(*side.bareHand, "pinchStrengthIndex", pinch);
  SendIfNew(*side.bareHand, "indexPressed", pinch > kPinch);
  const Vector3 knuckle = hand.joints[XRHand::kIndexProximal].position;
  // Aims from the wrist through the knuckle rather than along the finger, so bending the finger to
  // pinch doesn't swing the pose away.
  const Vector3 ahead = knuckle - hand.joints[XRHand::kWrist].position;
  SendPose(*side.bareHand, "device", {knuckle, Quaternion::LookRotation(ahead, Vector3::up)});
}

// Strength is kept between 0 and 1, and OpenXR wants nanoseconds: 0.1 seconds become 100,000,000.
// The result isn't looked at, so a refused shake doesn't stop the program.
void OpenXRDevices::Vibrate(XRNode node, float strength, float seconds) {
  XrHapticVibration shaking{XR_TYPE_HAPTIC_VIBRATION};
  shaking.amplitude = Clamp01(strength);
  shaking.duration = static_cast<XrDuration>(seconds * 1e9f);
  shaking.frequency = XR_FREQUENCY_UNSPECIFIED;
  XrHapticActionInfo info{XR_TYPE_HAPTIC_ACTION_INFO};
  info.action = actions_.at("shake");
  info.subactionPath = paths_[node == XRNode::LeftHand ? 0 : 1];
  xrApplyHapticFeedback(session_.Get(), &info,
                        reinterpret_cast<const XrHapticBaseHeader*>(&shaking));
}

}  // namespace engine

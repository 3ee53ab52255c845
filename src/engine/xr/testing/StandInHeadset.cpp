/*
 * Plays an OpenXR runtime for tests: its functions answer the loader's calls from the poses and
 * buttons a test sets in StandInHeadset, and write back what was shown and shaken. One
 * RuntimeState holds everything, and handles are addresses of things in it or of itself. The
 * loader enters by the negotiation function at the end, which hands it a lookup by name. A session
 * needs the graphics requirements asked for, then creation and begin; after that each frame is
 * waited for, begun and ended. Several calls out of that order get an error.
 */
#include "engine/xr/testing/StandInHeadset.h"

#include <GLES3/gl3.h>
#include <dlfcn.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <filesystem>
#include <functional>
#include <thread>
#include <vector>

#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/view/DrawingBoard.h"
#include "engine/xr/OpenXR.h"

// A runtime as OpenXR describes it, as far as this program uses it. It minds the order of calls.
namespace engine {
namespace {

constexpr int kSize = 128;  // pixels, of each eye's picture
// In nanoseconds, as XrTime counts: 11,111,111, the period of 90 Hz. SetRate doesn't change it.
constexpr XrTime kFrame = 1'000'000'000 / 90;

// A ring of three textures. Acquire hands out next, and shown is the one released last, which
// EndFrame reads.
struct StandInChain {
  std::array<unsigned, 3> textures;
  unsigned next = 0, shown = 0;
  bool isAcquired = false;
};
// The hand counts for Grip and Aim; the other kinds leave it at XR_NULL_PATH.
struct StandInSpace {
  enum Kind { Floor, Head, Grip, Aim } kind;
  XrPath hand = XR_NULL_PATH;
};
struct StandInAction {
  std::string name;
};

// What the whole runtime knows, across sessions. The frame counts and the time are atomic because
// WaitFrame changes them on a thread of its own while BeginFrame and EndFrame read them.
struct RuntimeState {
  StandInHeadset headset;
  bool isUnplugged = false;
  std::deque<XrSessionState> states;  // that are still to be told
  bool knowsGraphics = false, isRunning = false, isAttached = false;
  std::atomic<int> waited = 0, begun = 0;
  std::atomic<XrTime> time = kFrame;
  // A path's number is its index here. Entry 0 is taken from the start, so a path that ToPath adds
  // never gets 0, which is XR_NULL_PATH.
  std::vector<std::string> paths{""};
  // Suggested for the controllers that these hands hold: the place of each action.
  std::map<std::pair<XrAction, XrPath>, std::string> bindings;
  // Deques, because adding at their end leaves the elements where they are, and handles are the
  // addresses of these elements. Nothing is taken out again, so a handle outlives its session.
  std::deque<StandInChain> chains;
  std::deque<StandInSpace> spaces;
  std::deque<StandInAction> actions;
};

RuntimeState& TheRuntime() {
  // Made at the first call and never destroyed, so late calls while the program ends still find
  // it.
  static auto* state = new RuntimeState;
  return *state;
}

// The thing has to stay at its address for as long as the handle is in use.
template <class Handle, class T>
Handle HandleOf(T& thing) {
  return reinterpret_cast<Handle>(&thing);
}
// T has to be the type the handle was made from; nothing checks it.
template <class T, class Handle>
T& Behind(Handle handle) {
  return *reinterpret_cast<T*>(handle);
}

// The engine looks along +z and OpenXR along -z, so z changes its sign.
XrVector3f ToXr(const Vector3& v) {
  return {v.x, v.y, -v.z};
}
// Mirroring z reverses turns about x and y and keeps those about z. A quarter turn about y, (0,
// 0.707, 0, 0.707), becomes (0, -0.707, 0, 0.707).
XrPosef ToXr(const Pose& pose) {
  const Quaternion& q = pose.rotation;
  return {{-q.x, -q.y, q.z, q.w}, ToXr(pose.position)};
}

// Any path other than the left hand's gives the right hand. A number beyond the list of paths
// throws.
StandInHeadset::Hand& HandAt(XrPath path) {
  auto& headset = TheRuntime().headset;
  return TheRuntime().paths.at(path) == "/user/hand/left" ? headset.left : headset.right;
}

/// As the standard wants lists to be handed over: first asked for their length.
template <class T, class Make>
XrResult Give(const std::vector<T>& all, uint32_t room, uint32_t* count, Make make) {
  *count = static_cast<uint32_t>(all.size());
  if (room == 0) return XR_SUCCESS;
  // Too little room leaves the list untouched, but count already tells what is needed: four names
  // with room for two give this error and a count of 4.
  if (room < all.size()) return XR_ERROR_SIZE_INSUFFICIENT;
  for (std::size_t i = 0; i < all.size(); ++i) make(i, all[i]);
  return XR_SUCCESS;
}

XrResult Extensions(const char*, uint32_t room, uint32_t* count, XrExtensionProperties* list) {
  std::vector<std::string> names{
      XR_KHR_OPENGL_ES_ENABLE_EXTENSION_NAME, XR_MNDX_EGL_ENABLE_EXTENSION_NAME,
      XR_EXT_HAND_TRACKING_EXTENSION_NAME, XR_FB_DISPLAY_REFRESH_RATE_EXTENSION_NAME};
  // A test names one extension in lacks to see how the program does without it.
  std::erase(names, TheRuntime().headset.lacks);
  return Give(names, room, count, [&](std::size_t i, const std::string& name) {
    std::strcpy(list[i].extensionName, name.c_str());
    list[i].extensionVersion = 1;
  });
}

// Instance, session and action set are all the one runtime and share its address, so the functions
// that get such a handle don't look at it.
XrResult CreateInstance(const XrInstanceCreateInfo*, XrInstance* instance) {
  *instance = HandleOf<XrInstance>(TheRuntime());
  return XR_SUCCESS;
}
XrResult Describe(XrInstance, XrInstanceProperties* properties) {
  std::strcpy(properties->runtimeName, "Stand-in");
  properties->runtimeVersion = 1;
  return XR_SUCCESS;
}
// Unplugging shows here and not in CreateInstance: the runtime is still there, but its headset
// isn't.
XrResult GetSystem(XrInstance, const XrSystemGetInfo*, XrSystemId* system) {
  if (TheRuntime().isUnplugged) return XR_ERROR_FORM_FACTOR_UNAVAILABLE;
  *system = 1;
  return XR_SUCCESS;
}
// The first structure chained to the properties is taken for the one about hand tracking, without
// a look at its type.
XrResult DescribeSystem(XrInstance, XrSystemId, XrSystemProperties* properties) {
  std::strcpy(properties->systemName, "Meta Quest 3");
  auto* hands = static_cast<XrSystemHandTrackingPropertiesEXT*>(properties->next);
  if (hands) hands->supportsHandTracking = true;
  return XR_SUCCESS;
}
// That it was asked is what counts. CreateSession refuses until this has been called once, and
// later sessions needn't ask again.
XrResult TellGraphics(XrInstance, XrSystemId, XrGraphicsRequirementsOpenGLESKHR*) {
  TheRuntime().knowsGraphics = true;
  return XR_SUCCESS;
}

XrResult CreateSession(XrInstance, const XrSessionCreateInfo* info, XrSession* session) {
  if (!TheRuntime().knowsGraphics) return XR_ERROR_GRAPHICS_REQUIREMENTS_CALL_MISSING;
  const auto* graphics = static_cast<const XrGraphicsBindingEGLMNDX*>(info->next);
  // The context in the binding must be current on the calling thread, since the swapchain textures
  // are made and read with plain GL calls.
  if (!graphics || !graphics->config || graphics->context != eglGetCurrentContext()) {
    return XR_ERROR_GRAPHICS_DEVICE_INVALID;
  }
  *session = HandleOf<XrSession>(TheRuntime());
  // Replaces what an earlier session left untold. READY is the sign for the program to begin the
  // session.
  TheRuntime().states = {XR_SESSION_STATE_IDLE, XR_SESSION_STATE_READY};
  return XR_SUCCESS;
}
// Clearing isAttached lets the next session attach its action sets; Attach would refuse them
// otherwise.
XrResult DestroySession(XrSession) {
  TheRuntime().isRunning = TheRuntime().isAttached = false;
  return XR_SUCCESS;
}
XrResult BeginSession(XrSession, const XrSessionBeginInfo*) {
  if (std::exchange(TheRuntime().isRunning, true)) return XR_ERROR_SESSION_RUNNING;
  // Both counts start afresh, so a frame that was waited for but never begun in the last session
  // doesn't put BeginFrame out of step.
  TheRuntime().waited = TheRuntime().begun = 0;
  TheRuntime().states = {XR_SESSION_STATE_SYNCHRONIZED, XR_SESSION_STATE_VISIBLE,
                         XR_SESSION_STATE_FOCUSED};
  return XR_SUCCESS;
}
XrResult EndSession(XrSession) {
  TheRuntime().isRunning = false;
  return XR_SUCCESS;
}

// Tells one change a call, the oldest first. XR_EVENT_UNAVAILABLE is no failure but the end of the
// queue, at which a polling loop stops.
XrResult PollEvent(XrInstance, XrEventDataBuffer* event) {
  auto& states = TheRuntime().states;
  if (states.empty()) return XR_EVENT_UNAVAILABLE;
  auto& change = *reinterpret_cast<XrEventDataSessionStateChanged*>(event);
  change.type = XR_TYPE_EVENT_DATA_SESSION_STATE_CHANGED;
  change.session = HandleOf<XrSession>(TheRuntime());
  change.state = states.front();
  states.pop_front();
  return XR_SUCCESS;
}

XrResult ListSpaces(XrSession, uint32_t room, uint32_t* count, XrReferenceSpaceType* list) {
  return Give(std::vector{XR_REFERENCE_SPACE_TYPE_VIEW, XR_REFERENCE_SPACE_TYPE_LOCAL,
                          XR_REFERENCE_SPACE_TYPE_STAGE},
              room, count, [&](std::size_t i, auto type) { list[i] = type; });
}
XrResult AddSpace(const StandInSpace& space, XrSpace* made) {
  *made = HandleOf<XrSpace>(TheRuntime().spaces.emplace_back(space));
  return XR_SUCCESS;
}
// Local and stage space are the same floor here; the view space alone follows the head.
XrResult CreateSpace(XrSession, const XrReferenceSpaceCreateInfo* info, XrSpace* space) {
  const bool isHead = info->referenceSpaceType == XR_REFERENCE_SPACE_TYPE_VIEW;
  return AddSpace({isHead ? StandInSpace::Head : StandInSpace::Floor}, space);
}
XrResult CreateHandSpace(XrSession, const XrActionSpaceCreateInfo* info, XrSpace* space) {
  // The action's name decides: one called "grip-pose" gives the palm's pose, any other the
  // pointing one. Renaming it in the program would turn grips into aims.
  const bool isGrip = Behind<StandInAction>(info->action).name == "grip-pose";
  return AddSpace({isGrip ? StandInSpace::Grip : StandInSpace::Aim, info->subactionPath}, space);
}
// The base space is ignored: poses are given in the tracked space, whatever they are asked
// relative to.
XrResult LocateSpace(XrSpace space, XrSpace, XrTime time, XrSpaceLocation* location) {
  if (time <= 0) return XR_ERROR_TIME_INVALID;
  const auto& [kind, path] = Behind<StandInSpace>(space);
  const bool isHead = kind == StandInSpace::Head;
  const auto& headset = TheRuntime().headset;
  const StandInHeadset::Hand& hand = isHead ? headset.left : HandAt(path);
  // A controller is seen once action sets are attached, and if the hand is tracked and not bare.
  // LocateHand wants it bare, so a hand never shows up as both.
  const bool isSeen =
      isHead ? headset.isFound : TheRuntime().isAttached && hand.isTracked && !hand.isBare;
  // Without flags the caller must take the pose for invalid, although it is filled in all the
  // same.
  location->locationFlags = isSeen ? 15 : 0;
  location->pose = ToXr(isHead ? headset.head : kind == StandInSpace::Grip ? hand.grip : hand.aim);
  return XR_SUCCESS;
}

// The list's length tells that there are two eyes; its values go unused.
XrResult DescribeEyes(XrInstance, XrSystemId, XrViewConfigurationType, uint32_t room,
                      uint32_t* count, XrViewConfigurationView* views) {
  return Give(std::vector{0, 1}, room, count, [&](std::size_t i, int) {
    views[i].recommendedImageRectWidth = views[i].recommendedImageRectHeight = kSize;
  });
}
XrResult LocateEyes(XrSession, const XrViewLocateInfo*, XrViewState* state, uint32_t room,
                    uint32_t* count, XrView* views) {
  state->viewStateFlags = 15;
  return Give(std::vector{-0.5f, 0.5f}, room, count, [&](std::size_t i, float side) {
    Pose eye = TheRuntime().headset.head;
    // Each eye lies 0.032 m from the head's middle, along the head's own right. With the head
    // turned by 180 degrees, the left eye is therefore at x = +0.032.
    eye.position += eye.rotation * Vector3{side * StandInHeadset::kEyesApart, 0, 0};
    views[i].pose = ToXr(eye);
    // The tangents 1.2 and 0.8 make a picture 2 wide at distance 1. Straight ahead lies at 1.2 / 2
    // = 0.6 of the left eye's picture, 0.1 right of its middle, and 0.1 left of it for the right
    // eye.
    const float out = std::atan(1.2f), in = std::atan(0.8f);  // each sees more of its own side
    views[i].fov = side < 0 ? XrFovf{-out, in, 0.75f, -0.75f} : XrFovf{-in, out, 0.75f, -0.75f};
  });
}

XrResult ListFormats(XrSession, uint32_t room, uint32_t* count, int64_t* formats) {
  return Give(std::vector{GL_RGBA8, GL_SRGB8_ALPHA8}, room, count,
              [&](std::size_t i, int format) { formats[i] = format; });
}
// Needs a current GL context, and leaves the last texture bound to GL_TEXTURE_2D.
XrResult CreateChain(XrSession, const XrSwapchainCreateInfo* info, XrSwapchain* chain) {
  StandInChain& made = TheRuntime().chains.emplace_back();
  glGenTextures(static_cast<int>(made.textures.size()), made.textures.data());
  for (const unsigned texture : made.textures) {
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, static_cast<GLenum>(info->format),
                   static_cast<int>(info->width), static_cast<int>(info->height));
  }
  *chain = HandleOf<XrSwapchain>(made);
  return XR_SUCCESS;
}
XrResult ListImages(XrSwapchain chain, uint32_t room, uint32_t* count,
                    XrSwapchainImageBaseHeader* images) {
  const auto& textures = Behind<StandInChain>(chain).textures;
  return Give(std::vector(textures.begin(), textures.end()), room, count,
              [&](std::size_t i, unsigned texture) {
                reinterpret_cast<XrSwapchainImageOpenGLESKHR*>(images)[i].image = texture;
              });
}
// One image at a time can be out. Its index doesn't move on until Release.
XrResult Acquire(XrSwapchain handle, const XrSwapchainImageAcquireInfo*, uint32_t* index) {
  auto& chain = Behind<StandInChain>(handle);
  if (std::exchange(chain.isAcquired, true)) return XR_ERROR_CALL_ORDER_INVALID;
  *index = chain.next;
  return XR_SUCCESS;
}
XrResult WaitForImage(XrSwapchain, const XrSwapchainImageWaitInfo*) {
  return XR_SUCCESS;
}
XrResult Release(XrSwapchain handle, const XrSwapchainImageReleaseInfo*) {
  auto& chain = Behind<StandInChain>(handle);
  if (!std::exchange(chain.isAcquired, false)) return XR_ERROR_CALL_ORDER_INVALID;
  // The inner exchange gives back the old index: with next at 2, shown becomes 2 and next wraps to
  // 0.
  chain.shown = std::exchange(chain.next, (chain.next + 1) % 3);
  return XR_SUCCESS;
}

// On a thread of its own.
XrResult WaitFrame(XrSession, const XrFrameWaitInfo*, XrFrameState* frame) {
  // While the headset hangs, the caller is kept in the loop below. Whether the session runs is
  // asked after it, so a session that ended meanwhile is noticed.
  RuntimeState& runtime = TheRuntime();
  while (runtime.headset.hangs) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  if (!runtime.isRunning) return XR_ERROR_SESSION_NOT_RUNNING;
  ++runtime.waited;
  // Time advances by one period a call, not by the clock, so frames come as fast as they are asked
  // for. The first is due at twice kFrame, and LocateSpace gets a time above zero.
  frame->predictedDisplayTime = runtime.time += kFrame;
  frame->predictedDisplayPeriod = kFrame;
  frame->shouldRender = runtime.headset.wantsPictures;
  return XR_SUCCESS;
}
XrResult BeginFrame(XrSession, const XrFrameBeginInfo*) {
  // Each begin must answer exactly one wait. After one wait the counts are 1 and 1; a second wait
  // before that begin would make it 1 against 2, an error.
  return ++TheRuntime().begun == TheRuntime().waited ? XR_SUCCESS : XR_ERROR_CALL_ORDER_INVALID;
}
XrResult EndFrame(XrSession, const XrFrameEndInfo* info) {
  // The time has to be that of the latest wait, so the next WaitFrame may come only after this
  // call has compared them.
  if (info->displayTime != TheRuntime().time) return XR_ERROR_TIME_INVALID;
  // A frame without layers is in order, but it shows nothing, so neither pictures nor shown
  // change.
  if (info->layerCount == 0) return XR_SUCCESS;
  const auto& layer = reinterpret_cast<const XrCompositionLayerProjection&>(*info->layers[0]);
  if (layer.viewCount != 2) return XR_ERROR_LAYER_INVALID;
  auto& headset = TheRuntime().headset;
  for (std::size_t i = 0; i < 2; ++i) {
    const auto& chain = Behind<StandInChain>(layer.views[i].subImage.swapchain);
    // An image still being drawn to can't be shown; both chains have to be released before the
    // frame ends.
    if (chain.isAcquired) return XR_ERROR_LAYER_INVALID;
    // Needs a current GL context, and chains of the size that DescribeEyes recommends.
    headset.pictures[i] = DrawingBoard::Read(chain.textures[chain.shown], kSize, kSize);
  }
  ++headset.shown;
  return XR_SUCCESS;
}

XrResult ToPath(XrInstance, const char* text, XrPath* path) {
  auto& paths = TheRuntime().paths;
  // A known text gives the number it had before. A new one gives the list's present length, which
  // is the index it gets when it is added below.
  const auto found = std::ranges::find(paths, text);
  *path = static_cast<XrPath>(found - paths.begin());
  if (found == paths.end()) paths.emplace_back(text);
  return XR_SUCCESS;
}
XrResult CreateActionSet(XrInstance, const XrActionSetCreateInfo*, XrActionSet* set) {
  *set = HandleOf<XrActionSet>(TheRuntime());
  return XR_SUCCESS;
}
// The name is all that is kept, for CreateHandSpace. Which kind of value an action has shows in
// the function that asks for it.
XrResult CreateAction(XrActionSet, const XrActionCreateInfo* info, XrAction* action) {
  *action = HandleOf<XrAction>(TheRuntime().actions.emplace_back(info->actionName));
  return XR_SUCCESS;
}
XrResult Suggest(XrInstance, const XrInteractionProfileSuggestedBinding* suggested) {
  RuntimeState& runtime = TheRuntime();
  const std::string& profile = runtime.paths.at(suggested->interactionProfile);
  // Suggestions for other controllers are accepted and forgotten, as if the hands held Touch
  // controllers.
  if (profile != "/interaction_profiles/oculus/touch_controller") return XR_SUCCESS;
  for (uint32_t i = 0; i < suggested->countSuggestedBindings; ++i) {
    const auto& [action, binding] = suggested->suggestedBindings[i];
    // A copy, because ToPath below may add to the paths, and a vector that grows moves its
    // strings.
    const std::string place = runtime.paths.at(binding);
    for (const std::string side : {"/user/hand/left", "/user/hand/right"}) {
      if (!place.starts_with(side)) continue;
      XrPath hand;
      ToPath({}, side.c_str(), &hand);
      // Splits "/user/hand/left/input/trigger/value" into the hand and "input/trigger/value", the
      // form in which a test names its buttons; the 1 skips the slash. A later suggestion for the
      // same action and hand replaces the earlier.
      runtime.bindings[{action, hand}] = place.substr(side.size() + 1);
    }
  }
  return XR_SUCCESS;
}
XrResult Attach(XrSession, const XrSessionActionSetsAttachInfo*) {
  if (std::exchange(TheRuntime().isAttached, true)) return XR_ERROR_ACTIONSETS_ALREADY_ATTACHED;
  return XR_SUCCESS;
}
// Freezes nothing: the functions below read what the test has set at the moment they are called.
XrResult Sync(XrSession, const XrActionsSyncInfo*) {
  return TheRuntime().isAttached ? XR_SUCCESS : XR_ERROR_ACTIONSET_NOT_ATTACHED;
}

// Looks up the place bound to the action for that hand, then the value the test put there. An
// action without a binding and a button not set both give 0.
float ValueOf(const XrActionStateGetInfo& info) {
  const auto& bindings = TheRuntime().bindings;
  const auto place = bindings.find({info.action, info.subactionPath});
  const auto& buttons = HandAt(info.subactionPath).buttons;
  const auto value = place == bindings.end() ? buttons.end() : buttons.find(place->second);
  return value == buttons.end() ? 0 : value->second;
}
XrResult GetFloat(XrSession, const XrActionStateGetInfo* info, XrActionStateFloat* state) {
  state->currentState = ValueOf(*info);
  // Actions count as active even for a hand that isn't tracked.
  state->isActive = true;
  return XR_SUCCESS;
}
XrResult GetBoolean(XrSession, const XrActionStateGetInfo* info, XrActionStateBoolean* state) {
  // Must exceed half: 0.8 is pressed, 0.5 isn't.
  state->currentState = ValueOf(*info) > 0.5f;
  state->isActive = true;
  return XR_SUCCESS;
}
// Bypasses the bindings: whichever vector action is asked for, it is the hand's stick.
XrResult GetVector(XrSession, const XrActionStateGetInfo* info, XrActionStateVector2f* state) {
  const Vector2 stick = HandAt(info->subactionPath).stick;
  state->currentState = {stick.x, stick.y};
  state->isActive = true;
  return XR_SUCCESS;
}
// Notes the strength and ignores the duration, so shaking keeps its value until the next call.
XrResult Shake(XrSession, const XrHapticActionInfo* info, const XrHapticBaseHeader* feedback) {
  HandAt(info->subactionPath).shaking =
      reinterpret_cast<const XrHapticVibration*>(feedback)->amplitude;
  return XR_SUCCESS;
}

// The handle is the address of the test's own Hand, so later changes to its joints show at once.
XrResult CreateHand(XrSession, const XrHandTrackerCreateInfoEXT* info, XrHandTrackerEXT* tracker) {
  auto& headset = TheRuntime().headset;
  *tracker =
      HandleOf<XrHandTrackerEXT>(info->hand == XR_HAND_LEFT_EXT ? headset.left : headset.right);
  return XR_SUCCESS;
}
// The caller's array has to hold all 26 joints, which are written even when the hand isn't active.
XrResult LocateHand(XrHandTrackerEXT tracker, const XrHandJointsLocateInfoEXT*,
                    XrHandJointLocationsEXT* locations) {
  const auto& hand = Behind<StandInHeadset::Hand>(tracker);
  locations->isActive = hand.isTracked && hand.isBare;
  for (std::size_t i = 0; i < hand.joints.size(); ++i) {
    locations->jointLocations[i].pose = ToXr(hand.joints[i]);
  }
  return XR_SUCCESS;
}

XrResult ListRates(XrSession, uint32_t room, uint32_t* count, float* rates) {
  return Give(std::vector{72.0f, 90.0f}, room, count,
              [&](std::size_t i, float rate) { rates[i] = rate; });
}
// Takes any rate, listed or not, and keeps it for the test to read.
XrResult SetRate(XrSession, float rate) {
  TheRuntime().headset.refreshRate = rate;
  return XR_SUCCESS;
}

// For calls that destroy something, where this runtime has nothing to give back.
XrResult Agree() {
  return XR_SUCCESS;
}
XrResult NotOffered() {
  return XR_ERROR_FUNCTION_UNSUPPORTED;
}

// Finds the function for an OpenXR name; one added above can't be reached until it is in this
// table. An unknown name gets NotOffered instead of null, so looking up succeeds and calling
// fails.
PFN_xrVoidFunction FindFunction(const std::string& name) {
  const auto as = [](auto* function) { return reinterpret_cast<PFN_xrVoidFunction>(function); };
  static const std::map<std::string, PFN_xrVoidFunction> kFunctions{
      {"xrEnumerateInstanceExtensionProperties", as(Extensions)},
      {"xrCreateInstance", as(CreateInstance)},
      {"xrDestroyInstance", as(Agree)},
      {"xrGetInstanceProperties", as(Describe)},
      {"xrGetSystem", as(GetSystem)},
      {"xrGetSystemProperties", as(DescribeSystem)},
      {"xrGetOpenGLESGraphicsRequirementsKHR", as(TellGraphics)},
      {"xrCreateSession", as(CreateSession)},
      {"xrDestroySession", as(DestroySession)},
      {"xrBeginSession", as(BeginSession)},
      {"xrEndSession", as(EndSession)},
      {"xrPollEvent", as(PollEvent)},
      {"xrEnumerateReferenceSpaces", as(ListSpaces)},
      {"xrCreateReferenceSpace", as(CreateSpace)},
      {"xrCreateActionSpace", as(CreateHandSpace)},
      {"xrLocateSpace", as(LocateSpace)},
      {"xrEnumerateViewConfigurationViews", as(DescribeEyes)},
      {"xrLocateViews", as(LocateEyes)},
      {"xrEnumerateSwapchainFormats", as(ListFormats)},
      {"xrCreateSwapchain", as(CreateChain)},
      {"xrEnumerateSwapchainImages", as(ListImages)},
      {"xrAcquireSwapchainImage", as(Acquire)},
      {"xrWaitSwapchainImage", as(WaitForImage)},
      {"xrReleaseSwapchainImage", as(Release)},
      {"xrWaitFrame", as(WaitFrame)},
      {"xrBeginFrame", as(BeginFrame)},
      {"xrEndFrame", as(EndFrame)},
      {"xrStringToPath", as(ToPath)},
      {"xrCreateActionSet", as(CreateActionSet)},
      {"xrDestroyActionSet", as(Agree)},
      {"xrCreateAction", as(CreateAction)},
      {"xrSuggestInteractionProfileBindings", as(Suggest)},
      {"xrAttachSessionActionSets", as(Attach)},
      {"xrSyncActions", as(Sync)},
      {"xrGetActionStateFloat", as(GetFloat)},
      {"xrGetActionStateBoolean", as(GetBoolean)},
      {"xrGetActionStateVector2f", as(GetVector)},
      {"xrApplyHapticFeedback", as(Shake)},
      {"xrCreateHandTrackerEXT", as(CreateHand)},
      {"xrDestroyHandTrackerEXT", as(Agree)},
      {"xrLocateHandJointsEXT", as(LocateHand)},
      {"xrEnumerateDisplayRefreshRatesFB", as(ListRates)},
      {"xrRequestDisplayRefreshRateFB", as(SetRate)},
  };
  const auto found = kFunctions.find(name);
  return found == kFunctions.end() ? as(NotOffered) : found->second;
}

XrResult FindForLoader(XrInstance, const char* name, PFN_xrVoidFunction* function) {
  *function = FindFunction(name);
  return XR_SUCCESS;
}

// What loader and runtime tell each other, as the loader's documentation has it.
struct LoaderInfo;
// The loader passes its own structure of this layout, so the order and types of the fields are
// fixed.
struct RuntimeRequest {
  int type;
  uint32_t version;
  std::size_t size;
  uint32_t interfaceVersion;
  XrVersion apiVersion;
  PFN_xrGetInstanceProcAddr getInstanceProcAddr;
};

}  // namespace

// The loader looks for exactly this name in the library. C linkage keeps it plain in spite of the
// namespace.
extern "C" XrResult xrNegotiateLoaderRuntimeInterface(const LoaderInfo*, RuntimeRequest* request) {
  request->interfaceVersion = 1;
  request->apiVersion = XR_CURRENT_API_VERSION;
  request->getInstanceProcAddr = FindForLoader;
  return XR_SUCCESS;
}

// Asks which library file holds this code, writes a manifest naming it, and points the loader
// there by XR_RUNTIME_JSON. Poses, buttons and other settings stay as they last were; isUnplugged
// alone is reset.
StandInHeadset& StandInHeadset::Plug() {
  Dl_info library;
  dladdr(reinterpret_cast<const void*>(&xrNegotiateLoaderRuntimeInterface), &library);
  const std::string file = Folders::Persistent() + "/headset.json";
  // Absolute, because the loader would take a relative path as starting from the manifest's
  // folder.
  WriteFile(file, R"({"file_format_version": "1.0.0", "runtime": {"library_path": ")" +
                      std::filesystem::absolute(library.dli_fname).string() + "\"}}");
  setenv("XR_RUNTIME_JSON", file.c_str(), 1);
  TheRuntime().isUnplugged = false;
  return TheRuntime().headset;
}

// Drops changes not yet told, so the next poll reports the loss. GetSystem finds no headset from
// now on, until Plug is called again.
void StandInHeadset::Unplug() {
  TheRuntime().isUnplugged = true;
  TheRuntime().states = {XR_SESSION_STATE_LOSS_PENDING};
}

}  // namespace engine

/*
 * Runs a session with the headset and shows the program's pictures in it. Update hears what the
 * runtime tells, takes the next frame from the waiting thread and locates head and eyes for the
 * time it will be seen. Begin then opens that frame and hands out a picture for each eye, and End
 * gives them back and asks for the next frame. frame_ links these steps: it is set from Take until
 * EndFrame. What fails while drawing is kept in failure_ and thrown by the next Update.
 */
#include "engine/xr/OpenXRSession.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <functional>
#include <thread>

#include "engine/view/DrawingBoard.h"
#include "engine/view/Graphics.h"

namespace engine {
namespace {

constexpr XrViewConfigurationType kStereo = XR_VIEW_CONFIGURATION_TYPE_PRIMARY_STEREO;
constexpr float kEyeHeight = 1.6f;  // where the headset doesn't know the floor

// Needs the program's context to be current on the calling thread, since display and context are
// read from there.
XrGraphicsBindingEGLMNDX TheGraphics() {
  RequireGraphics();
  XrGraphicsBindingEGLMNDX graphics{XR_TYPE_GRAPHICS_BINDING_EGL_MNDX};
  graphics.getProcAddress = eglGetProcAddress;
  graphics.display = eglGetCurrentDisplay();
  graphics.context = eglGetCurrentContext();
  EGLint id = 0, count = 0;
  eglQueryContext(graphics.display, graphics.context, EGL_CONFIG_ID, &id);
  // Finds the very configuration that the context was made with by its number, because the context
  // doesn't give the handle itself.
  const EGLint wanted[] = {EGL_CONFIG_ID, id, EGL_NONE};
  eglChooseConfig(graphics.display, wanted, &graphics.config, 1, &count);
  return graphics;
}

/// Pictures hold colours as sRGB has them, so the display should take them for that.
int64_t FormatFor(XrSession session) {
  const auto offered =
      Offered<int64_t>("its pictures", std::bind_front(xrEnumerateSwapchainFormats, session));
  const bool hasSrgb = std::ranges::count(offered, GL_SRGB8_ALPHA8) > 0;
  // Takes sRGB just where the runtime offers it and the drawing board can copy to it.
  return hasSrgb && DrawingBoard::CanCopyToSrgb() ? GL_SRGB8_ALPHA8 : GL_RGBA8;
}

bool IsValid(XrSpaceLocationFlags flags) {
  constexpr auto kAll =
      XR_SPACE_LOCATION_ORIENTATION_VALID_BIT | XR_SPACE_LOCATION_POSITION_VALID_BIT;
  return (flags & kAll) == kAll;
}

XrSpace MakeSpace(XrSession session, XrReferenceSpaceType type, float height = 0) {
  XrReferenceSpaceCreateInfo info{XR_TYPE_REFERENCE_SPACE_CREATE_INFO};
  info.referenceSpaceType = type;
  info.poseInReferenceSpace = kXrOrigin;
  // Puts the space's beginning below the reference one: with a height of 1.6, a head at the
  // reference's origin stands at y = 1.6 here.
  info.poseInReferenceSpace.position.y = -height;
  XrSpace space = XR_NULL_HANDLE;
  Require(xrCreateReferenceSpace(session, &info, &space), "a space");
  return space;
}

// A stage begins on the floor. The local space begins near the head instead, so it is lowered by
// the height of the eyes.
XrSpace MakeFloor(XrSession session) {
  const auto offered = Offered<XrReferenceSpaceType>(
      "its spaces", std::bind_front(xrEnumerateReferenceSpaces, session));
  if (std::ranges::count(offered, XR_REFERENCE_SPACE_TYPE_STAGE)) {
    return MakeSpace(session, XR_REFERENCE_SPACE_TYPE_STAGE);
  }
  return MakeSpace(session, XR_REFERENCE_SPACE_TYPE_LOCAL, kEyeHeight);
}

}  // namespace

OpenXRSession::OpenXRSession(OpenXRInstance& instance) : instance_(instance) {
  // The standard wants this asked before.
  XrGraphicsRequirementsOpenGLESKHR needs{XR_TYPE_GRAPHICS_REQUIREMENTS_OPENGL_ES_KHR};
  const auto ask = instance.Find<PFN_xrGetOpenGLESGraphicsRequirementsKHR>(
      "xrGetOpenGLESGraphicsRequirementsKHR");
  Require(ask(instance.Get(), instance.System(), &needs), "OpenGL ES");

  const auto graphics = TheGraphics();
  XrSessionCreateInfo info{XR_TYPE_SESSION_CREATE_INFO, &graphics};
  info.systemId = instance.System();
  Require(xrCreateSession(instance.Get(), &info, &session_), "to show anything");
  // The destructor doesn't run if the constructor throws, so the session is destroyed here.
  try {
    space_ = MakeFloor(session_);
    headSpace_ = MakeSpace(session_, XR_REFERENCE_SPACE_TYPE_VIEW);
  } catch (...) {
    xrDestroySession(session_);
    throw;
  }
  // Comes last, so that nobody is pointed to a session that failed halfway.
  EyeDisplay::Use(this);
}

OpenXRSession::~OpenXRSession() {
  // First stops others from drawing into this session, then ends the thread that waits on it. If
  // that thread is stuck, it still uses the session, which is then left undestroyed.
  EyeDisplay::Use(nullptr);
  EndWait();
  if (!isStuck_) xrDestroySession(session_);
}

// Remembers a stuck thread for good: a later wait that ends well doesn't clear the mark.
void OpenXRSession::EndWait() {
  if (wait_ && !wait_->End()) isStuck_ = true;
  wait_.reset();
}

// While the headset is worn, waiting for its next frame takes the place of sleeping. With a frame
// already in hand the program just sleeps, as taking another would lose that one.
void OpenXRSession::Pace(double seconds) {
  if (IsWorn() && !frame_) return Take(seconds);
  std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}

void OpenXRSession::Update() {
  // Begin and End can't throw into the drawing code, so their failure comes out here.
  if (!failure_.empty()) throw std::runtime_error(failure_);
  XrEventDataBuffer event{XR_TYPE_EVENT_DATA_BUFFER};
  // Compares with XR_SUCCESS itself, because an empty queue also counts as a success and the loop
  // would never end.
  while (xrPollEvent(instance_.Get(), &event) == XR_SUCCESS) {
    if (event.type == XR_TYPE_EVENT_DATA_SESSION_STATE_CHANGED) {
      Hear(reinterpret_cast<const XrEventDataSessionStateChanged&>(event));
    }
    if (event.type == XR_TYPE_EVENT_DATA_INSTANCE_LOSS_PENDING) {
      throw std::runtime_error("The headset's runtime ends");
    }
    // The last event has overwritten the type, which OpenXR wants set anew before it is asked
    // again.
    event = {XR_TYPE_EVENT_DATA_BUFFER};
  }
  constexpr double kPatience = 0.1;  // seconds: displays are faster
  // A headset that is put aside may answer late, so nobody waits for it. A frame that Pace has
  // taken is kept.
  if (use_ != Use::Resting && !frame_) Take(use_ == Use::Aside ? 0 : kPatience);
  if (frame_) Locate(frame_->predictedDisplayTime);
}

void OpenXRSession::Hear(const XrEventDataSessionStateChanged& change) {
  if (change.session != session_) return;
  if (change.state == XR_SESSION_STATE_READY) {
    XrSessionBeginInfo info{XR_TYPE_SESSION_BEGIN_INFO};
    info.primaryViewConfigurationType = kStereo;
    Require(xrBeginSession(session_, &info), "to show anything");
    // Frames can be waited for just between the session's begin and end, so the waiting thread
    // starts here and ends below.
    wait_.emplace(session_);
    use_ = Use::Ready;
  }
  if (change.state == XR_SESSION_STATE_STOPPING) {
    use_ = Use::Resting;
    seesHead_ = false;
    // Forgets the frame before the session ends, so Begin won't open it afterwards.
    frame_.reset();
    Require(xrEndSession(session_), "to rest");
    EndWait();
  }
  if (change.state == XR_SESSION_STATE_LOSS_PENDING || change.state == XR_SESSION_STATE_EXITING) {
    throw std::runtime_error("The headset has gone");
  }
}

void OpenXRSession::Take(double seconds) {
  const auto answer = wait_->Take(seconds);
  // A wait may be cut short by the session's end. That is no failure, and there is simply no
  // frame.
  if (!answer || answer->result == XR_ERROR_SESSION_NOT_RUNNING) return;
  Require(answer->result, "a picture");
  frame_ = answer->frame;
  // The runtime's wish for pictures decides here whether the headset counts as worn or put aside.
  use_ = frame_->shouldRender ? Use::Worn : Use::Aside;
}

std::optional<XrTime> OpenXRSession::NextPicture() const {
  if (!frame_) return std::nullopt;
  return frame_->predictedDisplayTime;
}

// Stores eyes and head together or not at all, because BeginPicture works out one relative to the
// other. If the eyes aren't known, both keep their last places.
void OpenXRSession::Locate(XrTime time) {
  XrSpaceLocation head{XR_TYPE_SPACE_LOCATION};
  Require(xrLocateSpace(headSpace_, space_, time, &head), "the head's place");
  seesHead_ = IsValid(head.locationFlags);
  if (!seesHead_) return;

  XrViewLocateInfo info{XR_TYPE_VIEW_LOCATE_INFO};
  info.viewConfigurationType = kStereo;
  info.displayTime = time;
  info.space = space_;
  XrViewState state{XR_TYPE_VIEW_STATE};
  std::array<XrView, 2> views;
  views.fill({XR_TYPE_VIEW});
  uint32_t count = 0;
  Require(xrLocateViews(session_, &info, &state, 2, &count, views.data()), "the eyes' places");
  if (!IsValid(state.viewStateFlags)) return;
  views_ = views;
  head_ = FromXr(head.pose);
}

// Makes the pictures for one eye, in the size that the runtime recommends, and lists their OpenGL
// names so that Acquire can pick one by index.
OpenXRSession::Chain OpenXRSession::MakeChain(const XrViewConfigurationView& view) const {
  Chain chain;
  XrSwapchainCreateInfo info{XR_TYPE_SWAPCHAIN_CREATE_INFO};
  info.usageFlags = XR_SWAPCHAIN_USAGE_COLOR_ATTACHMENT_BIT | XR_SWAPCHAIN_USAGE_SAMPLED_BIT;
  info.format = FormatFor(session_);
  info.width = view.recommendedImageRectWidth;
  info.height = view.recommendedImageRectHeight;
  info.sampleCount = info.faceCount = info.arraySize = info.mipCount = 1;
  Require(xrCreateSwapchain(session_, &info, &chain.handle), "pictures of that kind");
  chain.width = static_cast<int>(info.width);
  chain.height = static_cast<int>(info.height);
  uint32_t count = 0;
  Require(xrEnumerateSwapchainImages(chain.handle, 0, &count, nullptr), "its pictures");
  // Each item needs its type before OpenXR fills it in.
  chain.images.assign(count, {XR_TYPE_SWAPCHAIN_IMAGE_OPENGL_ES_KHR});
  auto* images = reinterpret_cast<XrSwapchainImageBaseHeader*>(chain.images.data());
  Require(xrEnumerateSwapchainImages(chain.handle, count, &count, images), "its pictures");
  return chain;
}

// The index comes at once, but the runtime may still be reading that picture, so it has to be
// waited for before drawing. EndPicture releases it.
unsigned OpenXRSession::Acquire(const Chain& chain) {
  uint32_t index = 0;
  Require(xrAcquireSwapchainImage(chain.handle, nullptr, &index), "a picture");
  XrSwapchainImageWaitInfo patience{XR_TYPE_SWAPCHAIN_IMAGE_WAIT_INFO};
  patience.timeout = 1'000'000'000;  // nanoseconds
  const XrResult result = xrWaitSwapchainImage(chain.handle, &patience);
  // Running out of time counts as a success in OpenXR, so Require alone would let it pass.
  if (result == XR_TIMEOUT_EXPIRED) {
    throw std::runtime_error("The headset takes no more pictures");
  }
  Require(result, "a picture");
  return chain.images[index].image;
}

void OpenXRSession::MakeChains() {
  std::array<XrViewConfigurationView, 2> sizes;
  sizes.fill({XR_TYPE_VIEW_CONFIGURATION_VIEW});
  uint32_t count = 0;
  Require(xrEnumerateViewConfigurationViews(instance_.Get(), instance_.System(), kStereo, 2, &count,
                                            sizes.data()),
          "two eyes");
  for (std::size_t i = 0; i < 2; ++i) chains_[i] = MakeChain(sizes[i]);
}

void OpenXRSession::Try(const std::function<void()>& work) {
  try {
    work();
  } catch (const std::exception& failure) {
    failure_ = failure.what();
  }
}

// No eyes means that there is nothing to draw: no frame is due, nothing should be shown, or
// something failed.
std::vector<EyeDisplay::Eye> OpenXRSession::Begin() {
  std::vector<Eye> eyes;
  if (frame_) Try([&] { eyes = BeginPicture(); });
  return eyes;
}

void OpenXRSession::End() {
  Try([this] { EndPicture(); });
}

std::vector<EyeDisplay::Eye> OpenXRSession::BeginPicture() {
  Require(xrBeginFrame(session_, nullptr), "a picture");
  // Locate stores views with this type, so it tells whether the eyes have been found yet.
  const bool knowsEyes = views_[0].type == XR_TYPE_VIEW;
  if (!frame_->shouldRender || !knowsEyes) {
    // A frame that was begun has to be ended even without pictures. This also asks for the next
    // one.
    EndFrame({});
    return {};
  }
  // Made for the first picture that is really drawn, and used again after that.
  if (!chains_[0].handle) MakeChains();
  std::vector<Eye> eyes;
  for (std::size_t i = 0; i < 2; ++i) {
    const Pose eye = FromXr(views_[i].pose);
    // Turns the eye's place into one seen from the head: with an unturned head at x = 1 and an eye
    // at x = 1.03, it is 0.03 to the right.
    const Quaternion fromHead = Inverse(head_.rotation);
    const XrFovf& sees = views_[i].fov;
    // The tangents are the picture's edges at distance 1. An angle of -45 degrees to the left
    // gives -1.
    eyes.push_back({{fromHead * (eye.position - head_.position), fromHead * eye.rotation},
                    std::tan(sees.angleLeft),
                    std::tan(sees.angleRight),
                    std::tan(sees.angleDown),
                    std::tan(sees.angleUp),
                    chains_[i].width,
                    chains_[i].height,
                    Acquire(chains_[i])});
  }
  return eyes;
}

// Needs a frame for which BeginPicture has acquired both pictures, since it releases one of each
// chain.
void OpenXRSession::EndPicture() {
  std::vector<XrCompositionLayerProjectionView> pictures;
  for (std::size_t i = 0; i < 2; ++i) {
    Require(xrReleaseSwapchainImage(chains_[i].handle, nullptr), "a picture");
    XrCompositionLayerProjectionView picture{XR_TYPE_COMPOSITION_LAYER_PROJECTION_VIEW};
    // Tells the pose that was drawn from, in OpenXR's own axes, so the runtime can make up for how
    // the head has moved since.
    picture.pose = views_[i].pose;
    picture.fov = views_[i].fov;
    picture.subImage.swapchain = chains_[i].handle;
    picture.subImage.imageRect.extent = {chains_[i].width, chains_[i].height};
    pictures.push_back(picture);
  }
  EndFrame(pictures);
}

void OpenXRSession::EndFrame(const std::vector<XrCompositionLayerProjectionView>& views) {
  XrCompositionLayerProjection layer{XR_TYPE_COMPOSITION_LAYER_PROJECTION};
  layer.space = space_;
  layer.viewCount = static_cast<uint32_t>(views.size());
  layer.views = views.data();
  const auto* layers = reinterpret_cast<const XrCompositionLayerBaseHeader*>(&layer);
  XrFrameEndInfo info{XR_TYPE_FRAME_END_INFO};
  info.displayTime = frame_->predictedDisplayTime;
  info.environmentBlendMode = XR_ENVIRONMENT_BLEND_MODE_OPAQUE;
  // Without views there is no layer, and the frame shows nothing of the program.
  info.layerCount = views.empty() ? 0 : 1;
  info.layers = &layers;
  // Comes after its time was read, and before the call that may throw, so a frame that failed
  // isn't used again.
  frame_.reset();
  Require(xrEndFrame(session_, &info), "a picture");
  // Asked for right away, so the thread can wait while the program works on.
  wait_->Ask();
}

}  // namespace engine

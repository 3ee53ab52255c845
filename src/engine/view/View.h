#pragma once
#include <vector>

#include "engine/media/Picture.h"
#include "engine/scene/Event.h"
#include "engine/view/EyeDisplay.h"

namespace engine {

class Camera;
class Texture;

/// What the cameras see, with the screens before it. Each frame shows it in the window. Without a
/// window it is only drawn for those who ask. A headset is shown what the main camera sees.
class View {
 public:
  /// The screen as it is now.
  static Picture TakePicture();
  /// What a camera sees now, as large as the screen and without anything that lies on that.
  static Picture TakePicture(Camera& camera);

  /// Draws what a camera sees onto its target now, also while the camera is off.
  static void Draw(const Camera& camera);
  /// Takes what cameras have drawn onto a texture into its pixels.
  static void ReadBack(Texture& target);

  // Around the drawing of each frame, also without a window: for what is only to be seen, and not
  // to be there.
  static Event<>& OnBeginFrame();
  static Event<Ref<Camera>>& OnBeginCamera();
  static Event<>& OnEndFrame();

 private:
  friend void RegisterViewTypes();
  static void DrawFrame();
  using Eyes = std::vector<EyeDisplay::Eye>;
  static void LiveFrame(bool isDrawn, const Eyes& eyes = {});
  static void TellWhoIsVisible();

  struct Sight;
  static Sight Look(const Camera& camera, bool withShadows, const Eyes& eyes = {});
  static void DrawCamera(const Camera& camera, const Sight& sight);
  static void DrawEyes(Camera& camera, const Sight& sight, const Eyes& eyes);
  static void Gather(const Camera& camera, const Sight& sight);
  static void Paint(const Camera& camera);
};

}  // namespace engine

#pragma once
#include "engine/scene/Types.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

namespace zevrin::world::media {

/// Makes way for what comes after it.
class StartScreen : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> MouseInput;

  void HideScreen();
};
BOOST_DESCRIBE_STRUCT(StartScreen, (), (MouseInput, HideScreen))

/// Shows one of its children after another.
class EnableNextItem : public engine::Component {
 public:
  int index = 1;  // of the next to show
  std::vector<engine::Ref<engine::SceneObject>> activeChildren;

  /// By their mesh renderers. An empty list is filled with the active children first.
  void EnableNext();
  /// By activating them.
  void EnableNext3D();
  /// Activates one, counted from 1, and goes on from there.
  void SetFirstModel(const std::string& number);

 private:
  int TakeNext();
};
BOOST_DESCRIBE_STRUCT(EnableNextItem, (),
                      (index, activeChildren, EnableNext, EnableNext3D, SetFirstModel))

/// Turns its object as it is dragged, about the axes of the screen.
class RotateObjectController : public engine::Component, public engine::DragHandler {
 public:
  float PCRotationSpeed = 1;  // degrees a pixel
  float MobileRotationSpeed = 0.4f;
  engine::Ref<engine::Camera> cam;

  void OnDrag(const engine::PointerEvent& event) override;
  static float ClampValue(float value, float clampValue) {
    return std::max(-clampValue, std::min(value, clampValue));
  }
};
BOOST_DESCRIBE_STRUCT(RotateObjectController, (), (PCRotationSpeed, MobileRotationSpeed, cam))

/// Tells whether a link leads to a model file of the outside avatar service.
class RPMLinkValidator : public engine::Component {
 public:
  std::string host = "models.avatars.example";
  engine::Event<bool> OnValidate;

  void Validate(const std::string& rpmLink);
};
BOOST_DESCRIBE_STRUCT(RPMLinkValidator, (), (host, OnValidate, Validate))

/// Lets a button be pressed only while there is a text.
class ButtonTextInteractable : public engine::Component {
 public:
  engine::Ref<engine::Button> _button;

  void InteractrionCheck(const std::string& text) { _button->interactable = !text.empty(); }
};
BOOST_DESCRIBE_STRUCT(ButtonTextInteractable, (), (_button, InteractrionCheck))

/// Marks an image by a material and a tint.
class ImageSetMaterial : public engine::Component {
 public:
  engine::Ref<engine::Image> _image;
  engine::Color _blueColor{0, 60 / 255.f, 44 / 255.f, 1};

  void SetMaterial(engine::Ref<engine::Material> material);
  void ResetMaterial();
};
BOOST_DESCRIBE_STRUCT(ImageSetMaterial, (), (_image, _blueColor, SetMaterial, ResetMaterial))

/// These two do nothing; scenes carry them.
class SpaleSpaceNameHolder : public engine::Component {};
class RotateMoveCamera2 : public engine::Component {
 public:
  float minX = -360, maxX = 360, minY = -45, maxY = 45;
  float sensX = 100, sensY = 100;
};
BOOST_DESCRIBE_STRUCT(RotateMoveCamera2, (), (minX, maxX, minY, maxY, sensX, sensY))

}  // namespace zevrin::world::media

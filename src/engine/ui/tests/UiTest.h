#pragma once
#include <gmock/gmock.h>

#include "engine/input/TestDevices.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/platform/Screen.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiTypes.h"

namespace engine {

/// A screen of 1000 by 500 pixels with a canvas, and a person with mouse, keyboard and fingers.
struct UiTest : ::testing::Test {
  UiTest() {
    RegisterPhysicsTypes();
    RegisterUiTypes();
    Screen::Set(1000, 500);
    canvas = &world.Add<Canvas>("Canvas");
    world.Add<EventSystem>();
  }

  /// An image with another component, placed from the middle of its parent; on the canvas if there
  /// is none.
  template <class T = Image>
  T& Put(Vector2 position = {}, Vector2 size = {100, 100}, Transform* parent = nullptr) {
    auto& object = SceneObject::Make("Piece", parent ? parent : &canvas->GetTransform());
    auto& rect = object.Add<RectTransform>();
    rect.SetSizeDelta(size);
    rect.SetAnchoredPosition(position);
    auto& image = object.Add<Image>();
    if constexpr (std::is_same_v<T, Image>) {
      return image;
    } else {
      return object.Add<T>();
    }
  }

  void Press(Vector2 place) {
    devices.mouse.MoveTo(place);
    devices.mouse.Press(MouseButton::Left);
    world.Frames();
  }
  void Release() {
    devices.mouse.Release(MouseButton::Left);
    world.Frames();
  }
  void Click(Vector2 place) {
    Press(place);
    Release();
  }
  void DragTo(Vector2 place) {
    devices.mouse.MoveTo(place);
    world.Frames();
  }
  void Type(const std::string& text) {
    devices.keyboard.Type(text);
    world.Frames();
  }
  void Type(Key key) {
    devices.keyboard.Press(key);
    devices.keyboard.Release(key);
    world.Frames();
  }

  TestWorld world;
  TestDevices devices;
  Ref<Canvas> canvas;
};

/// Writes down what an event says.
template <class T>
class Heard : public Component {
 public:
  std::vector<T> values;
  void Hear(T value) { values.push_back(value); }
};

}  // namespace engine

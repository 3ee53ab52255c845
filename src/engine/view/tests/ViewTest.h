#pragma once
#include <gmock/gmock.h>

#include "engine/media/MediaTypes.h"
#include "engine/platform/Screen.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Camera.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/Atmosphere.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/View.h"
#include "engine/view/ViewTypes.h"

namespace engine {

/// As the eye sees it.
MATCHER_P(IsColor, expected, "") {
  const auto isNear = [](int a, int b) { return std::abs(a - b) <= 4; };
  *result_listener << int{arg.r} << ' ' << int{arg.g} << ' ' << int{arg.b};
  const Color32 color = ToColor32(expected);
  return isNear(arg.r, color.r) && isNear(arg.g, color.g) && isNear(arg.b, color.b);
}

/// A camera that looks at the origin, without perspective, mist or light. A metre is 10 pixels of
/// the picture, which is 200 wide and 100 high.
struct ViewTest : ::testing::Test {
  ViewTest() {
    RegisterMediaTypes();
    RegisterUiTypes();
    RegisterViewTypes();
    Screen::Set(200, 100);
    camera = &world.Add<Camera>("Camera");
    camera->orthographic = true;
    camera->clear = CameraClear::Color;
    camera->background = Color::black;
    camera->GetTransform().SetPosition({0, 0, -10});
    air = &world.Add<Atmosphere>();
    air->fogDistance = 0;
    air->ambient = 0;
  }

  /// A shape that shines in a colour.
  MeshRenderer& Put(const char* mesh, const Vector3& position, const Color& color) {
    auto& shape = world.Add<MeshRenderer>(mesh);
    shape.mesh = Assets::Load<Mesh>(mesh);
    shape.OwnMaterial().shader = "Unlit";
    shape.OwnMaterial().colors["_Color"] = color;
    shape.GetTransform().SetPosition(position);
    return shape;
  }

  void Look() { picture = View::TakePicture(); }
  /// What the picture shows of a place.
  Color32 At(float x, float y) const { return Pixel(100 + x * 10, 50 + y * 10); }
  Color32 Pixel(float column, float row) const {
    return picture.pixels.at(static_cast<std::size_t>(row) * 200 +
                             static_cast<std::size_t>(column));
  }

  TestWorld world;
  Ref<Camera> camera;
  Ref<Atmosphere> air;
  Picture picture;
};

}  // namespace engine

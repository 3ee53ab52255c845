/*
 * Checks a camera's conversions between screen, viewport and world, the choice of the main camera,
 * and which boxes it sees. The tests share one camera, which the fixture adds to a fresh world.
 */
#include "engine/ui/Camera.h"

#include "engine/ui/tests/UiTest.h"

namespace engine {
namespace {

struct CameraTest : UiTest {
  Camera& camera = world.Add<Camera>();
};

TEST_F(CameraTest, PointsOnTheScreenAndInTheWorldBelongTogether) {
  camera.GetTransform().SetPosition({3, 1, -2});
  camera.GetTransform().SetRotation(Quaternion::Euler({10, 40, 0}));
  for (const bool orthographic : {false, true}) {
    camera.orthographic = orthographic;
    const Vector3 place = camera.ScreenToWorld({700, 100, 5});
    EXPECT_LT(Distance(camera.WorldToScreen(place), {700, 100, 5}), 0.01f);
    const Ray ray = camera.ScreenRay({700, 100});
    // The cross product vanishes when the place lies on the line of the ray, so both ways into the
    // world must agree.
    EXPECT_LT(Length(Cross(place - ray.origin, ray.direction)), 0.001f);
  }
  // The loop has left the camera orthographic, so this checks the viewport's middle in that mode.
  const Vector3 ahead = camera.GetTransform().Position() + camera.GetTransform().Forward() * 4;
  EXPECT_LT(Distance(camera.WorldToViewport(ahead), {0.5f, 0.5f, 4}), 0.001f);
}

TEST_F(CameraTest, TheMainOneHasTheTagAndIsSwitchedOn) {
  EXPECT_EQ(Camera::Main(), nullptr);
  camera.Owner().tag = "MainCamera";
  EXPECT_EQ(Camera::Main(), &camera);
  camera.Owner().SetActive(false);
  EXPECT_EQ(Camera::Main(), nullptr);
}

TEST_F(CameraTest, TellsWhatItMaySee) {
  EXPECT_TRUE(camera.Sees({{0, 0, 10}, {1, 1, 1}}));
  EXPECT_TRUE(camera.Sees({{0, 0, 0}, {100, 100, 100}})) << "all around it";
  EXPECT_FALSE(camera.Sees({{0, 0, -10}, {1, 1, 1}}));
  // Twice as far up as ahead, so about 63 degrees above the line of sight.
  EXPECT_FALSE(camera.Sees({{0, 20, 10}, {1, 1, 1}}));
  EXPECT_FALSE(camera.Sees({{0, 0, 1010}, {1, 1, 1}}));
}

}  // namespace
}  // namespace engine

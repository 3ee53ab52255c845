/*
 * Checks how meshes, materials, lights, mist, bones and lines come out in a picture. Shapes are
 * mostly put with the fixture's Put(), which makes them shine unlit in one colour; tests of light
 * switch their shader to "Lit". Each test then calls Look() and compares pixels at places in
 * metres. Many go on to change a material, mesh or light and look again, so later steps build on
 * the state that earlier ones left.
 */
#include "engine/scene/Pace.h"
#include "engine/view/Light.h"
#include "engine/view/LineRenderer.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/view/tests/ViewTest.h"

namespace engine {
namespace {

// Equal in all channels, so a difference between them in the picture comes from the light.
constexpr Color kGrey{0.5f, 0.5f, 0.5f, 1};

TEST_F(ViewTest, ShowsShapesWhereTheyAreAndTheNearerOnesBefore) {
  Put("meshes/Box", {-5, 2, 0}, Color::red);
  // The ball is made later but lies behind the box. With a radius of 2 it reaches up to y = 4: 3.5
  // shows it above the box, 4.5 is past its edge.
  Put("meshes/Ball", {-5, 2, 3}, Color::green).GetTransform().SetLocalScale(Vector3::one * 4);
  Put("meshes/Quad", {3, 0, 0}, Color::blue);
  Put("meshes/Quad", {6, 0, 0}, Color::white)
      .GetTransform()
      .SetLocalRotation(Quaternion::Euler(0, 180, 0));
  Put("meshes/Box", {0, -3, -20}, Color::white);
  Look();
  EXPECT_THAT(At(-5, 2), IsColor(Color::red));
  EXPECT_THAT(At(-5, 3.5f), IsColor(Color::green));
  EXPECT_THAT(At(-5, 4.5f), IsColor(Color::black));
  EXPECT_THAT(At(3, 0), IsColor(Color::blue));
  EXPECT_THAT(At(6, 0), IsColor(Color::black)) << "its back";
  EXPECT_THAT(At(0, -3), IsColor(Color::black)) << "behind the camera";
  EXPECT_TRUE(world.lines.Texts().empty());
}

TEST_F(ViewTest, AMirroredShapeKeepsItsOutside) {
  auto& box = Put("meshes/Box", {}, Color::red);
  box.GetTransform().SetLocalScale({-2, 1, 1});
  // A negative scale turns the corners' order around. Were the box's outside then taken for its
  // inside, one would look through its front at this quad, which stands just before the back wall
  // at z = 0.5.
  Put("meshes/Quad", {0, 0, 0.45f}, Color::green);
  Look();
  EXPECT_THAT(At(0, 0), IsColor(Color::red));
}

TEST_F(ViewTest, AMaterialSaysHowASurfaceLooks) {
  auto& texture = Texture::Make("Halves", {2, 1, {{255, 0, 0, 255}, {0, 0, 255, 255}}});
  // Without smoothing the two colours meet at a sharp edge, so pixels near the middle of a quad
  // are purely one or the other.
  texture.smooth = false;
  texture.repeats = true;
  Put("meshes/Quad", {-6, 0, 0}, Color::white).OwnMaterial().textures["_MainTex"] = &texture;
  auto& moved = Put("meshes/Quad", {-4, 0, 0}, Color::white).OwnMaterial();
  moved.textures["_BaseMap"] = &texture;
  // The left edge now begins at the middle of the texture, with blue. The right half runs past its
  // end and needs the repeating.
  moved.textureOffset = {0.5f, 0};
  Put("meshes/Quad", {0, 0, 0}, {1, 0, 0, 0.5f});
  // Put after the half-clear quad but farther away: it has to be drawn before it for the colours
  // to mix to half red and half blue.
  Put("meshes/Quad", {0, 0, 1}, Color::blue);
  auto& holes = Texture::Make("Holes", {2, 1, {{255, 0, 0, 255}, {0, 255, 0, 0}}});
  holes.smooth = false;
  Put("meshes/Quad", {7, 0, 0}, Color::white).OwnMaterial().textures["_MainTex"] = &holes;
  auto& glowing = Put("meshes/Quad", {4, 0, 0}, Color::black);
  glowing.OwnMaterial().colors["_EmissionColor"] = Color::green;
  Look();
  EXPECT_THAT(At(-6.2f, 0), IsColor(Color::red));
  EXPECT_THAT(At(-5.8f, 0), IsColor(Color::blue));
  EXPECT_THAT(At(-4.2f, 0), IsColor(Color::blue)) << "the texture has moved by a half";
  EXPECT_THAT(At(0, 0), IsColor(Color{0.5f, 0, 0.5f, 1})) << "seen through";
  EXPECT_THAT(At(6.8f, 0), IsColor(Color::red));
  EXPECT_THAT(At(7.2f, 0), IsColor(Color::black)) << "a hole";
  EXPECT_THAT(At(4, 0), IsColor(Color::black)) << "its glow is switched off";

  // The glow colour was set before, but it takes this keyword to make it count.
  glowing.OwnMaterial().keywords = {"_EMISSION"};
  texture.SetPixels(std::vector<Color32>(2, {0, 255, 0, 255}));
  texture.Upload();
  Look();
  EXPECT_THAT(At(4, 0), IsColor(Color::green));
  EXPECT_THAT(At(-6.2f, 0), IsColor(Color::green)) << "painted anew";

  moved.keywords = {"_LINEAR"};
  // 64 / 255 is about 0.25 of the light. It is shown as its square root, about 0.5, where a
  // material without the keyword would show 64 as it is.
  texture.SetPixels(std::vector<Color32>(2, {64, 64, 64, 255}));
  texture.Upload();
  Look();
  EXPECT_THAT(At(-4.2f, 0), IsColor(kGrey)) << "a quarter of the light";
}

TEST_F(ViewTest, AWaveformIsAsHighAsItsSoundWasLoud) {
  auto& loudness = Texture::Make("Loudness", 2, 1, TextureFormat::RedFloat);
  loudness.SetPixel(1, 0, {0.06f, 0, 0, 0});
  loudness.Upload();
  auto& material = Put("meshes/Quad", {}, Color::red).OwnMaterial();
  material.shader = "Unlit/WaveformVisualizer";
  material.textures["_WaveformTex"] = &loudness;
  Look();
  // The left pixel of the texture is 0, so nothing rises to 0.1 there. On the right the band
  // reaches beyond 0.1 but not to 0.4.
  EXPECT_THAT(At(-0.25f, 0.1f), IsColor(Color::black));
  EXPECT_THAT(At(0.25f, 0.1f), IsColor(Color::red));
  EXPECT_THAT(At(0.25f, 0.4f), IsColor(Color::black));
}

TEST_F(ViewTest, ANearPaneIsSeenBeforeAFarOneFromBehindToo) {
  // Red is put first, is nearer and shows its back. So neither the order of making nor the side
  // that is seen may decide what lies on top, just the distance.
  for (const auto& [z, color] : {std::pair{0.0f, Color::red}, {2.0f, Color::blue}}) {
    auto& pane = Put("meshes/Quad", {0, 0, z}, color);
    pane.OwnMaterial().keywords = {"_TRANSPARENT", "_TWO_SIDED"};
    pane.GetTransform().SetLocalRotation(Quaternion::Euler(0, z == 0 ? 180 : 0, 0));
  }
  Look();
  EXPECT_THAT(At(0, 0), IsColor(Color::red));
}

TEST_F(ViewTest, PartsOfAMeshHaveMaterialsOfTheirOwn) {
  auto& mesh = Assets::Make<Mesh>("Sign");
  mesh.vertices = {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}};
  mesh.triangles = {0, 1, 2, 0, 2, 3};
  // The second part begins at the index 3 of triangles: 0, 1, 2 is the upper left half and 0, 2, 3
  // the lower right.
  mesh.parts = {3};
  auto& sign = Put("meshes/Quad", {}, Color::red);
  sign.mesh = &mesh;
  // The second material takes over the shader along with the rest of the first, so only its colour
  // has to be set.
  sign.OwnMaterial(1) = *sign.sharedMaterials[0];
  sign.OwnMaterial(1).colors["_Color"] = Color::blue;
  Look();
  EXPECT_THAT(At(-0.5f, 0.5f), IsColor(Color::red));
  EXPECT_THAT(At(0.5f, -0.5f), IsColor(Color::blue));

  // The mesh has corners 0 to 3. A triangle that names another is left out instead of reading past
  // the end of the list.
  mesh.triangles = {0, 1, 2, 0, 2, 77};
  mesh.Changed();
  Look();
  EXPECT_THAT(At(0.5f, -0.5f), IsColor(Color::black)) << "there is no such corner";
  // Triangles and a normal remain while the corners they belong to are gone; drawing must cope
  // with lists of unequal length.
  mesh.vertices.clear();
  mesh.normals = {{0, 0, -1}};
  mesh.Changed();
  Look();
  EXPECT_THAT(At(0, 0), IsColor(Color::black)) << "there is none at all";
}

TEST_F(ViewTest, LightFallsOnWhatFacesItAndThrowsShadows) {
  auto& sun = world.Add<Light>("Sun");
  sun.GetTransform().SetLocalRotation(Quaternion::Euler(45, 0, 0));
  const auto put = [&](const char* mesh, const Vector3& position) -> Transform& {
    auto& shape = Put(mesh, position, kGrey);
    shape.OwnMaterial().shader = "Lit";
    return shape.GetTransform();
  };
  put("meshes/Quad", {-3, 0, 0}).SetLocalScale(Vector3::one * 2);
  // The sun shines down at 45 degrees, so a shadow falls by as much as it travels: from y = 1.5
  // and z = -1.5 it meets the quad at y = 0. From the camera the beam itself is seen above the
  // quad.
  auto& beam = put("meshes/Box", {-3, 1.5f, -1.5f});
  beam.SetLocalScale({1, 0.2f, 0.2f});
  // Tilted to look downwards: the camera still sees its front, but the sun is behind it.
  put("meshes/Quad", {6, 0, 0}).SetLocalRotation(Quaternion::Euler(-60, 0, 0));
  Look();
  EXPECT_GT(At(-3, -0.6f).g, 90);
  EXPECT_THAT(At(-3, 0), IsColor(Color::black)) << "in the shadow of the beam";
  EXPECT_THAT(At(6, 0), IsColor(Color::black)) << "turned away";
  beam.Owner().Get<MeshRenderer>()->OwnMaterial().shader = "Unlit";
  Look();
  EXPECT_GT(At(-3, 0).g, 90) << "what shines throws none";

  sun.type = LightType::Point;
  // The first quad is 2 metres from the lamp, the one put at x = 3 more than 6.
  sun.range = 3;
  sun.color = Color::red;
  sun.GetTransform().SetPosition({-3, 0, -2});
  put("meshes/Quad", {3, 0, 0});
  Look();
  EXPECT_GT(At(-3, 0).r, 60);
  // A red light on grey leaves no green.
  EXPECT_EQ(At(-3, 0).g, 0);
  EXPECT_THAT(At(3, 0), IsColor(Color::black)) << "out of its range";

  air->ambient = 1;
  Look();
  EXPECT_GT(At(3, 0).g, 60) << "light from all sides";
}

TEST_F(ViewTest, FarThingsFadeIntoMistBeforeTheSky) {
  // The far box is 310 metres from the camera, over three times this distance, and the near one
  // about 10.
  air->fogDistance = 100;
  air->fog = Color::white;
  air->sky = Color::blue;
  camera->orthographic = false;
  camera->clear = CameraClear::Sky;
  Put("meshes/Box", {0, 0, 300}, Color::red).GetTransform().SetLocalScale({100, 100, 1});
  Put("meshes/Box", {0, 0, 0}, Color::red);
  Look();
  EXPECT_LT(Pixel(100, 50).b, 20) << "near";
  // Beside the near box, where the far one shows.
  EXPECT_THAT(Pixel(90, 50), IsColor(Color::white)) << "far";
  // The mist whitens things but leaves the sky its blue.
  EXPECT_GT(Pixel(100, 99).b, Pixel(100, 99).r + 100) << "sky above";

  auto& sky = Assets::Make<Material>("Night");
  sky.numbers["_Exposure"] = 0;
  air->skyMaterial = &sky;
  Look();
  EXPECT_THAT(Pixel(100, 99), IsColor(Color::black));
  sky.textures["_Tex"] = &Texture::Make("Stars", {1, 1, {{255, 0, 0, 255}}});
  sky.textures["_Tex2"] = &Texture::Make("Clouds", {1, 1, {{0, 255, 0, 255}}});
  sky.numbers = {{"_Exposure", 1}, {"_Blend", 0.25f}};
  Look();
  // A blend of 0.25 takes three quarters of the first texture and one quarter of the second.
  EXPECT_THAT(Pixel(100, 99), IsColor(Color{0.75f, 0.25f, 0, 1}));
}

TEST_F(ViewTest, AMeshOnBonesMovesWithThem) {
  auto& mesh = Assets::Make<Mesh>("Arm");
  mesh.vertices = {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0},
                   {2, 0, 0}, {2, 1, 0}, {3, 1, 0}, {3, 0, 0}};
  mesh.triangles = {0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7};
  mesh.pulls.resize(8);
  // The second square follows bone 1, the first keeps the default, bone 0.
  for (std::size_t i = 4; i < 8; ++i) mesh.pulls[i].bones[0] = 1;
  mesh.intoBones = {Matrix4x4::identity,
                    Matrix4x4::Place({-2, 0, 0}, Quaternion::identity, Vector3::one)};
  // The matrix has moved the second square by -2, so its lower left corner lies on the bone
  // itself: with the hand at (-5, 2) it covers x from -5 to -4 and y from 2 to 3.
  auto& arm = world.Add<SkinnedMeshRenderer>("Arm");
  arm.sharedMesh = &mesh;
  arm.OwnMaterial().shader = "Unlit";
  arm.OwnMaterial().colors["_Color"] = Color::red;
  auto& hand = SceneObject::Make("Hand").GetTransform();
  hand.SetPosition({-5, 2, 0});
  arm.bones = {nullptr, &hand};
  Look();
  EXPECT_THAT(At(0.5f, 0.5f), IsColor(Color::red)) << "without a bone it stays";
  EXPECT_THAT(At(2.5f, 0.5f), IsColor(Color::black));
  EXPECT_THAT(At(-4.5f, 2.5f), IsColor(Color::red));
  hand.SetLocalRotation(Quaternion::Euler(0, 0, 90));
  Look();
  // Turned by a quarter about that corner, the square now lies to the left of it, x from -6 to -5.
  EXPECT_THAT(At(-5.5f, 2.5f), IsColor(Color::red));
}

TEST_F(ViewTest, AHeadIsSeenWhereTheRestOfItsBodyIsNot) {
  auto& head = world.Add<SkinnedMeshRenderer>("Head");
  head.sharedMesh = Assets::Load<Mesh>("meshes/Quad");
  // The matrix lifts the quad by 16 and the hips stand at -16, so it is drawn around 0. The
  // renderer's own place at -17 is far below the picture's edge at -5, so going by that place
  // would leave the head out.
  head.sharedMesh->intoBones = {Matrix4x4::Place({0, 16, 0}, Quaternion::identity, Vector3::one)};
  head.sharedMesh->Changed();
  head.OwnMaterial().shader = "Unlit";
  auto& hips = SceneObject::Make("Hips").GetTransform();
  hips.SetPosition({0, -16, 0});
  head.GetTransform().SetPosition({0, -17, 0});
  head.bones = {&hips};
  Look();
  EXPECT_GT(At(0, 0).r, 200);
}

TEST_F(ViewTest, ARaisedHandIsSeenWhereTheRestOfItsBodyIsNot) {
  auto& hands = world.Add<SkinnedMeshRenderer>("Hands");
  auto& mesh = Assets::Make<Mesh>("Hand");
  mesh.vertices = Assets::Load<Mesh>("meshes/Quad")->vertices;
  mesh.triangles = Assets::Load<Mesh>("meshes/Quad")->triangles;
  mesh.intoBones = {Matrix4x4::identity, Matrix4x4::identity};
  // All corners follow bone 1, which stands at the origin. Bone 0 is out of sight, so judging by
  // the first bone would lose the hand.
  mesh.pulls.assign(mesh.vertices.size(), {{1}});
  hands.sharedMesh = &mesh;
  hands.OwnMaterial().shader = "Unlit";
  hands.GetTransform().SetPosition({0, -17, 0});
  auto& hips = SceneObject::Make("Hips").GetTransform();
  hips.SetPosition({0, -16, 0});
  hands.bones = {&hips, &SceneObject::Make("Hand").GetTransform()};
  Look();
  EXPECT_GT(At(0, 0).r, 200);
}

TEST_F(ViewTest, AMeshOnBonesThrowsAShadowInTheFirstPictureToo) {
  world.Add<Light>("Sun").GetTransform().SetLocalRotation(Quaternion::Euler(0, 45, 0));
  auto& wall = Put("meshes/Quad", {0, 0, 4}, kGrey);
  wall.OwnMaterial().shader = "Lit";
  wall.GetTransform().SetLocalScale(Vector3::one * 12);
  auto& shape = world.Add<SkinnedMeshRenderer>();
  // The light goes as far to the right as it goes back, so the shadow of a shape at the origin
  // falls on the wall at z = 4 around x = 4. The corners must be in place before the shadows are
  // drawn, as no earlier picture has prepared them.
  shape.sharedMesh = Assets::Load<Mesh>("meshes/Quad");
  shape.sharedMesh->intoBones = {Matrix4x4::identity};
  Look();
  EXPECT_GT(At(2, 0).g, 90);
  EXPECT_THAT(At(4, 0), IsColor(Color::black));
}

TEST_F(ViewTest, WhatIsSlowedGoesOnAsOnePieceAndTakesItsNewPoseAtTheNextBeat) {
  auto& pace = world.Add<Pace>("Figure");
  Transform& figure = pace.GetTransform();
  auto& head = SceneObject::Make("Head", &figure).Add<MeshRenderer>();
  head.mesh = Assets::Load<Mesh>("meshes/Quad");
  auto& arm = SceneObject::Make("Arm", &figure).Add<SkinnedMeshRenderer>();
  arm.sharedMesh = head.mesh;
  arm.sharedMesh->intoBones = {Matrix4x4::identity};
  arm.bones = {&SceneObject::Make("Bone", &figure).GetTransform()};
  for (Renderer* part : Renderer::All()) part->OwnMaterial().shader = "Unlit";
  // The head is moved by its own transform and the arm by its bone, so both ways of taking a pose
  // are tried.
  const auto pose = [&](float reach) {
    head.GetTransform().SetLocalPosition({0, reach, 0});
    arm.bones[0]->SetLocalPosition({reach, 0, 0});
  };
  const auto isDrawnAt = [&](float x, float y) { return At(x, y).r > 200; };
  pose(2);
  // The pose with reach 2 is the one held from here on, until the stride is changed.
  pace.stride = 0;
  world.Frames();
  Look();

  pose(4);
  figure.SetPositionAndRotation({-3, 0, 0}, Quaternion::Euler(0, 0, 90));
  world.Frames();
  Look();
  // The figure's turn takes the head's (0, 2) to (-2, 0) and the arm's (2, 0) to (0, 2). With the
  // figure at x = -3 they are at (-5, 0) and (-3, 2): the move shows at once, the new reach of 4
  // doesn't.
  EXPECT_TRUE(isDrawnAt(-5, 0) && isDrawnAt(-3, 2));
  EXPECT_FALSE(isDrawnAt(-7, 0) || isDrawnAt(-3, 4));

  pace.stride = 2;
  // Two frames make up a stride of 2, so by now the new pose has been taken.
  world.Frames(2);
  Look();
  EXPECT_TRUE(isDrawnAt(-7, 0) && isDrawnAt(-3, 4));
  EXPECT_FALSE(isDrawnAt(-5, 0) || isDrawnAt(-3, 2));
}

TEST_F(ViewTest, ALineLeadsFromPointToPoint) {
  auto& line = world.Add<LineRenderer>();
  // The points are places in the world: the line stays in the picture though its object is far
  // above it.
  line.GetTransform().SetPosition({0, 50, 0});
  line.points = {{-4, 0, 0}, {0, 0, 0}, {0, 4, 0}};
  line.width = 0.4f;
  line.color = Color::green;
  Look();
  EXPECT_THAT(At(-2, 0), IsColor(Color::green));
  EXPECT_THAT(At(0, 3), IsColor(Color::green));
  EXPECT_THAT(At(-2, 2), IsColor(Color::black));
  line.loop = true;
  Look();
  // The closing piece from (0, 4) back to (-4, 0) passes through here.
  EXPECT_THAT(At(-2, 2), IsColor(Color::green));
}

}  // namespace
}  // namespace engine

/*
 * Draws lists of surfaces with OpenGL ES: depth alone for the sun's shadows, then solid surfaces,
 * sky and blended ones. Paint and PaintShadow each send a block of scene values that the shaders
 * share, then the bones; PaintBefore sends neither and draws with what the last Paint left.
 * Surfaces of one kind go out as instances of a mesh, with the kind's own shader or a program
 * picked by its features. Texture unit 0 holds colour, 1 glow, 2 bones and 3 the shadow map.
 */
#include "engine/view/SurfacePainter.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <string>

#include "engine/scene/Transform.h"
#include "engine/ui/Camera.h"
#include "engine/view/Atmosphere.h"
#include "engine/view/GpuMeshes.h"
#include "engine/view/GpuTextures.h"
#include "engine/view/Light.h"
#include "engine/view/Program.h"
#include "engine/view/RenderPass.h"
#include "engine/view/Shader.h"
#include "engine/view/SunShadow.h"

namespace engine {
namespace {

// Must equal the array sizes written out in kScene.
constexpr std::size_t kMostLights = 8;

// Colours go into the shaders as pictures store them. Squares are near enough to the light that
// they stand for, and cost nothing.
constexpr char kScene[] = R"(
layout(std140) uniform Scene {
  mat4 ontoPicture;
  mat4 fromPicture;
  mat4 ontoShadow;
  vec4 eye;              // a: whether the first light throws shadows
  vec4 sky;              // a: how bright a panorama is
  vec4 fog;              // a: how thick, per metre
  vec4 lightFromAbove;   // a: how far the second panorama covers the first
  vec4 lightFromBelow;   // a: how many lights there are
  vec4 lightPlaces[8];   // towards one that is far away, a: 0; or where it is, a: range
  vec4 lightColors[8];
};
vec3 Light(vec3 color) { return color * color; }
vec3 Shown(vec3 light) { return sqrt(light); }
)";

// Copied byte for byte into the uniform block, so the order and sizes here must follow kScene.
// Members made of whole groups of four floats need no padding under std140.
struct Scene {
  Matrix4x4 ontoPicture, fromPicture, ontoShadow;
  Vector4 eye;
  Color sky, fog, lightFromAbove, lightFromBelow;
  std::array<Vector4, kMostLights> lightPlaces;
  std::array<Color, kMostLights> lightColors;
};

// Row0 to row2 are the rows of the matrix into the world. With bones, glow.a is the surface's
// first bone and each bone takes three texels: were BONES 64, bone 70 would begin at texel (18,
// 1). Dividing the normal by the squared scale before the matrix multiplies it leaves the inverse
// scale, as normals need: a scale of 2 gives 2 / 4 = 1/2. Its length is not 1, so the fragment
// shader normalizes it.
constexpr char kSurfaceVertex[] = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in vec4 weights;
layout(location = 4) in uvec4 bones;
layout(location = 5) in vec4 row0;
layout(location = 6) in vec4 row1;
layout(location = 7) in vec4 row2;
layout(location = 8) in vec4 color;
layout(location = 9) in vec4 glow;
layout(location = 10) in vec2 textureOffset;
uniform highp sampler2D texture2;  // rows of bones
out vec3 worldPosition;
out vec3 worldNormal;
out vec2 texturePlace;
flat out vec4 ownColor;
flat out vec3 ownGlow;

void main() {
  vec4 x = row0, y = row1, z = row2;
#ifdef BONES
  mat4 bone = mat4(0);  // a row in each column
  bone[3].w = 1.0;
  for (int i = 0; i < 4; ++i) {
    int number = int(glow.a) + int(bones[i]);
    ivec2 at = ivec2(number % BONES * 3, number / BONES);
    bone[0] += texelFetch(texture2, at, 0) * weights[i];
    bone[1] += texelFetch(texture2, at + ivec2(1, 0), 0) * weights[i];
    bone[2] += texelFetch(texture2, at + ivec2(2, 0), 0) * weights[i];
  }
  x = bone * x;
  y = bone * y;
  z = bone * z;
#endif
  vec4 place = vec4(position, 1);
  worldPosition = vec3(dot(x, place), dot(y, place), dot(z, place));
  vec3 squaredScale = x.xyz * x.xyz + y.xyz * y.xyz + z.xyz * z.xyz;
  vec3 upright = normal / max(squaredScale, vec3(1e-12));
  worldNormal = vec3(dot(x.xyz, upright), dot(y.xyz, upright), dot(z.xyz, upright));
#ifdef OWN_SHADER
  Shape(worldPosition, worldNormal);
#endif
  texturePlace = uv + textureOffset;
  ownColor = color;
  ownGlow = glow.rgb;
  gl_Position = ontoPicture * vec4(worldPosition, 1);
}
)";

// SunAt looks up a point 5 cm off the surface, so that it does not shadow itself, and averages
// four comparisons. Shadows fade out over the outer twentieth of the map: 0.025 from its edge they
// have half their strength. A light with a range fades by the square of 1 - (distance / range)²:
// at half the range, 0.75² = 0.5625 is left. Light is summed in linear values, but mist is mixed
// in after Shown, as stored colours.
constexpr char kSurfaceFragment[] = R"(
in vec3 worldPosition;
in vec3 worldNormal;
in vec2 texturePlace;
flat in vec4 ownColor;
flat in vec3 ownGlow;
uniform sampler2D texture0;  // color
uniform sampler2D texture1;  // glow
out vec4 result;

#ifdef LIT
uniform highp sampler2DShadow texture3;

float SunAt(vec3 normal) {
  vec3 at = (ontoShadow * vec4(worldPosition + normal * 0.05, 1)).xyz * 0.5 + 0.5;
  vec2 fromEdge = min(at.xy, 1.0 - at.xy);
  float covered = clamp(min(fromEdge.x, fromEdge.y) * 20.0, 0.0, 1.0);
  if (eye.a == 0.0 || covered == 0.0) return 1.0;
  const float kStep = 0.8 / SHADOW_SIDE;
  float sum = 0.0;
  for (int i = 0; i < 4; ++i) {
    vec2 way = vec2(i & 1, i >> 1) * 2.0 - 1.0;
    sum += texture(texture3, vec3(at.xy + way * kStep, at.z));
  }
  return mix(1.0, sum / 4.0, covered);
}

vec3 LightAt(vec3 normal) {
  vec3 sum = mix(lightFromBelow.rgb, lightFromAbove.rgb, normal.y * 0.5 + 0.5);
  for (int i = 0; i < int(lightFromBelow.a); ++i) {
    vec4 place = lightPlaces[i];
    vec3 way = place.a > 0.0 ? place.xyz - worldPosition : place.xyz;
    float far = place.a > 0.0 ? length(way) : 1.0;
    float fades = place.a > 0.0 ? max(1.0 - far * far / (place.a * place.a), 0.0) : 1.0;
    float faces = max(dot(normal, way) / far, 0.0);
    if (i == 0 && faces > 0.0) faces *= SunAt(normal);
    sum += lightColors[i].rgb * faces * fades * fades;
  }
  return sum;
}
#endif

void main() {
  vec4 color = ownColor;
#ifdef WAVEFORM
  float loudness = texture(texture0, vec2(texturePlace.x, 0.5)).r;
  if (abs(texturePlace.y * 2.0 - 1.0) > loudness * 8.0) discard;
#elif defined(TEXTURED)
  vec4 texel = texture(texture0, texturePlace);
#ifdef LINEAR
  texel.rgb = Shown(texel.rgb);
#endif
  color *= texel;
#endif
  vec3 glow = ownGlow;
#ifdef OWN_SHADER
  Paint(worldPosition, color, glow);
#endif
#ifdef HOLES
  if (color.a < 0.5) discard;
#endif
  vec3 light = Light(color.rgb);
#ifdef LIT
  light *= LightAt(normalize(gl_FrontFacing ? worldNormal : -worldNormal));
#endif
#ifdef GLOW_TEXTURED
  light += Light(glow * texture(texture1, texturePlace).rgb);
#else
  light += Light(glow);
#endif
  float mist = distance(worldPosition, eye.xyz) * fog.a;
  result = vec4(mix(fog.rgb, Shown(light), exp(-mist * mist)), color.a);
}
)";

// Vertices 0, 1 and 2 land on (-1, -1), (3, -1) and (-1, 3), one triangle that covers the picture.
// Its depth is the farthest there is, so it fills just what solid surfaces left open.
constexpr char kSkyVertex[] = R"(
out vec3 way;
void main() {
  vec4 place = vec4(vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4.0 - 1.0, 1, 1);
  vec4 far = fromPicture * place;
  way = far.xyz / far.w - eye.xyz;
  gl_Position = place;
}
)";

// Level 0 is asked for outright: where atan jumps from one end of the panorama to the other,
// automatic levels would draw a blurred seam. Without a panorama the colour goes from fog at the
// horizon to about 98% sky overhead.
constexpr char kSkyFragment[] = R"(
in vec3 way;
uniform sampler2D texture0;
uniform sampler2D texture1;
out vec4 result;

void main() {
  vec3 to = normalize(way);
#ifdef PANORAMA
  vec2 at = vec2(atan(to.x, to.z) / 6.2831853 + 0.5, asin(to.y) / 3.1415927 + 0.5);
  vec3 panorama = textureLod(texture0, at, 0.0).rgb;
  vec3 next = textureLod(texture1, at, 0.0).rgb;
  result = vec4(mix(panorama, next, lightFromAbove.a) * sky.a, 1);
#else
  result = vec4(mix(fog.rgb, sky.rgb, 1.0 - exp(-4.0 * max(to.y, 0.0))), 1);
#endif
}
)";

/// Shadows need no colours, only how far things are.
enum class Pass { Shadow, Solid, Clear };

// A feature that adds a line here must also count in ProgramFor's index, or two different kinds
// would share a program. HOLES is for the solid pass alone: blended surfaces need their faint
// parts, and the shadow pass has an empty fragment shader.
std::string CommonLines(const SurfaceList::Kind& kind, Pass pass) {
  std::string lines(kScene);
  lines += "#define SHADOW_SIDE " + std::to_string(SunShadow::kSide) + ".0\n";
  if (kind.isLit) lines += "#define LIT\n";
  if (kind.texture) lines += "#define TEXTURED\n";
  if (kind.isLinear) lines += "#define LINEAR\n";
  if (kind.isWaveform) lines += "#define WAVEFORM\n";
  if (kind.texture && pass == Pass::Solid) lines += "#define HOLES\n";
  if (kind.glow) lines += "#define GLOW_TEXTURED\n";
  if (kind.hasBones) lines += "#define BONES " + std::to_string(BoneStore::kBonesInRow) + '\n';
  return lines;
}

const char* FragmentShader(Pass pass) {
  return pass == Pass::Shadow ? "void main() {}" : kSurfaceFragment;
}

// Three passes times 2^6 choices make 192 places, each filled when first needed. A solid, lit and
// textured kind without the rest goes 1, 3, 7, 14, 28, 56, 112. The array is never deleted, so the
// references stay good.
const Program& ProgramFor(const SurfaceList::Kind& kind, Pass pass) {
  static auto* programs = new std::array<std::optional<Program>, 192>;
  auto index = static_cast<std::size_t>(pass);
  for (const bool choice : {kind.isLit, kind.texture != nullptr, kind.glow != nullptr,
                            kind.hasBones, kind.isLinear, kind.isWaveform}) {
    index = index * 2 + choice;
  }
  auto& program = (*programs)[index];
  if (!program) program.emplace(CommonLines(kind, pass), kSurfaceVertex, FragmentShader(pass));
  return *program;
}

/// Answers whether the surfaces have one that works.
bool UseOwnShader(const SurfaceList::Kind& kind, Pass pass) {
  // The surface shaders call Shape and Paint under OWN_SHADER, and neither is defined in this
  // text, so the Shader has to bring them. On false, Draw falls back to ProgramFor.
  const Shader* shader = kind.withShader ? Shader::Of(*kind.withShader) : nullptr;
  return shader && shader->Use(*kind.withShader, CommonLines(kind, pass) + "#define OWN_SHADER\n",
                               kSurfaceVertex, FragmentShader(pass));
}

unsigned MakeBuffer() {
  unsigned made;
  glGenBuffers(1, &made);
  return made;
}

// Leaves the unit active, which SendBones needs for its uploads.
void BindTexture(int unit, unsigned texture) {
  glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(unit));
  glBindTexture(GL_TEXTURE_2D, texture);
}

// Alpha is replaced, not multiplied: the scene block carries unrelated numbers there.
Color Times(const Color& color, float factor, float alpha = 0) {
  return {color.r * factor, color.g * factor, color.b * factor, alpha};
}

/// The ones that are brightest where the camera is; those from far away first.
void AddLights(Scene& scene, const Vector3& eye) {
  // Distance is measured in ranges: 5 m from a light that reaches 10 m gives 0.5 and goes before
  // 1.5 m from one that reaches 2 m, at 0.75. Directional lights get -1 and so lead, which matters
  // because the shader shadows light 0 alone.
  auto lights = Light::All();
  std::ranges::stable_sort(lights, {}, [&eye](const Light* light) {
    if (light->type == LightType::Directional) return -1.0f;
    return Distance(light->GetTransform().Position(), eye) / std::max(light->range, 1e-3f);
  });
  lights.resize(std::min(lights.size(), kMostLights));
  scene.lightFromBelow.a = static_cast<float>(lights.size());
  for (std::size_t i = 0; i < lights.size(); ++i) {
    const Light& light = *lights[i];
    const bool isFar = light.type == LightType::Directional;
    const Vector3 place = isFar ? -light.GetTransform().Forward() : light.GetTransform().Position();
    // A zero tells the shader that the place is a direction, so a light with range 0 gets a tiny
    // one instead.
    scene.lightPlaces[i] = {place.x, place.y, place.z, isFar ? 0 : std::max(light.range, 1e-3f)};
    scene.lightColors[i] = Times(SrgbToLinear(light.color), light.intensity);
  }
}

void Send(const Scene& scene) {
  // Binding point 0 is where a uniform block reads unless told otherwise. Each call replaces the
  // values for the draws that follow.
  static const unsigned buffer = MakeBuffer();
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer);
  glBufferData(GL_UNIFORM_BUFFER, sizeof scene, &scene, GL_STREAM_DRAW);
}

Scene SceneOf(const Camera& camera, const Atmosphere& air, const Material* sky) {
  const float exposure = sky ? sky->NumberOr("_Exposure", 1) : 1;
  const bool isFlat = air.ambientMode == AmbientMode::Flat;
  // Unless ambient is flat, light from above is the mean of sky and fog, under the sky's exposure.
  // Flat ambient takes no exposure and is the same from below.
  const Color above =
      SrgbToLinear(isFlat ? air.flatAmbient : Times(air.sky + air.fog, exposure / 2));
  const Color below = isFlat ? above : SrgbToLinear(Times(air.ground, exposure));
  const Vector3 eye = camera.GetTransform().Position();

  Scene scene{};
  scene.ontoPicture = camera.Projection() * camera.View();
  scene.fromPicture = Inverse(scene.ontoPicture);
  scene.eye = {eye.x, eye.y, eye.z, 0};
  scene.sky = Times(air.sky, exposure, exposure);
  // At fogDistance the shader's exponent is -1.5², so about a tenth of a surface's own colour is
  // left. A distance of zero or less means no mist.
  scene.fog = Times(air.fog, exposure, air.fogDistance > 0 ? 1.5f / air.fogDistance : 0);
  scene.lightFromAbove = Times(above, air.ambient, sky ? sky->NumberOr("_Blend", 0) : 0);
  scene.lightFromBelow = Times(below, air.ambient);
  // Has to follow lightFromBelow's assignment, which would otherwise wipe out the count of lights
  // in its alpha.
  AddLights(scene, eye);
  if (const Light* sun = SunShadow::Sun()) {
    scene.ontoShadow = SunShadow::OntoPicture(*sun, camera);
    // Without a sun ontoShadow has no meaning, and a zero here makes SunAt return full light
    // before it samples.
    scene.eye.w = 1;
  }
  return scene;
}

void BindBones() {
  static const unsigned texture = [] {
    unsigned made;
    glGenTextures(1, &made);
    return made;
  }();
  BindTexture(2, texture);
}

/// Their texture has a texel for each row of a matrix.
void SendBones() {
  if (!BoneStore::TakeChange()) return;
  constexpr int kWidth = BoneStore::kBonesInRow * 3;
  const auto& bones = BoneStore::All();
  // Bones must fill whole rows, since the division drops a started one.
  const int height = static_cast<int>(bones.size()) / BoneStore::kBonesInRow;
  BindBones();
  static int room = 0;
  // The same height overwrites the texture in place; another one needs new storage.
  if (std::exchange(room, height) == height) {
    return glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, kWidth, height, GL_RGBA, GL_FLOAT, bones.data());
  }
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, kWidth, height, 0, GL_RGBA, GL_FLOAT, bones.data());
  // Float texels of 32 bits cannot be blended by the sampler, and the default filter would expect
  // smaller levels that are not there.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

/// Each surface's own values, for the mesh that is bound.
void ReadSurfaces() {
  using Surface = SurfaceList::Surface;
  // Values advance once per instance, not per vertex. The pointer call remembers the buffer bound
  // at that moment, so Draw binds the instance buffer first.
  const auto read = [](unsigned place, int count, std::size_t offset) {
    glEnableVertexAttribArray(place);
    glVertexAttribDivisor(place, 1);
    glVertexAttribPointer(place, count, GL_FLOAT, false, sizeof(Surface),
                          reinterpret_cast<const void*>(offset));
  };
  // Read from offset 0: the matrix rows must stay at the start of Surface.
  for (unsigned row = 0; row < 3; ++row) read(5 + row, 4, row * sizeof(Vector4));
  read(8, 4, offsetof(Surface, color));
  read(9, 4, offsetof(Surface, glow));
  read(10, 2, offsetof(Surface, textureOffset));
}

void Draw(const SurfaceList::Kind& kind, std::span<const SurfaceList::Surface> surfaces,
          Pass pass) {
  if (!UseOwnShader(kind, pass)) ProgramFor(kind, pass).Use();
  BindTexture(0, GpuTextures::Of(kind.texture));
  BindTexture(1, GpuTextures::Of(kind.glow));
  if (kind.hasBones) BindBones();  // a texture that was just made may have taken their place
  // Mirroring turns the winding round, so front faces would otherwise be culled.
  glFrontFace(kind.isMirrored ? GL_CCW : GL_CW);
  const auto [first, end] = GpuMeshes::Bind(*kind.mesh, kind.part);
  static const unsigned buffer = MakeBuffer();
  glBindBuffer(GL_ARRAY_BUFFER, buffer);
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(surfaces.size_bytes()), surfaces.data(),
               GL_STREAM_DRAW);
  ReadSurfaces();
  // The offset is in bytes, four to an index: a part that starts at index 300 starts at byte 1200.
  glDrawElementsInstanced(GL_TRIANGLES, end - first, GL_UNSIGNED_INT,
                          reinterpret_cast<const void*>(static_cast<std::size_t>(first) * 4),
                          static_cast<int>(surfaces.size()));
}

void DrawSolid(const SurfaceList& list, Pass pass) {
  glEnable(GL_DEPTH_TEST);
  // Equal depths must pass, or the sky, which lies exactly at the cleared depth, would not show.
  glDepthFunc(GL_LEQUAL);
  for (const auto& [kind, surfaces] : list.Solid()) {
    // Unlit surfaces throw no shadows.
    const bool isSeen = pass != Pass::Shadow || kind.isLit;
    (kind.hasTwoSides ? glDisable : glEnable)(GL_CULL_FACE);
    if (isSeen && !surfaces.empty()) Draw(kind, surfaces, pass);
  }
  // The last kind may have turned culling off, and DrawClear counts on it being on.
  glEnable(GL_CULL_FACE);
}

void DrawClear(SurfaceList& list) {
  glEnable(GL_BLEND);
  // Alpha builds up as coverage: 0.5 over 0.5 gives 0.75.
  glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  // Solid surfaces still hide clear ones, but clear ones do not hide each other, so the list's
  // order decides what lies on top.
  glDepthMask(false);
  std::vector<SurfaceList::Surface> alike;
  const auto& clear = list.Clear();
  for (std::size_t i = 0; i < clear.size(); ++i) {
    alike.push_back(clear[i].surface);
    const bool hasTwoSides = clear[i].kind.hasTwoSides;
    // Just neighbours of the same kind are joined, which keeps the order: kinds A, A, B, A take
    // three draws. Two-sided ones go singly, so that each has its back drawn right before its
    // front.
    if (!hasTwoSides && i + 1 < clear.size() && clear[i + 1].kind == clear[i].kind) continue;
    if (hasTwoSides) {  // its back is seen through its front
      glCullFace(GL_FRONT);
      Draw(clear[i].kind, alike, Pass::Clear);
      glCullFace(GL_BACK);
    }
    Draw(clear[i].kind, alike, Pass::Clear);
    alike.clear();
  }
  // While depth writes are off, clearing the depth buffer does nothing either.
  glDepthMask(true);
  glDisable(GL_BLEND);
}

Program MakeSkyProgram(bool isPanorama) {
  std::string lines(kScene);
  if (isPanorama) lines += "#define PANORAMA\n";
  return {lines, kSkyVertex, kSkyFragment};
}

void DrawSky(const Material* sky) {
  static const Program colored = MakeSkyProgram(false), panorama = MakeSkyProgram(true);
  const Texture* first = sky ? sky->FindTexture("_Tex") : nullptr;
  const Texture* second = sky ? sky->FindTexture("_Tex2") : nullptr;
  (first ? panorama : colored).Use();
  BindTexture(0, GpuTextures::Of(first));
  // Without a second panorama the first is mixed with itself, so the blend changes nothing.
  BindTexture(1, GpuTextures::Of(second ? second : first));
  // The triangle's winding may count as front or back, depending on what the last Draw set.
  glDisable(GL_CULL_FACE);
  glDrawArrays(GL_TRIANGLES, 0, 3);
  glEnable(GL_CULL_FACE);
}

}  // namespace

void SurfacePainter::PaintShadow(const Matrix4x4& ontoShadow, const SurfaceList& list) {
  // The matrix is enough: kSurfaceVertex reads nothing else from the block.
  Send({.ontoPicture = ontoShadow});
  SendBones();
  SunShadow::Begin();
  glEnable(GL_POLYGON_OFFSET_FILL);
  // Pushes depths away from the sun, more on steep slopes, so that lit faces do not shadow
  // themselves in specks.
  glPolygonOffset(2, 4);
  DrawSolid(list, Pass::Shadow);
  glDisable(GL_POLYGON_OFFSET_FILL);
}

void SurfacePainter::Paint(const Camera& camera, SurfaceList& list) {
  const Atmosphere& air = Atmosphere::Current();
  const Material* sky = air.skyMaterial.Get();
  Send(SceneOf(camera, air, sky));
  SendBones();
  if (SunShadow::Sun()) BindTexture(3, SunShadow::Texture());
  RenderPasses::RunUpTo(RenderPassEvent::BeforeRenderingOpaques, camera);
  DrawSolid(list, Pass::Solid);
  RenderPasses::RunUpTo(RenderPassEvent::BeforeRenderingSkybox, camera);
  // Clear surfaces leave no depth, so a sky drawn after them would cover them; drawn before, it
  // shows through them.
  if (camera.clear == CameraClear::Sky) DrawSky(sky);
  RenderPasses::RunUpTo(RenderPassEvent::BeforeRenderingTransparents, camera);
  DrawClear(list);
}

// Call it after Paint for the same camera: scene values, shadow map and bones are used as they
// were left. Clearing the depth puts these surfaces over what is there, while they still hide one
// another.
void SurfacePainter::PaintBefore(SurfaceList& list) {
  glClear(GL_DEPTH_BUFFER_BIT);
  DrawSolid(list, Pass::Solid);
  DrawClear(list);
}

}  // namespace engine

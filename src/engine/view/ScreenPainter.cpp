/*
 * Draws a material's shader over the whole picture with a single triangle. Paint() lets
 * Shader::Use() put the material's text between the helpers and the main functions below, hands
 * over the camera, the sun and the size of a pixel, binds copies of the colours and depths that
 * the inputs ask for, and draws. The helpers get positions from the depths, and normals and motion
 * from those positions. If there is no usable shader, nothing is drawn.
 */
#include "engine/view/ScreenPainter.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <map>

#include "engine/loop/Clock.h"
#include "engine/scene/Transform.h"
#include "engine/view/DrawingBoard.h"
#include "engine/view/GpuTextures.h"
#include "engine/view/Light.h"
#include "engine/view/Shader.h"

namespace engine {
namespace {

// Places go from (0, 0) in the lower left to (1, 1).
constexpr char kCommonLines[] = R"(
uniform sampler2D texture0;
uniform highp sampler2D texture1;
uniform mat4 _InverseViewProjection;
uniform mat4 ontoLastPicture;
uniform vec2 pixel;  // its size
uniform vec4 eye;
uniform vec4 toSun;
uniform vec4 sunColor;

vec4 ColorAt(vec2 place) { return textureLod(texture0, place, 0.0); }
float DepthAt(vec2 place) { return textureLod(texture1, place, 0.0).r; }
vec3 PositionAt(vec2 place) {
  vec4 position = _InverseViewProjection * vec4(vec3(place, DepthAt(place)) * 2.0 - 1.0, 1);
  return position.xyz / position.w;
}
// Towards that neighbour that is more likely on the same surface.
vec3 SlopeAt(vec2 place, vec2 way) {
  vec3 here = PositionAt(place);
  vec3 ahead = PositionAt(place + way) - here, behind = here - PositionAt(place - way);
  if (any(greaterThan(place + way, vec2(1)))) return behind;
  if (any(lessThan(place - way, vec2(0)))) return ahead;
  return dot(ahead, ahead) < dot(behind, behind) ? ahead : behind;
}
vec3 NormalAt(vec2 place) {
  return normalize(cross(SlopeAt(place, vec2(0, pixel.y)), SlopeAt(place, vec2(pixel.x, 0))));
}
vec2 MotionAt(vec2 place) {
  vec4 last = ontoLastPicture * vec4(PositionAt(place), 1);
  return place - (last.xy / last.w * 0.5 + 0.5);
}
)";

// Vertices 0, 1 and 2 land at (-1, -1), (3, -1) and (-1, 3), a triangle that covers the whole
// picture and needs no vertex buffer.
constexpr char kVertex[] = R"(
void main() {
  gl_Position = vec4(vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4.0 - 1.0, 0, 1);
}
)";

constexpr char kFragment[] = R"(
out vec4 result;
void main() { result = Paint(gl_FragCoord.xy * pixel); }
)";

/// How the camera saw the world in the frame in which it was last asked for.
Matrix4x4 OntoLastPicture(const Camera& camera, const Matrix4x4& now) {
  struct Past {
    Ref<const Camera> camera;
    std::int64_t frame;
    Matrix4x4 then, before;
  };
  static auto* pasts = new std::map<ObjectId, Past>;
  // Forgets cameras that are gone, or the map would keep an entry for each that ever was.
  std::erase_if(*pasts, [](const auto& entry) { return !entry.second.camera; });
  Past& past =
      pasts->try_emplace(camera.Id(), Past{&camera, Clock::Frame(), now, now}).first->second;
  // Only the first call in a frame moves `then` on to `before`. Later calls in the same frame
  // still get the older matrix, not the one just stored.
  if (std::exchange(past.frame, Clock::Frame()) != Clock::Frame()) past.before = past.then;
  past.then = now;
  return past.before;
}

void TellOfSun(const Program& program) {
  const auto& lights = Light::All();
  const auto sun = std::ranges::find(lights, LightType::Directional, &Light::type);
  const bool shines = sun != lights.end();
  // Light travels along the forward axis, so the reverse leads to the sun. Without a directional
  // light the way is up and the colour clear.
  const Vector3 way = shines ? -(*sun)->GetTransform().Forward() : Vector3::up;
  const Color color = shines ? (*sun)->color * (*sun)->intensity : Color::clear;
  program.Set("toSun", Vector4{way.x, way.y, way.z, 0});
  program.Set("sunColor", Vector4{color.r, color.g, color.b, 1});
}

void BindInputs(std::span<const RenderPassInput> inputs) {
  using enum RenderPassInput;
  // Normals and motion are worked out from depths too, so each input but None and Color needs that
  // copy.
  const auto needsDepth = [](RenderPassInput input) { return input != None && input != Color; };
  const unsigned white = GpuTextures::Of(nullptr);
  const unsigned colors = std::ranges::count(inputs, Color) ? DrawingBoard::CopyOfColors() : white;
  const unsigned depths =
      std::ranges::any_of(inputs, needsDepth) ? DrawingBoard::CopyOfDepths() : white;
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, colors);
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D, depths);
}

/// Leaves all as the other painters had it.
void Cover() {
  // The triangle lies at one middle depth, so with the test on, nearer things would cut holes into
  // it. With it off, no depths are written either.
  const bool testsDepth = glIsEnabled(GL_DEPTH_TEST), culls = glIsEnabled(GL_CULL_FACE);
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  // Alpha has factors of its own so that a full picture stays full: 0.5 over 1 gives 0.5 + 1 * 0.5
  // = 1, where the colours' factors would give 0.75.
  glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glBindVertexArray(0);
  glDrawArrays(GL_TRIANGLES, 0, 3);
  glDisable(GL_BLEND);
  if (testsDepth) glEnable(GL_DEPTH_TEST);
  if (culls) glEnable(GL_CULL_FACE);
}

}  // namespace

void ScreenPainter::Paint(const Camera& camera, const Material& material,
                          std::span<const RenderPassInput> inputs) {
  const Shader* shader = Shader::Of(material);
  const Program* program =
      shader ? shader->Use(material, kCommonLines, kVertex, kFragment) : nullptr;
  if (!program) return;
  const Matrix4x4 ontoPicture = camera.Projection() * camera.View();
  const bool needsMotion = std::ranges::count(inputs, RenderPassInput::Motion) > 0;
  const Vector3 eye = camera.GetTransform().Position();
  program->Set("_InverseViewProjection", Inverse(ontoPicture));
  // With the present matrix in its place, MotionAt() comes out as about zero.
  program->Set("ontoLastPicture", needsMotion ? OntoLastPicture(camera, ontoPicture) : ontoPicture);
  program->Set("pixel", Vector2{1 / camera.PixelSize().x, 1 / camera.PixelSize().y});
  program->Set("eye", Vector4{eye.x, eye.y, eye.z, 1});
  TellOfSun(*program);
  BindInputs(inputs);
  Cover();
}

}  // namespace engine

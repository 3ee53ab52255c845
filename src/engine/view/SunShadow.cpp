/*
 * Finds the light that throws shadows, works out the matrix for its picture, and keeps the depth
 * texture that this is drawn into. Begin and Texture share one target, made at first use, so a
 * graphics context must be current by then. Begin leaves its framebuffer and viewport set; whoever
 * draws next elsewhere has to set their own.
 */
#include "engine/view/SunShadow.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>

#include "engine/scene/Transform.h"
#include "engine/ui/Camera.h"
#include "engine/view/Light.h"
#include "engine/view/ViewSettings.h"

namespace engine {
namespace {

struct Target {
  unsigned texture, framebuffer;
};

const Target& TheShadow() {
  static const Target target = [] {
    Target made;
    glGenTextures(1, &made.texture);
    glBindTexture(GL_TEXTURE_2D, made.texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, SunShadow::kSide, SunShadow::kSide);
    // Reading the texture through a shadow sampler yields the result of a depth comparison, not
    // the depth itself.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glGenFramebuffers(1, &made.framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, made.framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, made.texture, 0);
    return made;
  }();
  return target;
}

}  // namespace

const Light* SunShadow::Sun() {
  // Below that quality level no light counts, so callers must be ready for null.
  if (ViewSettings::QualityLevel() < ViewSettings::kShadows) return nullptr;
  const auto& lights = Light::All();
  const auto found = std::ranges::find(lights, LightType::Directional, &Light::type);
  return found == lights.end() ? nullptr : *found;
}

Matrix4x4 SunShadow::OntoPicture(const Light& sun, const Camera& camera) {
  const auto& from = camera.GetTransform();
  const Quaternion rotation = sun.GetTransform().Rotation();
  // 20 metres ahead: as the picture reaches 25 metres each way, most of it lies before the camera
  // and a little behind.
  const Vector3 middle = from.Position() + from.Forward() * (kReach * 0.8f);
  // In whole pixels, or its edges would crawl while the camera moves.
  constexpr float kPixel = 2 * kReach / kSide;
  Vector3 place = Inverse(rotation) * middle;
  // Rounded in the light's own axes, where the picture's pixels lie. One is 50 / 1024, about 0.049
  // metres, so an x of 1 becomes 20 pixels, or 0.977. Depth needs no rounding.
  place = {std::floor(place.x / kPixel) * kPixel, std::floor(place.y / kPixel) * kPixel, place.z};
  constexpr float kDepth = 4 * kReach;
  return Matrix4x4::Orthographic(-kReach, kReach, -kReach, kReach, -kDepth, kDepth) *
         Inverse(Matrix4x4::Place(rotation * place, rotation, {1, 1, -1}));
}

void SunShadow::Begin() {
  glBindFramebuffer(GL_FRAMEBUFFER, TheShadow().framebuffer);
  glViewport(0, 0, kSide, kSide);
  glClear(GL_DEPTH_BUFFER_BIT);
}

unsigned SunShadow::Texture() {
  return TheShadow().texture;
}

}  // namespace engine

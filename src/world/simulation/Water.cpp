/*
 * Computes how high the sea stands at a place: four sine waves plus ripples read from a picture
 * around the player. The observer publishes the picture's middle as a global shader vector,
 * WaterData copies the picture and that middle in each physics step, and WaterManager hands both
 * to the wave formula whenever a height is asked for. The wave numbers are read from the material
 * at the start or on request, so a later change to it needs SetVariables.
 */
#include "world/simulation/Water.h"

#include "engine/loop/Clock.h"
#include "engine/view/GpuTextures.h"
#include "engine/view/Shader.h"
#include "engine/view/View.h"

namespace zevrin::world::simulation {

using namespace engine;

namespace {

constexpr char kPlayerPos[] = "_PlayerPos";

Vector3 RipplesCenter() {
  const Vector4 center = Shader::GlobalVector(kPlayerPos);
  return {center.x, center.y, center.z};
}

/// Between the four nearest pixels, as a shader reads it.
float GreenAt(const Texture& texture, Vector2 share) {
  const auto width = static_cast<float>(texture.Width());
  const auto height = static_cast<float>(texture.Height());
  // A pixel's middle lies half a pixel in, hence the 0.5. With two columns a share of 0.5 gives x
  // = 0.5, half of either pixel; shares outside the picture take the value at its edge.
  const float x = std::max(0.0f, std::min(share.x * width - 0.5f, width - 1));
  const float y = std::max(0.0f, std::min(share.y * height - 0.5f, height - 1));
  const int column = FloorToInt(x), row = FloorToInt(y);
  const auto inRow = [&](int at) {
    return Lerp(texture.GetPixel(column, at).g, texture.GetPixel(column + 1, at).g,
                x - std::floor(x));
  };
  return Lerp(inRow(row), inRow(row + 1), y - std::floor(y));
}

}  // namespace

Vector3 WaveDisplacement::SineWaves(const Vector3& position) const {
  double height = 0;
  for (const Wave& wave : waves) {
    const float along = Dot(Vector2{position.x, position.z}, wave.direction);
    // The dot product gives the metres along the wave's direction, so a longer direction also
    // makes the wave shorter.
    height += std::sin(along * wave.amplitude + Clock::Now() * wave.frequency) * wave.height;
  }
  return {position.x, static_cast<float>(height), position.z};
}

Vector3 WaveDisplacement::GetWaveHeight(const Vector3& position,
                                        const Transform& waterObject) const {
  Vector3 surface = SineWaves(position) + waterObject.Position();
  if (!ripples || cameraSize <= 0) return surface;
  // The picture spans twice cameraSize. With 4, a place 2 metres beyond the middle along x gives
  // 0.25, and the half added below makes it 0.75 of the width.
  const Vector3 share = (position - playerPos) / (2 * cameraSize);
  surface.y += GreenAt(*ripples, {share.x + 0.5f, share.z + 0.5f}) * rippleHeight;
  return surface;
}

float WaterManager::WaterHeightAtPosition(const Vector3& position) {
  if (const WaterData* data = WaterData::instance.Get()) {
    // Picture and middle are taken together: a new middle with an old picture would shift the
    // ripples.
    sea_.ripples = data->ripples;
    sea_.playerPos = data->playerPos;
  }
  return waterHeight + sea_.GetWaveHeight(position, *waterObject).y;
}

void WaterManager::SetVariables() {
  if (!oceanMat) return;
  const auto number = [this](const std::string& name) { return oceanMat->NumberOr(name, 0); };
  const auto wave = [&](const std::string& letter, Vector2 direction) {
    return WaveDisplacement::Wave{number("_WaveFrequency" + letter),
                                  number("_WaveAmplitude" + letter), number("_WaveHeight" + letter),
                                  direction};
  };
  sea_.waves = {wave("", {1, 0}), wave("B", {0, 1}),
                wave("C", {number("_WaveCDirectionX"), number("_WaveCDirectionZ")}),
                wave("D", {number("_WaveDDirectionX"), number("_WaveDDirectionZ")})};
  sea_.playerPos = RipplesCenter();
  sea_.cameraSize = number("_CameraSize");
  sea_.rippleHeight = number("_RippleHeight");
}

void WaterManager::ChangeOcean(Ref<Material> thisWater) {
  oceanMat = thisWater;
  SetVariables();
}

Texture& WaterData::ToTexture2D(Texture& rTex, Texture& tex) {
  if (GpuTextures::IsDrawnOn(rTex)) View::ReadBack(rTex);  // without a window nothing is drawn
  tex.SetPicture(rTex.GetPicture());
  return tex;
}

void WaterData::WhenCreated() {
  instance = this;
  playerPos = RipplesCenter();
  // The copy has the size of the camera's target, which must therefore be set before this
  // component is created.
  ripples = &Texture::Make("Ripples", ripplesTexture->Width(), ripplesTexture->Height());
}

void WaterData::EachPhysicsStep() {
  if (ripplesTexture && ripples) ToTexture2D(*ripplesTexture, *ripples);
  playerPos = RipplesCenter();
}

void WaterData::WhenDestroyed() {
  if (ripples) Assets::Release(ripples.Get());
}

void WaterRipplesObserver::EachFrame() {
  const Vector3 above = GetTransform().Position() + Vector3::up * 10;
  rippleCamera->SetPosition(above);
  Shader::SetGlobalVector(kPlayerPos, {above.x, above.y, above.z, 0});
}

}  // namespace zevrin::world::simulation

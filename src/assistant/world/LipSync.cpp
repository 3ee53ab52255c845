/*
 * Measures a voice's loudness on the mixing thread and moves a blend shape after it once a frame.
 * The two sides meet only in the atomic loudness_.
 */
#include "assistant/world/LipSync.h"

#include <cmath>
#include <numeric>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/math/Scalar.h"
#include "engine/scene/SceneObject.h"
#include "engine/view/BlendShapes.h"

namespace zevrin::assistant::world {

using namespace engine;

void LipSync::WhenEnabled() {
  if (!voice) voice = Owner().Get<AudioSource>();
  if (!voice) return;
  tap_ = AudioTap(*voice, [this](std::span<float> samples, int) {
    if (samples.empty()) return;
    // The root of the mean square: samples of 0.1 and -0.1 give 0.1, which is half open at a
    // fullLoudness of 0.2.
    const float power = std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0f);
    loudness_ = std::sqrt(power / static_cast<float>(samples.size()));
  });
}

void LipSync::EachFrameLate() {
  const bool isHeard = voice && voice->IsActiveAndEnabled();
  // The last loudness_ stays until new samples come, so a voice that is off counts as silent.
  const float wanted = isHeard ? std::min(1.0f, loudness_ / fullLoudness) : 0;
  Show(MoveTowards(opening_, wanted, speed * static_cast<float>(Clock::Delta())));
}

void LipSync::WhenDisabled() {
  // The tap goes first, so that no late samples overwrite the zero.
  tap_ = {};
  loudness_ = 0;
  Show(0);
}

void LipSync::Show(float opening) {
  // Remembers the opening even without a mesh, and skips the lookup when nothing has changed.
  if (std::exchange(opening_, opening) == opening || !skinnedMeshRenderer) return;
  auto* shapes = skinnedMeshRenderer->Owner().Get<BlendShapes>();
  if (shapes && shapes->Has(openMouth)) shapes->SetWeight(openMouth, opening * BlendShapes::kFull);
}

void LipSyncMeshFinder::SetupSkinnedMeshFromSiblings() {
  auto* lips = Owner().Get<LipSync>();
  const Transform* parent = GetTransform().Parent();
  if (!lips || !parent) return;
  for (auto* renderer : parent->Owner().GetAllDownwards<SkinnedMeshRenderer>()) {
    const auto* shapes = renderer->Owner().Get<BlendShapes>();
    if (!shapes || !shapes->Has(0)) continue;
    lips->skinnedMeshRenderer = renderer;
    LogInfo("Found SkinnedMeshRenderer: " + renderer->Owner().name);
  }
}

}  // namespace zevrin::assistant::world

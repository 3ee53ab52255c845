/*
 * Keeps the render passes of one picture in two lists, waiting and done, and runs them by their
 * events. Passes are enqueued when a camera begins, Configure() prepares those that wait, and
 * RunUpTo() and RunRest() move them to the done list as they execute. Repeat() lets those wait
 * again.
 */
#include "engine/view/RenderPass.h"

#include <algorithm>
#include <limits>

#include "engine/core/Guard.h"
#include "engine/view/View.h"

namespace engine {
namespace {

using PassList = std::vector<std::shared_ptr<RenderPass>>;

/// By their events.
PassList& Waiting() {
  static auto* passes = new PassList;
  return *passes;
}

/// Those that have run, in order.
PassList& Done() {
  static auto* passes = new PassList;
  return *passes;
}

void Run(int lastEvent, const Camera& camera) {
  auto& passes = Waiting();
  while (!passes.empty() && passes.front()->passEvent <= lastEvent) {
    const auto pass = passes.front();
    // It leaves the list before it executes, so that the loop stays sound if Execute() enqueues
    // another.
    passes.erase(passes.begin());
    Done().push_back(pass);
    Guarded("A render pass", &camera, [&] { pass->Execute(camera); });
  }
}

}  // namespace

void RenderPasses::Enqueue(std::shared_ptr<RenderPass> pass) {
  // Behind those with the same number, so that equals run in the order in which they came.
  const auto later =
      std::ranges::upper_bound(Waiting(), pass->passEvent, {}, &RenderPass::passEvent);
  Waiting().insert(later, std::move(pass));
}

void RenderPasses::Clear() {
  Waiting().clear();
  Done().clear();
}

void RenderPasses::Repeat() {
  for (auto& pass : std::exchange(Done(), {})) Enqueue(std::move(pass));
}

void RenderPasses::Configure() {
  // Goes over a copy, as Configure() may enqueue passes and so change the list.
  for (const auto& pass : std::vector(Waiting())) {
    Guarded("Preparing a render pass", nullptr, [&] { pass->Configure(); });
  }
}

void RenderPasses::RunUpTo(RenderPassEvent event, const Camera& camera) {
  Run(static_cast<int>(event), camera);
}

void RenderPasses::RunRest(const Camera& camera) {
  Run(std::numeric_limits<int>::max(), camera);
}

void RendererFeatures::WhenEnabled() {
  for (const auto& feature : features) {
    if (feature) feature->Create();
  }
  View::OnBeginCamera().Add(this, &RendererFeatures::AddPasses);
}

void RendererFeatures::WhenDisabled() {
  View::OnBeginCamera().Remove(this, &RendererFeatures::AddPasses);
}

void RendererFeatures::AddPasses(Ref<Camera> camera) {
  for (const auto& feature : features) {
    if (feature) feature->AddRenderPasses(*camera);
  }
}

}  // namespace engine

/*
 * Feeds a DebugGUI with one number of a binding and the state of its interpolator, a point per
 * step. Toggle chooses the number; from then on the frame and physics hooks call GraphIn, which
 * passes on the phases in which the object interpolates, and Graph does the plotting. binding_ is
 * a plain pointer to something the object owns, so Binding() has to confirm it before it is
 * dereferenced.
 */
#include "quellin/periphery/grapher/InterpolationDebugGrapher.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "engine/loop/Clock.h"
#include "engine/scene/FindInScenes.h"
#include "quellin/bindings/ValueNumbers.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::periphery::grapher {

using engine::Color;

namespace {

constexpr Color kGreen = Color::green, kYellow{1, 0.92156863f, 0.015686275f, 1};
constexpr Color kMagenta{1, 0, 1, 1}, kCyan{0, 1, 1, 1};

}  // namespace

// The reference is kept between calls; searching the scenes, and then making a new object, happens
// only while it is empty.
InterpolationDebugGrapher& InterpolationDebugGrapher::Instance() {
  static engine::Ref<InterpolationDebugGrapher> instance;
  if (!instance) instance = engine::FindInScenes<InterpolationDebugGrapher>();
  if (!instance) {
    auto& object = engine::SceneObject::Make("QuellinInterpolationDebugGrapher");
    instance = &object.Add<InterpolationDebugGrapher>();
  }
  return *instance;
}

void InterpolationDebugGrapher::WhenCreated() {
  debugGUI_ = Owner().Get<DebugGUI>();
  if (!debugGUI_) debugGUI_ = &Owner().Add<DebugGUI>();
}

// Compares addresses first and calls IsValid() only on a match, because binding_ may point to a
// binding that the object has since removed.
const bindings::Binding* InterpolationDebugGrapher::Binding() const {
  if (!object_) return nullptr;
  const auto isShown = [this](const auto& each) { return each.get() == binding_; };
  const bool isStillThere = std::ranges::any_of(object_->Bindings(), isShown);
  return isStillThere && binding_->IsValid() ? binding_ : nullptr;
}

// The same binding with another extraName counts as a new choice, so going from "X" to "Y"
// switches instead of ending. A binding that is invalid, or whose sync is not a QuellinSync, is
// ignored without an exception.
void InterpolationDebugGrapher::Toggle(const bindings::Binding& binding,
                                       const std::string& extraName) {
  const engine::Ref object = dynamic_cast<sync::QuellinSync*>(&binding.QuellinSync());
  if (!object || !binding.IsValid()) return;
  if (Binding() == &binding && extraName_ == extraName) return Disable();
  // Checked before Clear(), so a wrong name throws and leaves the current plot running.
  if (!bindings::GetNumber(binding.GetUntypedValue(), extraName)) {
    throw std::invalid_argument(binding.FullName() + " has no number \"" + extraName + '"');
  }
  Clear();
  object_ = object;
  binding_ = &binding;
  extraName_ = extraName;
}

void InterpolationDebugGrapher::Disable() {
  Clear();
  debugGUI_->InstanceRemoveAllGraphs();
}

// The graphs keep their properties and lose their values. Resetting lastValue_ prevents the next
// choice from getting a velocity measured against the former one's value.
void InterpolationDebugGrapher::Clear() {
  debugGUI_->InstanceClearPersistent();
  debugGUI_->InstanceClearAllGraphs();
  object_ = nullptr;
  binding_ = nullptr;
  extraName_.clear();
  lastValue_.reset();
}

void InterpolationDebugGrapher::GraphIn(sync::InterpolationLoop loop) {
  // Being idle differs from having lost the binding: without this test, an idle grapher would
  // remove every graph of the DebugGUI in each phase, including those that others put there.
  if (!binding_) return;
  if (!Binding()) return Disable();
  if (!Contains(object_->interpolationLocation, loop)) return;
  const auto* bridge = object_->QuellinBridge();
  if (bridge && bridge->IsConnected()) Graph();
}

void InterpolationDebugGrapher::Graph() {
  // Graph() can also be called directly, without the checks in GraphIn, so it makes sure of the
  // binding itself.
  if (!Binding()) return Disable();
  ShowContext();
  GraphValue(bindings::GetNumber(binding_->GetUntypedValue(), extraName_).value());
  if (const auto result = binding_->GetInterpolation(extraName_)) GraphInterpolator(*result);
}

void InterpolationDebugGrapher::ShowContext() {
  const std::string& name = object_->Owner().name;
  debugGUI_->InstanceLogPersistent(
      "info", TextOf("Object: ", name.empty() ? "<unnamed>" : name, " (",
                     object_->HasStateAuthority() ? "local" : "remote", "), Binding: ",
                     binding_->Name(), extraName_.empty() ? "" : " (" + extraName_ + ")"));
}

// The velocity is the change since the previous plotted step over the clock's delta: from 0 to 1
// in 0.1 seconds gives 10. The first step after Clear() has no predecessor and plots 0.
void InterpolationDebugGrapher::GraphValue(float value) {
  const auto last = std::exchange(lastValue_, value);
  GraphProperty("v", {"value", -0.1f, 0.1f, 0, kGreen, true}, value);
  GraphProperty("mV", {"measured velocity", -0.1f, 0.1f, 0, kYellow, true},
                last ? (value - *last) / engine::Clock::Delta() : 0);
}

void InterpolationDebugGrapher::GraphInterpolator(
    const interpolation::InterpolationResult<float>& result) {
  const auto &from = result.sample1, &to = result.sample2;
  const double between = to.time - from.time;
  GraphProperty("T", {"t", 0, 1, 1, kGreen, true}, result.t);
  GraphProperty("SDt", {"sample delta time", 0, 0.08f, 1, kMagenta, true}, between);
  // With a fixed range of -0.5 to 1.5, the values 0 and 1 land on rows 25 and 75, clear of the
  // edges.
  GraphProperty("stopped", {"is stopped", -0.5f, 1.5f, 1, kCyan, false}, result.isStopped);

  // Samples with equal times make this quotient infinite or NaN, which GraphContainer paints red
  // in row 0 without widening the range.
  GraphProperty("sV", {"sample velocity", -0.1f, 0.1f, 2, kYellow, true},
                (to.value - from.value) / between);
  GraphProperty("s1V", {"sample1 value", -0.1f, 0.1f, 2, kGreen, true}, from.value);
  GraphProperty("s2V", {"sample2 value", -0.1f, 0.1f, 2, kCyan, true}, to.value);
  GraphProperty("sL", {"last sample latency", 0, 0.05f, 2, kMagenta, true},
                result.lastSampleLatency);

  GraphProperty("D", {"delay", 0, 0.05f, 3, kGreen, true}, result.delay);
  GraphProperty("tD", {"target delay", 0, 0.05f, 3, kYellow, true}, result.targetDelay);
  GraphProperty("NL", {"network latency", 0, 0.05f, 3, kMagenta, true}, result.networkLatency);
  GraphProperty("mSI", {"measured sample interval", 0, 0.08f, 3, kCyan, true},
                result.measuredSampleInterval);
  GraphProperty("vo", {"virtual overshoot", 0, 0.05f, 3, Color::white, true},
                result.virtualOvershoot);
}

/// The group counts from the grapher's first row.
void InterpolationDebugGrapher::GraphProperty(const std::string& key, GraphProperties properties,
                                              double value) {
  // Properties are set only when the graph is made, so a changed InitialGraphGroup has no effect
  // on existing graphs until Disable() has removed them. With an InitialGraphGroup of 2, group 3
  // becomes row 5.
  if (!debugGUI_->InstanceGetGraphExists(key)) {
    properties.group += InitialGraphGroup;
    debugGUI_->InstanceSetGraphProperties(key, std::move(properties));
  }
  debugGUI_->InstanceGraph(key, static_cast<float>(value));
}

}  // namespace quellin::periphery::grapher

#pragma once
#include <boost/describe/class.hpp>
#include <optional>
#include <string>

#include "engine/scene/Component.h"
#include "quellin/bindings/Binding.h"
#include "quellin/periphery/grapher/DebugGUI.h"
#include "quellin/sync/SyncSettings.h"

namespace quellin::sync {
class QuellinSync;
}

namespace quellin::periphery::grapher {

/// Plots one number of one replicated value, and what its interpolator makes of the samples, in
/// each step in which its object is interpolated:
///
///   InterpolationDebugGrapher::Instance().Toggle(*sync.FindBinding<PositionBinding>(), "X");
class InterpolationDebugGrapher : public engine::Component {
 public:
  /// The one in the open scenes. Where there is none, the active scene gets one.
  static InterpolationDebugGrapher& Instance();

  int InitialGraphGroup = 0;  // the first of its four rows

  /// Begins with a number of the binding's value (see GetNumber), or ends if that is the one that
  /// it shows. Throws std::invalid_argument when the value has no such number.
  void Toggle(const bindings::Binding& binding, const std::string& extraName = "");
  /// Ends. Clear() leaves the graphs there, empty.
  void Disable();
  void Clear();
  /// One step, whatever the phase of the frame.
  void Graph();
  void SetGraphsOnRight(bool onRight) { debugGUI_->IsOnRight = onRight; }

  const bindings::Binding* Binding() const;  // none while it is idle
  const std::string& ExtraName() const { return extraName_; }

 protected:
  void WhenCreated() override;
  void EachPhysicsStep() override { GraphIn(sync::InterpolationLoop::FixedUpdate); }
  void EachFrame() override { GraphIn(sync::InterpolationLoop::Update); }
  void EachFrameLate() override { GraphIn(sync::InterpolationLoop::LateUpdate); }

 private:
  void GraphIn(sync::InterpolationLoop loop);
  void ShowContext();
  void GraphValue(float value);
  void GraphInterpolator(const interpolation::InterpolationResult<float>& result);
  void GraphProperty(const std::string& key, GraphProperties properties, double value);

  engine::Ref<DebugGUI> debugGUI_;
  engine::Ref<sync::QuellinSync> object_;
  const bindings::Binding* binding_ = nullptr;  // belongs to the object
  std::string extraName_;
  std::optional<float> lastValue_;
};
BOOST_DESCRIBE_STRUCT(InterpolationDebugGrapher, (),
                      (InitialGraphGroup, Disable, Clear, SetGraphsOnRight))

}  // namespace quellin::periphery::grapher

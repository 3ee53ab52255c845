#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"

namespace quellin::periphery::server {

/// Holds the program at the frame rate that the runtime settings name for simulators, whoever else
/// sets another.
class SimulatorFramerateLimiter : public engine::Component {
 public:
  /// In a simulator, makes one that stays for the whole run.
  static void Init();

  /// Done at the end of each frame. Warns the first time that it has to.
  void ForceTargetFrameRate();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override { loop_ = StartRoutine(ForceEachFrame()); }
  void WhenDisabled() override { loop_.Stop(); }

 private:
  engine::Routine ForceEachFrame();

  engine::RunningRoutine loop_;
  bool hasWarned_ = false;
};
BOOST_DESCRIBE_STRUCT(SimulatorFramerateLimiter, (), (ForceTargetFrameRate))

}  // namespace quellin::periphery::server

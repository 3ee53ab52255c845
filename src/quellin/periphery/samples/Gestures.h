#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/animation/Animator.h"
#include "engine/input/InputAction.h"
#include "engine/view/ParticleSystem.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::periphery::samples {

/// Beside the animator of a networked object: lets other clients set its triggers, by name.
class AnimatorCommands : public engine::Component {
 public:
  void SetTrigger(const std::string& name);  // a command
};

/// Sets a trigger here and, where the object is a networked one, at all others.
void TriggerEverywhere(engine::Animator& animator, sync::QuellinSync* sync,
                       const std::string& trigger);

/// Enables an action and all others of its map.
void EnableMapOf(engine::InputAction& action);

/// Lets a character greet, for everybody to see.
class Wave : public engine::Component {
 public:
  engine::Ref<engine::InputAction> waveAction;
  engine::Ref<engine::Animator> animator;
  engine::Ref<sync::QuellinSync> sync;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Greet() { TriggerEverywhere(*animator, sync.Get(), "Wave"); }
};
BOOST_DESCRIBE_STRUCT(Wave, (), (waveAction, animator, sync))

/// The dust under a character's feet, for the events of its clips.
class PlayerAnimationEvents : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> runParticles, jumpParticles, landParticles;

  void PlayRunParticles() { runParticles->Play(); }
  void StopRunParticles() { runParticles->Stop(); }
  void PlayJumpParticles();
  /// On the ground below; where there is none, where they were last.
  void PlayLandParticles();
};
BOOST_DESCRIBE_STRUCT(PlayerAnimationEvents, (),
                      (runParticles, jumpParticles, landParticles, PlayRunParticles,
                       StopRunParticles, PlayJumpParticles, PlayLandParticles))

}  // namespace quellin::periphery::samples

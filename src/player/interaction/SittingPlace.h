#pragma once
#include "player/SittingBehaviour.h"
#include "player/interaction/InteractiveObject.h"

namespace zevrin::player::interaction {

/// A seat: who uses it is put where this is, sitting. Nobody can use it while somebody is in the
/// trigger of this object, so that is small, and the interactive object has a wider one. Whoever
/// stands up does so where he has come from; if two sit down at once, one of them must, and their
/// clients agree by the names of their avatars who it is.
class SittingPlace : public engine::Component, public engine::TriggerListener {
 public:
  engine::Ref<InteractiveObject> interactiveObject;
  SittingMode sittingMode = SittingMode::SittingOnChair;
  /// Every other second while this client's player sits here: for what he should have there, such
  /// as the helm, and could have missed.
  engine::Event<> OnStay;

  /// For the interactive object's `onInteractionInstigator`.
  void SetInstigator(InteractionManager* instigator);

  /// For what the seat gives, such as the helm, when somebody else has got it: who still sits here
  /// takes it back.
  void UseAgain();

  /// Whether this client's player sits here.
  bool HasPlayer() const { return sitter_ && sitter_->Seat() == &GetTransform(); }
  bool CanBeUsed() const { return canBeUsed_; }
  void SetCanBeUsed(bool can);

  void WhenTriggerEntered(engine::Collider& other) override;
  void WhenTriggerLeft(engine::Collider& other) override;

 protected:
  void EachFrame() override;

 private:
  engine::Routine GiveWay(engine::Ref<engine::Transform> rival);
  void StepDown();
  bool IsTaken();

  engine::Ref<engine::Transform> instigator_;           // of the player of this client
  std::vector<engine::Ref<engine::Transform>> others_;  // that are in the trigger
  engine::Ref<SittingBehaviour> sitter_;                // the player of this client
  engine::Vector3 way_;                                 // from here to where he has stood before
  engine::Vector3 stood_;                               // that place, in the world
  double due_ = 0;                                      // OnStay
  bool canBeUsed_ = true;
};
BOOST_DESCRIBE_STRUCT(SittingPlace, (),
                      (interactiveObject, sittingMode, OnStay, SetInstigator, UseAgain))

}  // namespace zevrin::player::interaction

#pragma once
#include <boost/describe/class.hpp>

#include "engine/physics/Rigidbody.h"
#include "quellin/sync/QuellinBehaviour.h"

namespace quellin::sync {

/// Puts another component right when this client comes to decide over the networked object beside
/// it, and when it no longer does.
class ComponentAction : public QuellinBehaviour {
 public:
  virtual void OnAuthority() = 0;
  virtual void OnRemote() = 0;
};

/// The component is switched on only where its object is decided over.
class DisableBehaviourComponentAction : public ComponentAction {
 public:
  engine::Ref<engine::Component> component;

  void OnAuthority() override { SetOn(true); }
  void OnRemote() override { SetOn(false); }

 private:
  void SetOn(bool on) {
    if (component) component->SetEnabled(on);
  }
};
BOOST_DESCRIBE_STRUCT(DisableBehaviourComponentAction, (), (component))

/// Elsewhere the body goes only where it is moved.
class KinematicRigidbodyComponentAction : public ComponentAction {
 public:
  engine::Ref<engine::Rigidbody> component;
  bool enableOnRemote = true;
  bool disableOnAuthority = true;

  void OnAuthority() override {
    if (component && disableOnAuthority) component->isKinematic = false;
  }
  void OnRemote() override {
    if (component && enableOnRemote) component->isKinematic = true;
  }
};
BOOST_DESCRIBE_STRUCT(KinematicRigidbodyComponentAction, (),
                      (component, enableOnRemote, disableOnAuthority))

}  // namespace quellin::sync

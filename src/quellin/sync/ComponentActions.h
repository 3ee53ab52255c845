#pragma once
#include <boost/describe/class.hpp>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/view/Renderer.h"
#include "quellin/sync/QuellinBehaviour.h"

namespace quellin::sync {

/// Puts another component right when this client comes to decide over the networked object beside
/// it, and when it no longer does.
class ComponentAction : public QuellinBehaviour {
 public:
  virtual void OnAuthority() = 0;
  virtual void OnRemote() = 0;

 protected:
  static void SetOn(engine::Component* component, bool on) {
    if (component) component->SetEnabled(on);
  }
};

/// The component is switched on only where its object is decided over.
class DisableBehaviourComponentAction : public ComponentAction {
 public:
  engine::Ref<engine::Component> component;

  void OnAuthority() override { SetOn(component.Get(), true); }
  void OnRemote() override { SetOn(component.Get(), false); }
};
BOOST_DESCRIBE_STRUCT(DisableBehaviourComponentAction, (), (component))

class DisableColliderComponentAction : public ComponentAction {
 public:
  engine::Ref<engine::Collider> component;

  void OnAuthority() override { SetOn(component.Get(), true); }
  void OnRemote() override { SetOn(component.Get(), false); }
};
BOOST_DESCRIBE_STRUCT(DisableColliderComponentAction, (), (component))

class DisableRendererComponentAction : public ComponentAction {
 public:
  engine::Ref<engine::Renderer> component;

  void OnAuthority() override { SetOn(component.Get(), true); }
  void OnRemote() override { SetOn(component.Get(), false); }
};
BOOST_DESCRIBE_STRUCT(DisableRendererComponentAction, (), (component))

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

/// The same for a Rigidbody2D.
class KinematicRigidbody2DComponentAction : public KinematicRigidbodyComponentAction {};
BOOST_DESCRIBE_STRUCT(KinematicRigidbody2DComponentAction, (KinematicRigidbodyComponentAction), ())

/// The first part looks one way where its object is decided over, and another way elsewhere.
class MaterialRendererComponentAction : public ComponentAction {
 public:
  engine::Ref<engine::Renderer> component;
  engine::Ref<engine::Material> authority, remote;

  void OnAuthority() override { Show(authority); }
  void OnRemote() override { Show(remote); }

 private:
  void Show(const engine::Ref<engine::Material>& material) {
    if (!component) return;
    auto& materials = component->sharedMaterials;
    if (materials.empty()) materials.emplace_back();
    materials.front() = material;
  }
};
BOOST_DESCRIBE_STRUCT(MaterialRendererComponentAction, (), (component, authority, remote))

}  // namespace quellin::sync

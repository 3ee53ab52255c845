#pragma once
#include <vector>

#include "engine/physics/LayerMask.h"
#include "engine/physics/Pose.h"
#include "engine/scene/Types.h"

namespace engine {

class LineRenderer;
class Rigidbody;
class XRInteractable;
class XRInteractor;

/// Who does something with what.
struct XRInteraction {
  Ref<XRInteractor> interactor;
  Ref<XRInteractable> interactable;
  bool isCanceled = false;  // it ends because one of them was switched off
};
BOOST_DESCRIBE_STRUCT(XRInteraction, (), (interactor, interactable, isCanceled))

/// Something that hands can point at (hover), take (select) and, while they have it, use
/// (activate). They find it by the colliders at and below its object.
class XRInteractable : public Component {
 public:
  Event<XRInteraction> OnFirstHoverEntered, OnLastHoverExited;
  Event<XRInteraction> OnSelectEntered, OnSelectExited;
  Event<XRInteraction> OnFirstSelectEntered, OnLastSelectExited;
  Event<XRInteraction> OnActivated, OnDeactivated;

  bool IsHovered() const { return !hovering_.empty(); }
  bool IsSelected() const { return !selecting_.empty(); }

 protected:
  void WhenDisabled() override;
  /// Before the events tell of it. The holder is the hand that took it last, or none.
  virtual void WhenHolderChanged(XRInteractor* /*holder*/) {}

 private:
  friend class XRInteractor;
  void EnterHover(const XRInteraction& interaction);
  void ExitHover(const XRInteraction& interaction);
  void EnterSelect(const XRInteraction& interaction);
  void ExitSelect(const XRInteraction& interaction);

  std::vector<Ref<XRInteractor>> hovering_, selecting_;
};
BOOST_DESCRIBE_STRUCT(XRInteractable, (),
                      (OnFirstHoverEntered, OnLastHoverExited, OnSelectEntered, OnSelectExited,
                       OnFirstSelectEntered, OnLastSelectExited, OnActivated, OnDeactivated))

/// Goes with the hand that holds it, as it was taken. Its body is kinematic meanwhile.
class XRGrabInteractable : public XRInteractable {
 protected:
  void WhenHolderChanged(XRInteractor* holder) override;
  void EachFrameLate() override;

 private:
  Ref<XRInteractor> holder_;
  Pose inHand_;
  Ref<Rigidbody> stilledBody_;
};
BOOST_DESCRIBE_STRUCT(XRGrabInteractable, (XRInteractable), ())

/// Base of a hand's way to reach things. The XRController at or above its object says when it takes
/// and uses them. Switched off, it lets go.
class XRInteractor : public Component {
 public:
  LayerMask layers = LayerMask::all;

  bool HasSelection() const { return static_cast<bool>(selected_); }

 protected:
  /// What it could take now, or none.
  virtual XRInteractable* FindTarget() = 0;

  void EachFrame() override;
  void WhenDisabled() override;

 private:
  friend class XRInteractable;
  void Hover(Ref<XRInteractable> target, bool isCanceled = false);
  void Select(Ref<XRInteractable> target, bool isCanceled = false);

  Ref<XRInteractable> hovered_, selected_;
  bool wasSelecting_ = false;
  bool wasActivating_ = false;
};
BOOST_DESCRIBE_STRUCT(XRInteractor, (), (layers))

/// Reaches the nearest thing that the hand touches.
class XRDirectInteractor : public XRInteractor {
 public:
  float radius = 0.1f;  // metres

 protected:
  XRInteractable* FindTarget() override;
};
BOOST_DESCRIBE_STRUCT(XRDirectInteractor, (XRInteractor), (radius))

/// Reaches what the hand points at.
class XRRayInteractor : public XRInteractor {
 public:
  float maxDistance = 30;  // metres

  /// Where the ray met something in this frame, or ran out.
  Vector3 EndPoint() const;

 protected:
  XRInteractable* FindTarget() override;

 private:
  float length_ = 0;
};
BOOST_DESCRIBE_STRUCT(XRRayInteractor, (XRInteractor), (maxDistance))

/// Shows the ray of its object's XRRayInteractor by the LineRenderer there, while it is enabled; or
/// that of its RayPointer, while that meets something to press, at which the hand also feels a
/// tick. To a giant it looks as wide as to others.
class XRLineVisual : public Component {
 protected:
  void WhenEnabled() override;
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  void Show(std::vector<Vector3> points);

  Ref<LineRenderer> line_;
  float scale_ = 1;  // that its width has
};

}  // namespace engine

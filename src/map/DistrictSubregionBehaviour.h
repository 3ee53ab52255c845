#pragma once
#include <vector>

#include "engine/scene/Types.h"
#include "engine/ui/PointerEvent.h"

namespace zevrin::map {

class DistrictBehaviour;

/// A group of plots that its district, somewhere above it, sells as a whole. Knows whether all of
/// them are free, and marks them when it is chosen.
class DistrictSubregionBehaviour : public engine::Component,
                                   public engine::HoverHandler,
                                   public engine::PressHandler,
                                   public engine::Weighty {
 public:
  int id = 0;  // within its district
  // After its district has been loaded, if that sells wholesale.
  engine::Event<> onSubregionAvailable;
  engine::Event<> onSubregionUnavailable;
  std::vector<engine::Vector3> availableParcels;  // a place in the world for each plot

  engine::Ref<DistrictBehaviour> District() const;
  bool IsWholesaleAvailable() const { return isWholesaleAvailable_; }
  bool CheckSubregionAvailability() const;

  void ToggleAvailableParcels();
  void SelectAvailableParcels();
  void DeselectAvailableParcels();

  void OnPointerEnter(const engine::PointerEvent& event) override;
  void OnPointerMove(const engine::PointerEvent& event) override;
  void OnPointerExit(const engine::PointerEvent& event) override;
  void OnPointerDown(const engine::PointerEvent& event) override;
  void OnPointerUp(const engine::PointerEvent& event) override;
  bool MustBeSeen() const override { return true; }  // a tap puts a plot into the cart

 protected:
  void WhenCreated() override;

 private:
  void OnDistrictMapUpdated();
  bool IsTap(const engine::PointerEvent& release) const;
  void OnPointerClick(const engine::PointerEvent& event);
  void TellHost(const char* event) const;

  bool selected_ = false;
  std::vector<engine::Ref<engine::SceneObject>> selectedBoxes_;
  bool isWholesaleAvailable_ = false;
  bool pointerDown_ = false;
  double pointerDownTime_ = 0;
  double lastClickTime_ = -1;
  engine::Vector2 lastPointerDownPosition_;
};
BOOST_DESCRIBE_STRUCT(DistrictSubregionBehaviour, (),
                      (id, onSubregionAvailable, onSubregionUnavailable, availableParcels,
                       IsWholesaleAvailable, CheckSubregionAvailability, ToggleAvailableParcels,
                       SelectAvailableParcels, DeselectAvailableParcels))

}  // namespace zevrin::map

#pragma once
#include "engine/scene/Transform.h"
#include "engine/scene/Types.h"
#include "map/Parcel.h"

namespace zevrin::map {

/// A small card at the plot that the mouse rests on. Its buttons tell the host page of that plot.
class PillUIController : public engine::Component {
 public:
  inline static engine::Ref<PillUIController> instance;

  engine::Ref<engine::Transform> pillRootTransform;
  bool active = true;  // whether it follows at all
  Parcel parcelData;
  engine::Event<bool> OnEnableAndStatusIsFree;  // whether the person could buy the plot

  void SetActive(int value) { active = value > 0; }
  void SetPillPosition(const engine::Vector3& position);
  void HidePill();

  void ShowInfo();
  void AddFavorite();

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(PillUIController, (),
                      (pillRootTransform, active, OnEnableAndStatusIsFree, SetActive, HidePill,
                       ShowInfo, AddFavorite))

}  // namespace zevrin::map

#pragma once
#include "engine/core/Ref.h"
#include "engine/math/Vector.h"

namespace zevrin::map {

class DistrictSubregionBehaviour;

/// Decides what it means to point at a subregion. Without one it means nothing.
class SubregionPicker {
 public:
  inline static engine::Ref<SubregionPicker> instance;

  virtual void OnPointerEnterSubregion(DistrictSubregionBehaviour& subregion) = 0;
  virtual void OnPointerMoveSubregion(DistrictSubregionBehaviour& subregion) = 0;
  virtual void OnPointerExitSubregion(DistrictSubregionBehaviour& subregion) = 0;
  /// With the place on the screen.
  virtual void OnPointerClickSubregion(const engine::Vector3& position,
                                       DistrictSubregionBehaviour& subregion) = 0;

 protected:
  ~SubregionPicker() = default;
};

}  // namespace zevrin::map

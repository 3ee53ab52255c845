#pragma once
#include <optional>
#include <vector>

#include "engine/json/MathForms.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Listed.h"

namespace engine {

/// Base of an effect's settings. Its fields are optional: what is not set is left to other volumes.
class VolumeComponent : public Asset {};

/// Settings of several effects.
class VolumeProfile : public Asset {
 public:
  std::vector<Ref<VolumeComponent>> components;
};
BOOST_DESCRIBE_STRUCT(VolumeProfile, (), (components))

/// Lets a profile count for cameras: everywhere, or in a box around its object.
class Volume : public Listed<Volume> {
 public:
  Ref<VolumeProfile> sharedProfile;
  bool isGlobal = true;
  Vector3 size = Vector3::one;  // of the box
  float blendDistance = 0;      // metres around the box, over which it fades
  float weight = 1;
  int priority = 0;  // higher ones are blended over lower ones

  /// What all volumes make of an effect's settings at a place. `T::Values` holds their defaults,
  /// and `T::BlendInto(values, share)` moves these towards what one component sets.
  template <class T>
  static typename T::Values BlendedAt(const Vector3& place) {
    typename T::Values values;
    for (const auto& [component, share] : CountingAt(place)) {
      if (const auto* own = dynamic_cast<const T*>(component)) own->BlendInto(values, share);
    }
    return values;
  }

 private:
  static std::vector<std::pair<const VolumeComponent*, float>> CountingAt(const Vector3& place);
  float ShareAt(const Vector3& place) const;
};
BOOST_DESCRIBE_STRUCT(Volume, (), (sharedProfile, isGlobal, size, blendDistance, weight, priority))

}  // namespace engine

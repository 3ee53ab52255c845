#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"

namespace zevrin::player {

/// Implemented by a component of a ground that pawns move on in a way of its own.
class IGroundSurface {
 public:
  virtual ~IGroundSurface() = default;

  /// 0: as usual; 1: no slope holds, and speeds change by hardly more than 1 m/s in a second.
  virtual float GetSlipperiness() const = 0;
  /// The share of their speed that pawns keep.
  virtual float GetSpeedModificator() const = 0;
};

class GroundSurface : public engine::Component, public IGroundSurface {
 public:
  float slipperiness = 0;
  float speedModificator = 1;

  float GetSlipperiness() const override { return slipperiness; }
  float GetSpeedModificator() const override { return speedModificator; }
};
BOOST_DESCRIBE_STRUCT(GroundSurface, (), (slipperiness, speedModificator))

}  // namespace zevrin::player

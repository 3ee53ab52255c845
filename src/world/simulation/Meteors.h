#pragma once
#include "engine/scene/Transform.h"
#include "engine/scene/Types.h"

namespace zevrin::world::simulation {

/// Lets its children fly apart and tumble, the inner ones farthest.
class ExplosingMeteor : public engine::Component {
 public:
  float T = 0;              // how far it has burst, 0 to 1: the scene sets it
  float Distance = 0;       // that a piece flies which began a metre from the middle
  float RotationScale = 0;  // 0: they don't tumble

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  struct Piece {
    engine::Ref<engine::Transform> transform;
    engine::Vector3 start;
    engine::Quaternion end;
  };
  std::vector<Piece> pieces_;
};
BOOST_DESCRIBE_STRUCT(ExplosingMeteor, (), (T, Distance, RotationScale))

/// Goes along with an origin, a metre farther from it than at the start.
class MeteorPiece : public engine::Component {
 public:
  engine::Ref<engine::Transform> explosionOrigin;

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Vector3 fromOrigin_;
};
BOOST_DESCRIBE_STRUCT(MeteorPiece, (), (explosionOrigin))

}  // namespace zevrin::world::simulation

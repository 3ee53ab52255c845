#pragma once
#include "avatar/RpmHandDriver.h"
#include "rooms/QuellinBehaviour.h"

namespace zevrin::rooms {

/// Lets others see a tracked hand of a player move, joint by joint, in an octet for each number.
/// Unless its scene says which hand that is, it is switched off until it is told.
class RPMHandDriverNetSync : public QuellinBehaviour {
 public:
  engine::Ref<avatar::RpmHandDriver> handDriver;

  void SetHandDriver(engine::Ref<avatar::RpmHandDriver> driver);

  void OnSerialize(Bytes& data) override;
  void OnDeserialize(const Bytes& data) override;

 protected:
  void EachFrameLate() override;

 private:
  struct Joint {
    engine::Pose* pose;
    engine::Vector3 place;  // while the hand is not tracked
  };
  /// Those that replicate, in order: the ones that the model has.
  std::vector<Joint> Joints();
  void SetTracked(bool isTracked);

  bool handTrackingEnabled_ = false;  // by what arrives
};
BOOST_DESCRIBE_STRUCT(RPMHandDriverNetSync, (), (handDriver, SetHandDriver))

}  // namespace zevrin::rooms

#pragma once
#include "avatar/HandAnim.h"
#include "rooms/QuellinBehaviour.h"

namespace zevrin::rooms {

/// Lets others see what a player's hand does with its controller. Belongs beside the HandAnim.
class HandAnimNetSync : public QuellinBehaviour {
 public:
  void OnSerialize(Bytes& data) override;
  void OnDeserialize(const Bytes& data) override;
};
BOOST_DESCRIBE_STRUCT(HandAnimNetSync, (), ())

/// Its predecessor does nothing any more; there are scenes that name it.
class PhotonHandAnimSync : public engine::Component {};
BOOST_DESCRIBE_STRUCT(PhotonHandAnimSync, (), ())

}  // namespace zevrin::rooms

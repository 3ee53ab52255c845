#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "engine/scene/Component.h"
#include "engine/scene/Event.h"
#include "voice/ZevAgoraSingleVideoManager.h"

namespace zevrin::app {

/// Tells whether the player may show something on the space's stage: if there is one, and nobody
/// else on it. In a meetup that also takes a right, public rooms know none. Only a moderator may be
/// seen and heard in all rooms of a space: nobody else there could put him out.
class StageRight : public engine::Component {
 public:
  engine::Ref<voice::ZevAgoraSingleVideoManager> stage;
  engine::Ref<voice::ZevAgoraSingleVideoManager> allStages;  // in all rooms of the space
  engine::Event<bool> OnAllowed, OnAllowedOnAll;
  engine::Event<> OnRightToAllEnded;

  void SayThatItIsTaken();

 protected:
  void EachFrame() override;

 private:
  bool HasRight() const;
  bool HasRightToAll() const;
  bool HasStage();

  std::optional<bool> isAllowed_, isAllowedOnAll_;
  bool hadRightToAll_ = false;
  bool hasStage_ = false;
  double nextLook_ = 0;
};
BOOST_DESCRIBE_STRUCT(StageRight, (),
                      (stage, allStages, OnAllowed, OnAllowedOnAll, OnRightToAllEnded,
                       SayThatItIsTaken))

}  // namespace zevrin::app

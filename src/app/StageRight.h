#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "engine/scene/Component.h"
#include "engine/scene/Event.h"
#include "voice/ZevAgoraSingleVideoManager.h"

namespace zevrin::app {

/// Tells whether the player may show something on the space's stage: if there is one, and nobody
/// else on it. In a meetup that also takes a right, public rooms know none.
class StageRight : public engine::Component {
 public:
  engine::Ref<voice::ZevAgoraSingleVideoManager> stage;
  engine::Event<bool> OnAllowed;

  void SayThatItIsTaken();

 protected:
  void EachFrame() override;

 private:
  bool HasRight() const;
  bool HasStage();

  std::optional<bool> isAllowed_;
  bool hasStage_ = false;
  double nextLook_ = 0;
};
BOOST_DESCRIBE_STRUCT(StageRight, (), (stage, OnAllowed, SayThatItIsTaken))

}  // namespace zevrin::app

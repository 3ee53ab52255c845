#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/physics/Contacts.h"
#include "engine/scene/Component.h"

namespace zevrin::voice {

class AgoraSpatialSpeaker;

/// A place whose trigger keeps voices in: who stands in it hears only those who do so too.
class ZevAgoraSpatialChatZone : public engine::Component, public engine::TriggerListener {
 public:
  void EachStepInTrigger(engine::Collider& other) override;

 protected:
  void WhenEnabled() override;

 private:
  using Speakers = std::vector<engine::Ref<AgoraSpatialSpeaker>>;

  engine::Routine Watch();
  void Compare();

  engine::RunningRoutine watching_;
  Speakers speakers_;  // seen since the last look
  Speakers oldSpeakers_;
};
BOOST_DESCRIBE_STRUCT(ZevAgoraSpatialChatZone, (), ())

}  // namespace zevrin::voice

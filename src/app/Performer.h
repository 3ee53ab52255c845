#pragma once
#include <boost/describe/class.hpp>

#include "voice/ZevAgoraManager.h"

namespace zevrin::app {

/// Lets the others hear and see what the command line names for a microphone or a camera, in each
/// space, without a button being pressed.
class Performer : public engine::Component {
 protected:
  void WhenCreated() override;

 private:
  void Perform();

  engine::Ref<voice::ZevAgoraManager> known_;  // it has been told
};
BOOST_DESCRIBE_STRUCT(Performer, (), ())

}  // namespace zevrin::app

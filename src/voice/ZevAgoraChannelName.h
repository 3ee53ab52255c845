#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "voice/ZevAgoraChannelManager.h"

namespace zevrin::voice {

/// Tells the name of the voice channel on its object: at first, and whenever that connects or
/// disconnects.
class ZevAgoraChannelName : public engine::Component {
 public:
  engine::Event<std::string> ChannelNameChangedEvent;

 protected:
  void WhenStarted() override;

 private:
  void Tell();

  engine::Ref<ZevAgoraChannelManager> channel_;
};
BOOST_DESCRIBE_STRUCT(ZevAgoraChannelName, (), (ChannelNameChangedEvent))

}  // namespace zevrin::voice

/*
 * Hands on the manager's own name field, not the connection's, and stays silent where the object
 * has no manager.
 */
#include "voice/ZevAgoraChannelName.h"

namespace zevrin::voice {

void ZevAgoraChannelName::WhenStarted() {
  channel_ = Owner().Get<ZevAgoraChannelManager>();
  if (!channel_) return;
  channel_->onChannelConnected.Add(this, &ZevAgoraChannelName::Tell);
  Tell();
}

void ZevAgoraChannelName::Tell() {
  ChannelNameChangedEvent.Raise(channel_->channelName);
}

}  // namespace zevrin::voice

/*
 * Ties a video manager to one channel at a time and turns that channel's events into calls that
 * subclasses answer with surfaces. SetChannel() moves the four subscriptions from the old channel
 * to the new one, and WhenDisabled() uses it with none. People go when they leave or the
 * connection ends, while received statistics can both add and remove them.
 */
#include "voice/BaseVideoManager.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::voice {

void BaseVideoManager::SetChannel(engine::Ref<ZevAgoraChannelManager> channel) {
  // The surfaces go first, while Channel() still gives the old channel to an override that asks.
  // Removing before adding also means that setting the same channel again leaves each handler
  // subscribed once.
  if (auto* old = channel_.Get()) {
    DisableVideoSurface();
    old->onChangeVideoPublishingState.Remove(this, &BaseVideoManager::OnVideoPublished);
    old->onRemoteVideoStateChanged.Remove(this, &BaseVideoManager::OnRemoteVideoState);
    old->onChannelConnected.Remove(this, &BaseVideoManager::OnConnected);
    old->onUserLeftChannel.Remove(this, &BaseVideoManager::RemoveUserVideoSurface);
  }
  channel_ = channel;
  if (!channel) return;
  channel->onChangeVideoPublishingState.Add(this, &BaseVideoManager::OnVideoPublished);
  channel->onRemoteVideoStateChanged.Add(this, &BaseVideoManager::OnRemoteVideoState);
  channel->onChannelConnected.Add(this, &BaseVideoManager::OnConnected);
  channel->onUserLeftChannel.Add(this, &BaseVideoManager::RemoveUserVideoSurface);
}

void BaseVideoManager::OnRemoteVideoStats(const rtc::RtcConnection& connection,
                                          const rtc::RemoteVideoStats& stats) {
  if (!channel_ || connection.channelId != channel_->channelName) {
    return engine::LogError(
        engine::Format("Statistics of {0} for {1} came to another channel's view",
                       connection.channelId, stats.uid),
        this);
  }
  // Somebody counts as seen only while his object is active and bears his uid as its name, so
  // whoever sets up a surface has to name it so. With uid 42, a bitrate of 0 removes an active
  // object "42", and a bitrate of 300 sets one up if there is none.
  const bool isSeen = std::ranges::any_of(GetUserVideos(), [&](const auto* object) {
    return object->IsActive() && object->name == std::to_string(stats.uid);
  });
  if (isSeen && stats.receivedBitrate == 0) RemoveUserVideoSurface(stats.uid);
  if (!isSeen && stats.receivedBitrate > 0) {
    SetupVideoSurfaceForUser(stats.uid, rtc::VIDEO_SOURCE_REMOTE);
  }
}

void BaseVideoManager::OnConnected(bool isConnected) {
  if (!isConnected) return DisableVideoSurface();
  // HasJustCome() compares this with the current frame, so it is true only until the frame ends.
  came_ = engine::Clock::Frame();
}

}  // namespace zevrin::voice

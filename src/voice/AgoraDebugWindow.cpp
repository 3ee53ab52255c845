/*
 * Draws a window about the voice channels, built anew in each call from the state of the given
 * AgoraMainBehaviour. Draw sets up the frame, the traffic and the devices, then calls DrawChannel
 * for each own channel inside a scroll view. Between calls it keeps only the window's place, the
 * scroll position and which channels are unfolded.
 */
#include "voice/AgoraDebugWindow.h"

#include "engine/text/Enumeration.h"
#include "engine/text/Format.h"
#include "engine/ui/Gui.h"
#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {

using engine::Format, engine::Gui;

namespace {

constexpr int kWindow = 0x766f6963;  // the number by which it is dragged

std::string WishesOf(const ZevAgoraChannelManager& channel) {
  const bool audio = channel.WantsToPublishAudio(), video = channel.WantsToPublishVideo();
  std::string wishes = audio || video ? "WantsToPublish " : " NotPublishing ";
  // "Muted" means wanted but not being sent at the moment; a kind that isn't wanted is not named
  // at all.
  if (audio) wishes += channel.IsPublishingAudio() ? "[Audio] " : "[Audio Muted] ";
  if (video) wishes += channel.IsPublishingVideo() ? "[Video] " : "[Video Muted] ";
  return wishes + Format("{0}", channel.ClientRole());
}

}  // namespace

void AgoraDebugWindow::Draw(const AgoraMainBehaviour& owner) {
  constexpr float kHeader = 30, kMargin = 10;
  // The returned place is stored and passed in again next time; without that, dragging would have
  // no lasting effect.
  place_ = Gui::Window(kWindow, place_, "Agora Debug Info", [&] {
    Gui::DragWindow({0, 0, place_.width, kHeader});
    Gui::Text(Format("Up:{0:F0} kbit, down:{1:F0} kbit", owner.upBps / 1024, owner.downBps / 1024));
    const auto& devices = *owner.devicesManager();
    Gui::Text(devices.AudioDevices.currentName + " " + devices.VideoDevices.currentName);
    const engine::Vector2 room{place_.width - 2 * kMargin, 200};
    scrolled_ = Gui::ScrollView(scrolled_, room, [&] {
      for (const auto* channel : owner.OwnChannels()) DrawChannel(owner, *channel);
    });
  });
}

void AgoraDebugWindow::DrawChannel(const AgoraMainBehaviour& owner,
                                   const ZevAgoraChannelManager& channel) {
  // A channel seen for the first time gets an entry here that is false, so it starts folded.
  bool& isOpen = isOpen_[channel.channelName];
  const std::string title =
      Format("{0} {1} [{2}] {3} users{4}", isOpen ? "▼" : "►", channel.channelName,
             channel.InChannel() ? "Connected" : "Not Connected", channel.RemoteUsers().size() + 1,
             channel.IsBroadcastingChannel() ? " BROADCASTER " : "");
  // The title was built before the click, so the list opens at once while the arrow turns on the
  // next draw. The count in it adds the player: 3 remote users show as 4.
  if (Gui::Button(title, {.alignment = engine::Alignment::MiddleLeft})) isOpen = !isOpen;
  if (!isOpen) return;
  const auto stats = owner.VideoStats().find(channel.Connection());
  if (stats != owner.VideoStats().end()) {
    for (const auto& [uid, video] : stats->second) {
      Gui::Text(Format(" receiving {0} video: {1}x{2} {3}Kbps {4}ms", uid, video.width,
                       video.height, video.receivedBitrate, video.delay));
    }
  }
  Gui::Text(Format("   * {0} [YOU] {1}", channel.Connection().localUid, WishesOf(channel)));
  const auto* engine = AgoraMainBehaviour::RtcEngine();
  // This is the state of the player's own connection, asked once, so the same value stands beside
  // every remote user below.
  const auto state = engine ? engine->GetConnectionStateEx(channel.Connection())
                            : rtc::CONNECTION_STATE_DISCONNECTED;
  for (const auto& [uid, user] : channel.RemoteUsers()) {
    Gui::Text(Format("   * {0} {1}", uid, state));
  }
}

}  // namespace zevrin::voice

/*
 * Shares one surface between the player, who is uid 0, and the others, kept in others_ in the
 * order they came. Setting up and removing surfaces changes that list and picks who is shown;
 * EachFrame then looks whether the manager in overruledBy takes the surface or gives it back. The
 * channel has to be set first, since uids are compared through it.
 */
#include "voice/ZevAgoraSingleVideoManager.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::voice {

void ZevAgoraSingleVideoManager::WhenEnabled() {
  SetChannel(Owner().Get<ZevAgoraChannelManager>());
}

bool ZevAgoraSingleVideoManager::IsThere() {
  if (!videoSurface) videoSurface = VideoSurface::FindInScenes();
  return videoSurface != nullptr;
}

/// Of two who begin at the same moment, all must let the same one be seen.
bool ZevAgoraSingleVideoManager::ComesBeforePlayer(std::uint32_t other) const {
  // The lower uid wins, which comes out alike on both sides: with 7 here and 3 there, 3 < 7 makes
  // the player give way, while over there 7 < 3 is false.
  return other < Channel()->Connection().localUid;
}

void ZevAgoraSingleVideoManager::GiveUp() {
  SetStreaming(false);
  if (!Channel()->videoStreamingAllowed) return;
  engine::LogInfo("[ZevSingleVideoManager] Somebody else is seen in place of the player");
  Channel()->AllowVideoStreaming(false);
}

bool ZevAgoraSingleVideoManager::IsOverruled() const {
  return overruledBy && (overruledBy->IsStreaming() || !overruledBy->others_.empty());
}

void ZevAgoraSingleVideoManager::EachFrame() {
  if (IsStreaming() && IsTakenElsewhere()) GiveUp();
  // The exchange keeps the new state and hands out the old one, so this is true just in the frame
  // in which overruling ends.
  const bool isOver = std::exchange(wasOverruled_, IsOverruled()) && !wasOverruled_;
  if (isOver && !others_.empty()) ShowOther();
}

VideoSurface* ZevAgoraSingleVideoManager::ShowOther() {
  if (IsOverruled()) return nullptr;
  // others_ must not be empty here; the callers see to that.
  return Show(giveAwayStream ? others_.back() : others_.front(), rtc::VIDEO_SOURCE_REMOTE);
}

VideoSurface* ZevAgoraSingleVideoManager::SetupVideoSurfaceForUser(std::uint32_t uid,
                                                                   rtc::VIDEO_SOURCE_TYPE source) {
  IsThere();
  const auto isBefore = [&](std::uint32_t other) { return ComesBeforePlayer(other); };
  if (uid != 0) {
    if (std::ranges::count(others_, uid) == 0) others_.push_back(uid);
    // He stays in others_ all the same, so he can be shown once the player ends.
    if (IsStreaming() && !giveAwayStream && !isBefore(uid)) return nullptr;
    if (IsStreaming() || HasJustCome()) GiveUp();
    return ShowOther();
  }
  if ((!giveAwayStream && std::ranges::any_of(others_, isBefore)) || IsTakenElsewhere()) {
    GiveUp();
    return nullptr;
  }
  SetStreaming(true);
  return Show(uid, source);
}

bool ZevAgoraSingleVideoManager::RemoveUserVideoSurface(std::uint32_t uid) {
  // Also when he isn't the one seen, or he would be shown later although he has left.
  std::erase(others_, uid);
  if (!videoSurface || videoSurface->Uid() != uid) return false;
  if (others_.empty()) {
    OneVideoView::DisableVideoSurface();
  } else {
    ShowOther();
  }
  return true;
}

void ZevAgoraSingleVideoManager::DisableVideoSurface() {
  others_.clear();
  OneVideoView::DisableVideoSurface();
}

void ZevAgoraSingleVideoManager::OnVideoPublished(bool isPublishing) {
  if (isPublishing) return;  // the channel says what
  SetStreaming(false);
  RemoveUserVideoSurface(0);
}

}  // namespace zevrin::voice

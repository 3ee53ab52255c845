#pragma once
#include "voice/OneVideoView.h"

namespace zevrin::voice {

/// The stage of the channel beside it: one surface, for one streamer at a time. Whoever comes first
/// is seen until he ends, and then the next; or else each gives it away to whoever comes after him.
class ZevAgoraSingleVideoManager : public OneVideoView {
 public:
  bool giveAwayStream = false;
  /// Another channel's, on the same surface: whoever shows something there is seen in place of
  /// those here.
  engine::Ref<ZevAgoraSingleVideoManager> overruledBy;

  /// Whether the player has to wait until somebody else has left it.
  bool IsTaken() const { return (!giveAwayStream && !others_.empty()) || IsTakenElsewhere(); }
  /// Whether there is a surface at all. It is looked for until there is.
  bool IsThere();

  VideoSurface* SetupVideoSurfaceForUser(std::uint32_t uid, rtc::VIDEO_SOURCE_TYPE source) override;
  bool RemoveUserVideoSurface(std::uint32_t uid) override;
  void DisableVideoSurface() override;

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void OnVideoPublished(bool isPublishing) override;

 private:
  bool ComesBeforePlayer(std::uint32_t other) const;
  void GiveUp();
  VideoSurface* ShowOther();
  bool IsOverruled() const;
  bool IsTakenElsewhere() const { return overruledBy && overruledBy->IsTaken(); }

  std::vector<std::uint32_t> others_;  // who show something, first the one who came first
  bool wasOverruled_ = false;
};
BOOST_DESCRIBE_STRUCT(ZevAgoraSingleVideoManager, (OneVideoView), (giveAwayStream, overruledBy))

}  // namespace zevrin::voice

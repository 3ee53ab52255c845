#pragma once
#include <map>
#include <string>

#include "engine/math/Shapes.h"

namespace zevrin::voice {

class AgoraMainBehaviour;
class ZevAgoraChannelManager;

/// Shows developers which voice channels there are, who is in them, and what the player sends
/// there.
class AgoraDebugWindow {
 public:
  /// In each frame in which it is to be seen.
  void Draw(const AgoraMainBehaviour& owner);

 private:
  void DrawChannel(const AgoraMainBehaviour& owner, const ZevAgoraChannelManager& channel);

  engine::Rect place_{10, 10, 500, 200};
  float scrolled_ = 0;
  std::map<std::string, bool> isOpen_;  // by channel
};

}  // namespace zevrin::voice

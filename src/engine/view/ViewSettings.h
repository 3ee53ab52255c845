#pragma once
#include <string>
#include <string_view>

namespace engine {

/// How much effort goes into the picture, and how the window shows it. For the whole program.
class ViewSettings {
 public:
  /// Each adds to those before it.
  enum Quality { kPlain, kShadows, kSmoothEdges };

  /// The best at first. A level that there isn't counts as the nearest.
  static int QualityLevel();
  static void SetQualityLevel(int level);

  /// The window shows only every so many frames; all else goes on in each. 0 counts as 1.
  static int RenderInterval();
  static void SetRenderInterval(int frames);

  /// How many refreshes of the display each picture waits for: 1 at first, 0 for none.
  static int VSyncCount();
  static void SetVSyncCount(int count);

  /// Seconds. With any other than kNeverSleep, which it is at first, the desktop decides.
  static constexpr int kNeverSleep = -1;
  static int SleepTimeout();
  static void SetSleepTimeout(int seconds);

  /// Keywords that count for every material beside its own.
  static bool HasKeyword(std::string_view keyword);
  static void SetKeyword(const std::string& keyword, bool on);
  static void ClearKeywords();

  /// Whether surfaces can read how far away things are. Only render passes can.
  static constexpr bool kSupportsDepthTexture = false;
};

}  // namespace engine

#pragma once
#include <string>

#include "engine/media/VideoDevices.h"
#include "engine/platform/Files.h"

namespace zevrin::voice::rtc {

inline constexpr engine::Color32 kRed{250, 0, 0, 255}, kGreen{0, 250, 0, 255},
    kBlue{0, 0, 250, 255};

/// One colour above, blue below.
inline engine::Picture Flag(engine::Color32 above) {
  engine::Picture picture{160, 90, std::vector<engine::Color32>(160 * 90, kBlue)};
  std::fill(picture.pixels.begin() + 160 * 45, picture.pixels.end(), above);
  return picture;
}

/// Makes this machine's camera see a red flag, and its screen show a green one.
inline void ShowFlags(const std::string& folder) {
  engine::WriteFile(folder + "/camera.png", engine::WritePng(Flag(kRed)));
  engine::WriteFile(folder + "/screen.png", engine::WritePng(Flag(kGreen)));
  engine::VideoDevices::AddStandIn("Camera", folder + "/camera.png");
  engine::VideoDevices::SetScreen(folder + "/screen.png");
}

/// Which of the two a picture shows.
inline std::string ShownBy(const engine::Picture* picture) {
  if (!picture || picture->pixels.empty()) return "nothing";
  const engine::Color32 above = picture->pixels.back(), below = picture->pixels.front();
  if (below.b < 200) return "upside down";
  return above.r > 200 ? "camera" : above.g > 200 ? "screen" : "?";
}

}  // namespace zevrin::voice::rtc

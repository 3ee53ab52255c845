#pragma once

namespace engine {

/// For the headset. Whoever wears one that shows the program is turned to it, whichever window has
/// the desktop's focus: Application::HasFocus() answers so.
void SetHeadsetWorn(bool isWorn);

}  // namespace engine

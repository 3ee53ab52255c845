#pragma once
#include <string>

namespace zevrin::games::race {

/// A race time as the backend keeps it: whole milliseconds.
int ToMilliseconds(float seconds);

/// "01:23:45": minutes, seconds and hundredths. Hours are left out.
std::string RaceTimeText(int milliseconds);

}  // namespace zevrin::games::race

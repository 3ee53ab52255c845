#pragma once

namespace quellin::cloud {

/// Writes the preferences, for what must outlast even a crash. A failure is logged.
void SavePrefs();

}  // namespace quellin::cloud

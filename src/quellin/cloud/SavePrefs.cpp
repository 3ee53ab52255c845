/*
 * Saves the preferences and turns a std::exception from that into a warning, so callers can go on.
 */
#include "quellin/cloud/SavePrefs.h"

#include "quellin/foundation/Log.h"
#include "quellin/foundation/Prefs.h"

namespace quellin::cloud {

void SavePrefs() {
  try {
    Prefs().Save();
  } catch (const std::exception& error) {
    Log::GetLogger("Prefs").Warning(log::Warning::PrefsFailedToSave, {{"exception", error}});
  }
}

}  // namespace quellin::cloud

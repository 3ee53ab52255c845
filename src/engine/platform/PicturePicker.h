#pragma once
#include <string>

#include "engine/loop/Task.h"

namespace engine {

/// Lets the user choose one of his pictures in the desktop's own dialog (zenity or kdialog). Ends
/// with the path of the file, or with "" when he chose none; also, after a warning, where there is
/// no such dialog.
Task<std::string> PickPicture();
/// Whether there is one.
bool CanPickPicture();

/// Whether the user has chosen that file himself in this run. Only such a one may be sent anywhere.
bool WasPicked(const std::string& path);
void NotePicked(const std::string& path);

}  // namespace engine

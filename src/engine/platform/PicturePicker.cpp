/*
 * Runs zenity or kdialog as a child process and takes the chosen path from its output.
 * PickPicture() uses the first that starts, looks once a frame whether it has ended, and notes the
 * path for WasPicked() before handing it over. CanPickPicture() starts nothing: it searches PATH
 * for the same two names, so a new dialog has to be added in both places.
 */
#include "engine/platform/PicturePicker.h"

#include <cstdlib>
#include <filesystem>
#include <memory>
#include <set>
#include <sstream>
#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/platform/ChildProcess.h"
#include "engine/platform/Device.h"

namespace engine {
namespace {

std::unique_ptr<ChildProcess> StartDialog() {
  if (!Device::HasDisplay()) return nullptr;
  const std::string kinds = "*.png *.jpg *.jpeg *.gif *.bmp *.PNG *.JPG *.JPEG";
  const ChildProcess::Start dialogs[] = {
      {.program = "zenity",
       .arguments = {"--file-selection", "--file-filter=" + kinds},
       .readsOutput = true},
      {.program = "kdialog", .arguments = {"--getopenfilename", ".", kinds}, .readsOutput = true}};
  for (const auto& dialog : dialogs) {
    try {
      return std::make_unique<ChildProcess>(dialog);
    } catch (const std::runtime_error&) {
      // This desktop may have the next one.
    }
  }
  return nullptr;
}

std::set<std::string>& PickedPictures() {
  static auto* paths = new std::set<std::string>;
  return *paths;
}

}  // namespace

bool CanPickPicture() {
  const char* path = std::getenv("PATH");
  if (!path || !Device::HasDisplay()) return false;
  std::istringstream folders(path);
  for (std::string folder; std::getline(folders, folder, ':');) {
    for (const char* dialog : {"zenity", "kdialog"}) {
      // With an error code to fill, a folder that can't be read is passed over instead of
      // throwing.
      std::error_code none;
      if (std::filesystem::exists(std::filesystem::path(folder) / dialog, none)) return true;
    }
  }
  return false;
}

bool WasPicked(const std::string& path) {
  // Paths are compared as text: after /a/b.png was picked, /a/./b.png still counts as not picked.
  return PickedPictures().contains(path);
}

void NotePicked(const std::string& path) {
  PickedPictures().insert(path);
}

Task<std::string> PickPicture() {
  const auto dialog = StartDialog();
  if (!dialog) {
    LogWarning(
        "There is no dialog to choose a picture in: it takes a display, and zenity or kdialog");
    co_return "";
  }
  while (!dialog->ExitCode()) co_await NextFrame();
  // Both dialogs end with a code other than 0 when the user cancels.
  if (dialog->ExitCode() != 0) co_return "";
  std::istringstream answer(dialog->ReadOutput().value_or(""));
  std::string path;
  // The answer ends with a newline, which getline() drops.
  std::getline(answer, path);
  NotePicked(path);
  co_return path;
}

}  // namespace engine

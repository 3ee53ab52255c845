/*
 * Turns camera or screen pictures into PNG files. A photo is packed and written in one go at the
 * end of a frame. A recording takes pictures frame by frame, leaves the packing to background work
 * and keeps the futures in order; stopping it waits for them and writes numbered files. Both ask
 * for disk room before a write and book it afterwards.
 */
#include "world/solmare/Capture.h"

#include "engine/core/Console.h"
#include "engine/core/Visit.h"
#include "engine/loop/Background.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/PersonsAct.h"
#include "engine/text/Format.h"
#include "engine/view/View.h"
#include "engine/web/DiskRoom.h"
#include "session/Toast.h"
#include "ui/AppConstants.h"

namespace zevrin::world::solmare {

using namespace engine;
using session::ShowToast;

namespace {

using Encoding = std::shared_future<std::string>;

// A picture waits unpacked for its turn, and takes much memory meanwhile.
constexpr int kMostEncodings = 16;

// No task: the end of a recording waits for it in place. What is dropped counts as ended.
Encoding EncodeScreen() {
  // The picture is moved out when the task runs, so its pixels are freed after packing even if the
  // task lives longer. If the work is given up, the task is destroyed without having run. That
  // makes its future ready with a broken promise, so nobody waits for it forever, but get() then
  // throws.
  const auto work = std::make_shared<std::packaged_task<std::string()>>(
      [picture = View::TakePicture()]() mutable { return WritePng(std::exchange(picture, {})); });
  Encoding encoding = work->get_future();
  Background::Post([work](bool isWanted) { isWanted ? (*work)() : void(); }, IfLeft::IsGivenUp);
  return encoding;
}

bool IsUnderWay(const Encoding& encoding) {
  // Waiting for zero seconds merely asks for the state and doesn't block.
  return encoding.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

}  // namespace

bool IsPhotoAskedFor() {
  static double last = -1;
  const double now = Clock::UnscaledNow();
  // The time is stored only while an act is being handled. If two calls read 12.5, the first finds
  // another value in last and returns true, the second finds 12.5 and returns false.
  return PersonsAct::IsHandled() && std::exchange(last, now) != now;
}

std::string SavePhoto(const Ref<Camera>& camera, bool isAskedFor) {
  constexpr int kMostInVisit = 100;  // that a space takes without being asked
  constexpr float kToRead = 5;       // seconds
  static int taken = 0;
  Visit::Changes(taken);
  // The order of the conditions matters: pictures that were asked for don't raise the count. The
  // 100th unasked one still passes, the 101st throws.
  if (Foreign::Acts() && !isAskedFor && ++taken > kMostInVisit) {
    throw std::runtime_error("The space has taken too many pictures");
  }
  const std::string folder = Folders::Persistent() + "/Screenshots";
  const std::string file = Format("{0}/Screenshot_{1:yyyy-MM-dd_HH-mm-ss}.png", folder,
                                  DateTime(Clock::Utc()).ToLocal());
  try {
    const std::string png = WritePng(camera ? View::TakePicture(*camera) : View::TakePicture());
    DiskRoom::Need(folder, png.size());
    WriteFile(file, png);
    // Reached only if the write hasn't thrown, so a failed file isn't booked.
    DiskRoom::Take(png.size());
  } catch (const std::exception&) {
    ShowToast(ui::NotificationType::Failed, ui::AppConstants::Error);
    throw;
  }
  ShowToast(ui::NotificationType::Success, "photosaved", kToRead, folder);
  return file;
}

Routine WebGLCapture::Photograph() {
  // Asked before the wait, because the act that led here may no longer count as being handled at
  // the end of the frame.
  const bool isAskedFor = IsPhotoAskedFor();
  co_await EndOfFrame();
  LogInfo("📸 Screenshot gespeichert: " + SavePhoto(camera, isAskedFor));
}

void WebGLCapture::StartRecording() {
  // A recording that still runs is ended, and its frames are dropped unsaved.
  recording_.Stop();
  capturedFrames.clear();
  recording_ = StartRoutine(Record());
  LogInfo("🎥 Videoaufnahme gestartet!");
}

Routine WebGLCapture::Record() {
  double due = Clock::Now();
  constexpr int kMost = 3600;
  while (std::ssize(capturedFrames) < std::min(maxFrames, kMost)) {
    co_await EndOfFrame();
    if (Clock::Now() >= due && std::ranges::count_if(capturedFrames, IsUnderWay) < kMostEncodings) {
      capturedFrames.push_back(EncodeScreen());
      // Keeps the beat without catching up. With due at 10.000 and a picture at 10.010, the next
      // is due at 10.033; after a stall until 10.500 it is due at 10.500, not several times in a
      // row.
      due = std::max(due + 1 / frameRate, Clock::Now());
    }
    co_await NextFrame();
  }
  LogInfo(Format("A recording holds no more than {0} frames", maxFrames), this);
}

void WebGLCapture::StopRecording() {
  // No frame may be added while the loop below walks through the list.
  recording_.Stop();
  const std::string folder = Folders::Persistent() + "/VideoFrames";
  std::filesystem::create_directories(folder);
  for (int i = 0; i < std::ssize(capturedFrames); ++i) {
    // Blocks until this frame is packed, so the files follow the order of taking, whichever
    // encoding ends first.
    const std::string& png = capturedFrames[i].get();
    DiskRoom::Need(folder, png.size());
    WriteFile(Format("{0}/Frame_{1:D4}.png", folder, i), png);
    DiskRoom::Take(png.size());
  }
  LogInfo(Format("📹 {0} Frames gespeichert unter: {1}", capturedFrames.size(), folder));
  capturedFrames.clear();
  LogInfo("⏹️ Videoaufnahme gestoppt!");
}

Routine WebGLManager::Decline() {
  co_await EndOfFrame();
  LogInfo("📁 Datei-Speichern ist nur im WebGL-Build verfügbar.");
}

}  // namespace zevrin::world::solmare

#include "engine/media/VideoDevices.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <stdexcept>

#include "engine/media/DesktopSource.h"
#include "engine/media/Film.h"
#include "engine/media/Webcam.h"
#include "engine/scene/Asset.h"

namespace engine {
namespace {

using Opener = std::function<std::shared_ptr<PictureSource>()>;

class StillPicture : public PictureSource {
 public:
  explicit StillPicture(Picture picture)
      : picture_(std::make_shared<const Picture>(std::move(picture))) {}
  std::shared_ptr<const Picture> Take(double) override { return picture_; }

 private:
  std::shared_ptr<const Picture> picture_;
};

/// Shows a film over and over, without its sound.
class LoopingFilm : public PictureSource {
 public:
  explicit LoopingFilm(const std::filesystem::path& file) : film_(file) {}

  // Time counts from the first call. Takes pieces until one lies ahead, which next_ keeps for the
  // next call, and returns the last picture due, or null if there is no new one. With pictures at
  // 0, 0.04 and 0.08 and 0.05 s gone, it returns the second and keeps the third.
  std::shared_ptr<const Picture> Take(double now) override {
    if (!started_) started_ = now;
    std::shared_ptr<const Picture> due;
    for (;;) {
      if (!next_) next_ = film_.Next();
      if (!next_) {
        // Returns after rewinding instead of reading on, so that a film without any piece can't
        // keep this loop running.
        film_.Seek(0);
        started_ = now;
        return due;
      }
      if (next_->time > now - *started_) return due;
      if (!next_->picture.pixels.empty()) {
        due = std::make_shared<const Picture>(std::move(next_->picture));
      }
      next_.reset();
    }
  }

 private:
  Film film_;
  std::optional<double> started_;
  std::optional<Film::Piece> next_;
};

Opener OpenerOf(const std::filesystem::path& file) {
  const std::string ending = file.extension();
  if (ending == ".png" || ending == ".jpg" || ending == ".jpeg") {
    // Read once; all who open it share the one source.
    return [source = std::make_shared<StillPicture>(ReadPicture(Assets::ReadFile(file)))] {
      return source;
    };
  }
  // Opened only to let a bad file throw here. Each opening below gets a film of its own, with its
  // own position.
  const Film readable(file);
  return [file] { return std::make_shared<LoopingFilm>(file); };
}

struct Cameras {
  std::vector<std::pair<VideoDevice, Opener>> standIns;
  Opener screen = [] { return std::make_shared<DesktopSource>(); };
};

Cameras& TheCameras() {
  static auto* state = new Cameras;
  return *state;
}

}  // namespace

std::vector<VideoDevice> VideoDevices::Cameras() {
  std::vector<VideoDevice> cameras;
  for (const auto& [device, opener] : TheCameras().standIns) cameras.push_back(device);
  std::ranges::move(Webcam::Devices(), std::back_inserter(cameras));
  return cameras;
}

std::shared_ptr<PictureSource> VideoDevices::OpenCamera(const std::string& id) {
  const auto& standIns = TheCameras().standIns;
  for (const auto& [device, open] : standIns) {
    if (device.id == id) return open();
  }
  if (Webcam::IsPluggedIn(id) || standIns.empty()) return std::make_shared<Webcam>(id);
  return standIns.front().second();
}

std::shared_ptr<PictureSource> VideoDevices::OpenScreen() {
  return TheCameras().screen();
}

void VideoDevices::AddStandIn(const std::string& id, const std::filesystem::path& file) {
  // The same id may be added twice: both are listed, and OpenCamera() takes the earlier.
  TheCameras().standIns.emplace_back(VideoDevice{id, id}, OpenerOf(file));
}

void VideoDevices::RemoveStandIn(const std::string& id) {
  // Removes all with that id. Sources that are already open live on with their holders.
  std::erase_if(TheCameras().standIns, [&](const auto& each) { return each.first.id == id; });
}

void VideoDevices::SetScreen(const std::filesystem::path& file) {
  // If the file is bad, OpenerOf() throws before the assignment and the former screen stays.
  TheCameras().screen = OpenerOf(file);
}

}  // namespace engine

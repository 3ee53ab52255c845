#pragma once
#include <span>
#include <string>
#include <vector>

#include "engine/media/VideoDevices.h"

namespace engine {

/// A camera of the system.
class Webcam : public PictureSource {
 public:
  /// Those that are plugged in.
  static std::vector<VideoDevice> Devices();

  /// Doesn't wait for the camera: what is there may still turn out to be none.
  static bool IsPluggedIn(const std::string& id);

  /// The first takes its place if it isn't there.
  explicit Webcam(std::string id) : id_(std::move(id)) {}
  ~Webcam() override;

  std::shared_ptr<const Picture> Take(double now) override;

 private:
  void Open();
  void MapBuffers();
  Picture Read(std::span<const std::uint8_t> octets) const;

  std::string id_;
  int file_ = -1;
  int width_ = 0;
  int height_ = 0;
  int rowSize_ = 0;
  std::vector<std::span<std::uint8_t>> buffers_;  // shared with the camera
};

}  // namespace engine

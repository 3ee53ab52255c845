/*
 * Takes pictures from a camera through Video4Linux without waiting for the next one to be filled.
 * The first Take() opens the device, settles the format, maps buffers shared with the driver and
 * starts the stream. From then on the buffers go round: the driver fills those that are queued,
 * Take() collects the filled ones, turns the newest into a Picture with Read() and queues them
 * again. Failures on the way are thrown.
 */
#include "engine/media/Webcam.h"

#include <fcntl.h>
#include <linux/videodev2.h>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <optional>
#include <stdexcept>

#include "engine/media/Ffmpeg.h"

namespace engine {
namespace {

constexpr int kWidth = 640, kHeight = 360;  // the camera takes what comes closest
constexpr unsigned kBuffers = 3;

template <class Argument>
bool Ask(int file, unsigned long request, Argument& argument) {
  int result;
  do {
    // A signal can break off the call. That is no answer from the camera, so it is asked again.
    result = ::ioctl(file, request, &argument);
  } while (result < 0 && errno == EINTR);
  return result >= 0;
}

std::optional<VideoDevice> Describe(const std::string& id) {
  const int file = ::open(id.c_str(), O_RDWR | O_NONBLOCK);
  if (file < 0) return std::nullopt;
  v4l2_capability able{};
  const bool answers = Ask(file, VIDIOC_QUERYCAP, able);
  ::close(file);
  constexpr unsigned kNeeded = V4L2_CAP_VIDEO_CAPTURE | V4L2_CAP_STREAMING;
  // Both bits must be there. A camera may have further nodes, for metadata, that capture no
  // pictures.
  if (!answers || (able.device_caps & kNeeded) != kNeeded) return std::nullopt;
  return VideoDevice{id, reinterpret_cast<const char*>(able.card)};
}

v4l2_buffer BufferOfCamera(unsigned index = 0) {
  v4l2_buffer buffer{};
  buffer.type = V4L2_BUF_TYPE_VIDEO_CAPTURE;
  buffer.memory = V4L2_MEMORY_MMAP;
  buffer.index = index;
  return buffer;
}

}  // namespace

std::vector<VideoDevice> Webcam::Devices() {
  std::vector<std::string> ids;
  std::error_code none;
  for (const auto& entry : std::filesystem::directory_iterator("/dev", none)) {
    if (entry.path().filename().string().starts_with("video")) ids.push_back(entry.path());
  }
  // The folder is listed in no certain order, and Open() falls back on the first. Sorted as text,
  // video10 comes before video2.
  std::ranges::sort(ids);
  std::vector<VideoDevice> devices;
  for (const auto& id : ids) {
    if (auto device = Describe(id)) devices.push_back(std::move(*device));
  }
  return devices;
}

bool Webcam::IsPluggedIn(const std::string& id) {
  std::error_code none;
  return !id.empty() && std::filesystem::exists(id, none);
}

Webcam::~Webcam() {
  for (const auto& buffer : buffers_) ::munmap(buffer.data(), buffer.size());
  if (file_ >= 0) ::close(file_);
}

void Webcam::Open() {
  if (!IsPluggedIn(id_) || !Describe(id_)) {
    const auto devices = Devices();  // which may take a while, too
    if (devices.empty()) throw std::runtime_error("There is no camera");
    id_ = devices.front().id;
  }
  // O_NONBLOCK is what lets Take() find nothing and return, where it would otherwise wait in
  // VIDIOC_DQBUF.
  file_ = ::open(id_.c_str(), O_RDWR | O_NONBLOCK);
  if (file_ < 0) throw std::runtime_error("The camera " + id_ + " can't be opened");
  v4l2_format format{};
  format.type = V4L2_BUF_TYPE_VIDEO_CAPTURE;
  format.fmt.pix.width = kWidth;
  format.fmt.pix.height = kHeight;
  format.fmt.pix.pixelformat = V4L2_PIX_FMT_YUYV;  // all of them know it
  format.fmt.pix.field = V4L2_FIELD_ANY;
  // The driver may accept the request and yet put another format or size in its place, so the
  // format is checked and the size read back.
  if (!Ask(file_, VIDIOC_S_FMT, format) || format.fmt.pix.pixelformat != V4L2_PIX_FMT_YUYV) {
    throw std::runtime_error("The camera " + id_ + " is in use, or gives no plain pictures");
  }
  width_ = static_cast<int>(format.fmt.pix.width);
  height_ = static_cast<int>(format.fmt.pix.height);
  rowSize_ = static_cast<int>(format.fmt.pix.bytesperline);
  // The buffers' size depends on the format, so they come after it. The stream starts last, when
  // they are queued to be filled.
  MapBuffers();
  int type = V4L2_BUF_TYPE_VIDEO_CAPTURE;
  if (!Ask(file_, VIDIOC_STREAMON, type)) {
    throw std::runtime_error("The camera " + id_ + " is in use");
  }
}

void Webcam::MapBuffers() {
  v4l2_requestbuffers wanted{};
  wanted.count = kBuffers;
  wanted.type = V4L2_BUF_TYPE_VIDEO_CAPTURE;
  wanted.memory = V4L2_MEMORY_MMAP;
  if (!Ask(file_, VIDIOC_REQBUFS, wanted)) {
    throw std::runtime_error("The camera " + id_ + " is in use");
  }
  // By now the count is what the driver granted, which may differ from kBuffers.
  for (unsigned i = 0; i < wanted.count; ++i) {
    v4l2_buffer buffer = BufferOfCamera(i);
    if (!Ask(file_, VIDIOC_QUERYBUF, buffer)) throw std::runtime_error("The camera fails");
    void* memory =
        ::mmap(nullptr, buffer.length, PROT_READ | PROT_WRITE, MAP_SHARED, file_, buffer.m.offset);
    if (memory == MAP_FAILED) throw std::bad_alloc();
    buffers_.emplace_back(static_cast<std::uint8_t*>(memory), buffer.length);
    Ask(file_, VIDIOC_QBUF, buffer);
  }
}

std::shared_ptr<const Picture> Webcam::Take(double) {
  if (file_ < 0) Open();
  std::optional<v4l2_buffer> newest;
  for (v4l2_buffer filled = BufferOfCamera(); Ask(file_, VIDIOC_DQBUF, filled);) {
    if (newest) Ask(file_, VIDIOC_QBUF, *newest);
    newest = filled;
  }
  // The loop ends only on a refused VIDIOC_DQBUF, so errno comes from that call. EAGAIN means that
  // nothing more is filled yet.
  if (errno != EAGAIN) throw std::runtime_error("The camera " + id_ + " has gone");
  if (!newest) return nullptr;
  auto picture = std::make_shared<const Picture>(Read(buffers_.at(newest->index)));
  // Queued before Read(), the buffer could be written anew while it is being converted.
  Ask(file_, VIDIOC_QBUF, *newest);
  return picture;
}

Picture Webcam::Read(std::span<const std::uint8_t> octets) const {
  // A dot takes two octets, so 640 x 360 needs at least 1280 * 360 = 460,800. A shorter buffer
  // gives an empty picture instead of a read past its end.
  if (octets.size() < std::size_t(rowSize_) * height_) return {};
  const std::uint8_t* const planes[4] = {octets.data()};
  const int rowSizes[4] = {rowSize_};
  return PictureConverter().Read({AV_PIX_FMT_YUYV422, width_, height_, planes, rowSizes});
}

}  // namespace engine

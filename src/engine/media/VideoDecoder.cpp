/*
 * Unpacks VP8 packets with FFmpeg, one a call, and converts each frame into a Picture. The codec
 * context lives on between calls and keeps what later packets build on, so they must come in the
 * order in which they were packed. A missing codec throws on construction; a bad packet just gives
 * no picture.
 */
#include "engine/media/VideoDecoder.h"

#include <cstring>
#include <stdexcept>

#include "engine/media/Ffmpeg.h"

namespace engine {

struct VideoDecoder::State {
  Owned<AVCodecContext, avcodec_free_context> context;
  Owned<AVFrame, av_frame_free> frame{av_frame_alloc()};
  Owned<AVPacket, av_packet_free> packet{av_packet_alloc()};
  PictureConverter converter;
};

VideoDecoder::VideoDecoder() : state_(std::make_unique<State>()) {
  av_log_set_level(AV_LOG_QUIET);  // others send what they like
  const AVCodec* codec = avcodec_find_decoder(AV_CODEC_ID_VP8);
  state_->context.reset(avcodec_alloc_context3(codec));
  state_->context->max_pixels = kMostPixels;
  state_->context->thread_count = 1;  // more would hold pictures back
  if (!codec || avcodec_open2(state_->context.get(), codec, nullptr) < 0) {
    throw std::runtime_error("Pictures can't be unpacked: the system has no VP8");
  }
}
VideoDecoder::~VideoDecoder() = default;

std::optional<Picture> VideoDecoder::Decode(std::string_view octets) {
  auto& [context, frame, packet, converter] = *state_;
  if (octets.empty() || av_new_packet(packet.get(), static_cast<int>(octets.size())) < 0) {
    return std::nullopt;
  }
  // Copied, because FFmpeg wants padding behind the data, which av_new_packet() adds and the
  // caller's octets needn't have.
  std::memcpy(packet->data, octets.data(), octets.size());
  const int sent = avcodec_send_packet(context.get(), packet.get());
  // Released before the result is checked, so that the packet is empty for the next call in either
  // case.
  av_packet_unref(packet.get());
  if (sent < 0 || avcodec_receive_frame(context.get(), frame.get()) < 0) return std::nullopt;
  auto picture = converter.Read(PictureConverter::RawOf(*frame));
  av_frame_unref(frame.get());
  if (picture.pixels.empty()) return std::nullopt;
  return picture;
}

}  // namespace engine

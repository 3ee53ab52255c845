/*
 * Shrinks pictures to fit the form and packs them as VP8 with FFmpeg's libvpx. Encode() works out
 * the size and calls Open() for the first picture and whenever that size changes; then it converts
 * into a frame that is used again and collects the packets. The codec remembers earlier pictures,
 * so the results have to be unpacked in the same order.
 */
#include "engine/media/VideoEncoder.h"

#include <algorithm>
#include <stdexcept>

#include "engine/media/Ffmpeg.h"

namespace engine {
namespace {

// For forms without a bit rate: 640 by 360 at 15 pictures a second gives about 518400 bits a
// second.
constexpr double kBitsPerPixel = 0.15;

/// Whole blocks of pixels, at least one.
int Blocks(double length) {
  constexpr int kBlock = 8;
  // Rounds to whole pixels, then down to a multiple of 8: 359.6 gives 360, 100 gives 96, and 3
  // gives 8.
  return std::max(static_cast<int>(length + 0.5) / kBlock, 1) * kBlock;
}

}  // namespace

struct VideoEncoder::State {
  Owned<AVCodecContext, avcodec_free_context> context;
  Owned<AVFrame, av_frame_free> frame{av_frame_alloc()};
  Owned<AVPacket, av_packet_free> packet{av_packet_alloc()};
  PictureConverter converter;
};

VideoEncoder::VideoEncoder(const VideoForm& form)
    : form_(form), state_(std::make_unique<State>()) {}
VideoEncoder::~VideoEncoder() = default;

void VideoEncoder::Open(int width, int height) {
  av_log_set_level(AV_LOG_QUIET);  // what fails is told by exceptions
  const AVCodec* codec = avcodec_find_encoder_by_name("libvpx");
  if (!codec) throw std::runtime_error("Pictures can't be sent: the system has no VP8");
  auto& context = state_->context;
  context.reset(avcodec_alloc_context3(codec));
  context->width = width;
  context->height = height;
  context->pix_fmt = AV_PIX_FMT_YUV420P;
  // One tick is one picture, so pts simply counts them.
  context->time_base = {1, form_.picturesPerSecond};
  context->bit_rate =
      form_.bitsPerSecond > 0
          ? form_.bitsPerSecond
          : static_cast<std::int64_t>(kBitsPerPixel * width * height * form_.picturesPerSecond);
  context->rc_max_rate = context->bit_rate;
  context->rc_buffer_size = static_cast<int>(context->bit_rate / 2);
  // At 15 pictures a second, this many last for some 19 hours.
  context->gop_size = 1 << 20;  // whole pictures on request only
  context->thread_count = 2;
  AVDictionary* options = nullptr;
  av_dict_set(&options, "deadline", "realtime", 0);
  av_dict_set(&options, "cpu-used", "8", 0);
  // Nothing is held back for looking ahead, so a picture's packet can come out in the same call of
  // Encode().
  av_dict_set(&options, "lag-in-frames", "0", 0);
  const int result = avcodec_open2(context.get(), codec, &options);
  // Freed before the result is looked at, so also when opening fails.
  av_dict_free(&options);
  if (result < 0) throw std::runtime_error("Pictures can't be packed");

  state_->frame.reset(av_frame_alloc());
  state_->frame->format = context->pix_fmt;
  state_->frame->width = width;
  state_->frame->height = height;
  state_->frame->pts = 0;
  // Needs the format and sides set above to know how much to take.
  if (av_frame_get_buffer(state_->frame.get(), 0) < 0) throw std::bad_alloc();
}

std::string VideoEncoder::Encode(const Picture& picture, bool whole) {
  // The 1.0 keeps small pictures from being enlarged. 1280 by 1024 in 640 by 360 is scaled by
  // about 0.35 to 450 by 360, and Blocks() makes that 448 by 360.
  const double scale = std::min({static_cast<double>(form_.width) / picture.width,
                                 static_cast<double>(form_.height) / picture.height, 1.0});
  const int width = Blocks(picture.width * scale), height = Blocks(picture.height * scale);
  auto& [context, frame, packet, converter] = *state_;
  if (!context || context->width != width || context->height != height) Open(width, height);

  // The codec may still hold the frame's buffer from the last call; then the frame gets a new one
  // before it is written to.
  if (av_frame_make_writable(frame.get()) < 0 || !converter.Write(picture, *frame)) {
    throw std::runtime_error("A picture can't be converted");
  }
  ++frame->pts;
  // NONE leaves the choice to the codec, which begins with a whole picture after each Open().
  frame->pict_type = whole ? AV_PICTURE_TYPE_I : AV_PICTURE_TYPE_NONE;
  std::string octets;
  if (avcodec_send_frame(context.get(), frame.get()) < 0) {
    throw std::runtime_error("A picture can't be packed");
  }
  // Ends when the codec wants more input. If it gave no packet, the result is empty.
  while (avcodec_receive_packet(context.get(), packet.get()) == 0) {
    octets.append(reinterpret_cast<const char*>(packet->data), packet->size);
    av_packet_unref(packet.get());
  }
  return octets;
}

}  // namespace engine

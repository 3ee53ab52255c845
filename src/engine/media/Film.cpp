#include "engine/media/Film.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "engine/media/Ffmpeg.h"

extern "C" {
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
}

namespace engine {
namespace {

// Containers that hold all of a film. Others may name further files, which a film from outside must
// not make us read.
constexpr const char* kContainers = "mov,mp4,m4a,3gp,3g2,mj2,matroska,webm,ogg,avi,mpegts,mpeg";

Owned<AVFormatContext, avformat_close_input> Open(const std::filesystem::path& file) {
  AVDictionary* options = nullptr;
  av_dict_set(&options, "format_whitelist", kContainers, 0);
  av_dict_set(&options, "protocol_whitelist", "file", 0);
  AVFormatContext* opened = nullptr;
  const int result = avformat_open_input(&opened, file.c_str(), nullptr, &options);
  av_dict_free(&options);
  if (result < 0)
    throw std::runtime_error("The film " + file.filename().string() + " can't be read");
  return Owned<AVFormatContext, avformat_close_input>(opened);
}

}  // namespace

struct Film::Decoder {
  int stream = -1;
  AVRational unit{};  // of times
  Owned<AVCodecContext, avcodec_free_context> context;
};

struct Film::State {
  Owned<AVFormatContext, avformat_close_input> file;
  Decoder pictures, sound;
  PictureConverter converter;
  Owned<SwrContext, swr_free> resampler;
  std::array<int, 3> soundForm{};  // that the resampler takes; it may change in the middle
  Owned<AVPacket, av_packet_free> packet{av_packet_alloc()};
  Owned<AVFrame, av_frame_free> frame{av_frame_alloc()};
  bool ended = false;
  double soundFrom = 0;  // seconds; what comes before is of no use

  Decoder Find(AVMediaType type) const {
    const AVCodec* codec = nullptr;
    Decoder decoder;
    decoder.stream = av_find_best_stream(file.get(), type, -1, -1, &codec, 0);
    if (decoder.stream < 0) return {};
    const AVStream* stream = file->streams[decoder.stream];
    decoder.unit = stream->time_base;
    decoder.context.reset(avcodec_alloc_context3(codec));
    if (avcodec_parameters_to_context(decoder.context.get(), stream->codecpar) < 0 ||
        avcodec_open2(decoder.context.get(), codec, nullptr) < 0) {
      return {};
    }
    return decoder;
  }

  /// Before a leap's aim lies all since its picture began, which may be an hour.
  bool IsSkipped(const Decoder& decoder) const {
    constexpr double kToBegin = 0.5;  // seconds that a decoder may need for its first good sound
    if (&decoder != &sound || ended || packet->pts == AV_NOPTS_VALUE) return false;
    const auto end = static_cast<double>(packet->pts + packet->duration);
    return end * av_q2d(decoder.unit) < soundFrom - kToBegin;
  }

  double TimeOf(const Decoder& decoder) const {
    const std::int64_t time = frame->best_effort_timestamp;
    return time == AV_NOPTS_VALUE ? 0 : static_cast<double>(time) * av_q2d(decoder.unit);
  }
};

Film::Film(const std::filesystem::path& file) : state_(std::make_unique<State>()) {
  av_log_set_level(AV_LOG_QUIET);  // what fails is told by exceptions
  auto& state = *state_;
  state.file = Open(file);
  if (avformat_find_stream_info(state.file.get(), nullptr) < 0) {
    throw std::runtime_error("The film is broken");
  }
  state.pictures = state.Find(AVMEDIA_TYPE_VIDEO);
  state.sound = state.Find(AVMEDIA_TYPE_AUDIO);
  if (!state.pictures.context)
    throw std::runtime_error("The film has no pictures that can be read");
  width_ = state.pictures.context->width;
  height_ = state.pictures.context->height;
  seconds_ = std::max(static_cast<double>(state.file->duration) / AV_TIME_BASE, 0.0);
  if (width_ <= 0 || height_ <= 0 || width_ > kLongestSide || height_ > kLongestSide) {
    throw std::runtime_error("The film's pictures have no usable size");
  }
}

Film::~Film() = default;

std::optional<Film::Piece> Film::Next() {
  if (ready_.empty() && !state_->ended) ReadPacket();
  if (ready_.empty()) return state_->ended ? std::nullopt : std::optional<Piece>(std::in_place);
  Piece piece = std::move(ready_.front());
  ready_.pop_front();
  return piece;
}

void Film::ReadPacket() {
  auto& state = *state_;
  state.ended = av_read_frame(state.file.get(), state.packet.get()) < 0;
  for (Decoder* decoder : {&state.pictures, &state.sound}) {
    const bool isIts = !state.ended && state.packet->stream_index == decoder->stream;
    if (!decoder->context || (!isIts && !state.ended) || state.IsSkipped(*decoder)) continue;
    // At the end, no packet makes a decoder give what it still holds.
    avcodec_send_packet(decoder->context.get(), state.ended ? nullptr : state.packet.get());
    Receive(*decoder);
  }
  av_packet_unref(state.packet.get());
}

void Film::Receive(Decoder& decoder) {
  while (avcodec_receive_frame(decoder.context.get(), state_->frame.get()) == 0) {
    if (&decoder == &state_->pictures) {
      AddPicture();
    } else {
      AddSound();
    }
    av_frame_unref(state_->frame.get());
  }
}

void Film::AddPicture() {
  auto& state = *state_;
  auto picture = state.converter.Read(PictureConverter::RawOf(*state.frame), width_, height_);
  if (!picture.pixels.empty()) {
    ready_.push_back({state.TimeOf(state.pictures), std::move(picture), {}});
  }
}

void Film::AddSound() {
  constexpr int kLowestRate = 1000;  // a few octets of one sample a second would last for hours
  auto& state = *state_;
  AVFrame& frame = *state.frame;
  if (frame.sample_rate < kLowestRate) {
    state.sound.stream = -1;  // so would reading the rest
    return;
  }
  const std::array form = {frame.format, frame.sample_rate, frame.ch_layout.nb_channels};
  if (std::exchange(state.soundForm, form) != form) state.resampler.reset();
  if (!state.resampler) {
    AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
    SwrContext* made = nullptr;
    swr_alloc_set_opts2(&made, &stereo, AV_SAMPLE_FMT_FLT, kSoundRate, &frame.ch_layout,
                        static_cast<AVSampleFormat>(frame.format), frame.sample_rate, 0, nullptr);
    state.resampler.reset(made);
    if (!made || swr_init(made) < 0) return;
  }
  Piece piece{state.TimeOf(state.sound), {}, {}};
  const int most = swr_get_out_samples(state.resampler.get(), frame.nb_samples);
  piece.sound.resize(std::size_t(std::max(most, 0)) * 2);
  auto* into = reinterpret_cast<std::uint8_t*>(piece.sound.data());
  const int moments =
      swr_convert(state.resampler.get(), &into, most,
                  const_cast<const std::uint8_t**>(frame.extended_data), frame.nb_samples);
  piece.sound.resize(std::size_t(std::max(moments, 0)) * 2);
  ready_.push_back(std::move(piece));
}

void Film::Seek(double seconds) {
  auto& state = *state_;
  av_seek_frame(state.file.get(), -1, static_cast<std::int64_t>(seconds * AV_TIME_BASE),
                AVSEEK_FLAG_BACKWARD);
  for (Decoder* decoder : {&state.pictures, &state.sound}) {
    if (decoder->context) avcodec_flush_buffers(decoder->context.get());
  }
  ready_.clear();
  state.ended = false;
  state.soundFrom = seconds;
}

}  // namespace engine

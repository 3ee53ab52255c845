#include "engine/media/Film.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <stdexcept>
#include <string_view>
#include <vector>

#include "engine/loop/Allowance.h"
#include "engine/media/Ffmpeg.h"
#include "engine/media/Jpeg.h"

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/avstring.h>
#include <libswresample/swresample.h>
}

namespace engine {
namespace {

// Containers that hold all of a film. Others may name further files, which a film from outside must
// not make us read.
constexpr const char* kContainers = "mov,mp4,m4a,3gp,3g2,mj2,matroska,webm,ogg,avi,mpegts,mpeg";

// Of the thread's processor time, for opening a film, a leap, or all that one packet holds.
constexpr double kSecondsToRead = 30;

constexpr std::int64_t kMostPixels = std::int64_t{kLongestSide} * kLongestSide;

/// What films are made of: today's, old ones, those of studios and of who records a screen; then
/// their sound. The library has hundreds of further decoders, some of which take hours over a few
/// kilobytes. AV1 isn't among them, so that LookInto() doesn't unpack it.
constexpr const char* kDecoders =
    "h264,hevc,vp8,vp9,mjpeg,mpeg1video,mpeg2video,mpeg4,theora,dvvideo,"
    "h261,h263,h263i,h263p,flv,msmpeg4v1,msmpeg4v2,msmpeg4,wmv1,wmv2,wmv3,vc1,rv10,rv20,rv30,"
    "rv40,vp3,vp4,vp5,vp6,vp6a,vp6f,vp7,svq1,svq3,cinepak,indeo2,indeo3,indeo4,indeo5,asv1,asv2,"
    "truemotion1,truemotion2,vcr1,8bps,aasc,msrle,msvideo1,qdraw,qtrle,rpza,smc,"
    "prores,dnxhd,cfhd,aic,cllc,dxv,hap,hq_hqa,hqx,jpeg2000,notchlc,pixlet,sheervideo,speedhq,"
    "dirac,ayuv,cljr,r10k,r210,rawvideo,v210,v308,v408,v410,y41p,yuv4,png,gif,targa,"
    "camstudio,camtasia,tscc2,dxtory,ffv1,ffvhuff,huffyuv,fic,fraps,lagarith,magicyuv,mszh,"
    "screenpresso,utvideo,vble,vmnc,zlib,zmbv,"
    "aac,aac_latm,ac3,eac3,alac,amrnb,amrwb,atrac3,cook,dca,flac,g722,g723_1,g726,gsm,gsm_ms,iac,"
    "imc,mace3,mace6,mlp,mp1,mp2,mp3,mp3float,nellymoser,opus,qcelp,qdm2,qdmc,real_144,real_288,"
    "sipr,speex,truehd,truespeech,tta,vorbis,wavpack,wmalossless,wmapro,wmav1,wmav2,wmavoice,"
    "dvaudio,evrc,ilbc,adpcm_ct,adpcm_ima_qt,adpcm_ima_wav,adpcm_ms,adpcm_swf,adpcm_yamaha,"
    "pcm_alaw,pcm_mulaw,pcm_u8,pcm_s8,pcm_s16le,pcm_s16be,pcm_s24le,pcm_s24be,pcm_s32le,pcm_s32be,"
    "pcm_f32le,pcm_f32be,pcm_f64le,pcm_f64be,pcm_bluray,pcm_dvd,s302m";

Owned<AVFormatContext, avformat_close_input> Open(const std::filesystem::path& file) {
  AVDictionary* options = nullptr;
  av_dict_set(&options, "format_whitelist", kContainers, 0);
  av_dict_set(&options, "codec_whitelist", kDecoders, 0);
  av_dict_set(&options, "protocol_whitelist", "file", 0);
  AVFormatContext* opened = avformat_alloc_context();
  opened->interrupt_callback.callback = [](void*) { return int{!Allowance::Lasts()}; };
  const int result = avformat_open_input(&opened, file.c_str(), nullptr, &options);
  Owned<AVFormatContext, avformat_close_input> owned(opened);
  av_dict_free(&options);
  Allowance::Check();
  if (result < 0)
    throw std::runtime_error("The film " + file.filename().string() + " can't be read");
  return owned;
}

/// Of two pictures, every other row each, from the top.
Picture Woven(const Picture& first, const Picture& second) {
  Picture woven{first.width, 2 * first.height, {}};
  if (second.pixels.size() != first.pixels.size() || second.width != first.width) return first;
  woven.pixels.reserve(2 * first.pixels.size());
  for (int row = 0; row < first.height; ++row) {  // from the bottom
    for (const Picture* from : {&second, &first}) {
      const auto begin = from->pixels.begin() + std::ptrdiff_t{row} * first.width;
      woven.pixels.insert(woven.pixels.end(), begin, begin + first.width);
    }
  }
  return woven;
}

/// Lets the library see what is in a file. It would unpack some pictures for that, and can't be
/// stopped within one, so it passes over those that Film::Next() reads within limits.
void LookInto(AVFormatContext& file) {
  std::vector<AVDictionary*> options(file.nb_streams);
  for (std::size_t i = 0; i < options.size(); ++i) {
    AVCodecParameters& stream = *file.streams[i]->codecpar;
    const AVCodecID kind = stream.codec_id;
    const bool isLimited = kind == AV_CODEC_ID_H264 || kind == AV_CODEC_ID_HEVC;
    if (isLimited) av_dict_set(&options[i], "skip_frame", "all", 0);
    if (kind == AV_CODEC_ID_AV1) stream.format = AV_PIX_FMT_YUV420P;  // or it seeks that on and on
    av_dict_set_int(&options[i], "max_pixels", kMostPixels, 0);
  }
  const int result = avformat_find_stream_info(&file, options.data());
  for (AVDictionary*& each : options) av_dict_free(&each);
  Allowance::Check();
  if (result < 0) throw std::runtime_error("The film is broken");
}

std::string_view OctetsOf(const AVPacket& packet) {
  return {reinterpret_cast<const char*>(packet.data), static_cast<std::size_t>(packet.size)};
}

/// How many pictures a packet of AV1 holds. Most of them aren't shown, and the decoder unpacks all
/// at once.
int PicturesIn(std::string_view packet) {
  constexpr int kHead = 3, kPicture = 6, kHeadAgain = 7;
  int pictures = 0;
  while (!packet.empty()) {
    const int kind = packet[0] >> 3 & 15;
    pictures += kind == kHead || kind == kPicture || kind == kHeadAgain;
    const bool isExtended = packet[0] & 4, hasSize = packet[0] & 2;
    std::size_t at = isExtended ? 2 : 1, size = hasSize ? 0 : packet.size();
    for (int shift = 0, more = hasSize; more && at < packet.size() && shift < 56; shift += 7) {
      size |= std::size_t(packet[at] & 127) << shift;
      more = packet[at++] & 128;
    }
    packet.remove_prefix(std::min(at + size, packet.size()));
  }
  return pictures;
}

/// As the file has it shown. Films lean for fun at most, so that is by quarters.
Turning TurningOf(const AVStream& stream) {
  const void* data = av_stream_get_side_data(&stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
  if (!data) return {};
  std::array<std::int32_t, 5> matrix;  // where a step to the right leads, and one down: x, y, -
  std::memcpy(matrix.data(), data, sizeof matrix);
  const auto [rightX, rightY, unused, downX, downY] = matrix;
  if (std::int64_t{rightY} * rightY > std::int64_t{rightX} * rightX) {
    return {.swapsSides = true, .fromRight = rightY < 0, .fromBottom = downX < 0};
  }
  return {.fromRight = rightX < 0, .fromBottom = downY < 0};
}

/// How decoders have a picture's parts unpacked: here, for as long as this thread may.
int DoParts(AVCodecContext* decoder, int (*unpack)(AVCodecContext*, void*), void* parts,
            int* results, int count, int size) {
  for (int i = 0; i < count && Allowance::Lasts(); ++i) {
    const int result = unpack(decoder, static_cast<char*>(parts) + std::ptrdiff_t{i} * size);
    if (results) results[i] = result;
  }
  return 0;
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
    const bool isKnown =
        codec && (codec->id == AV_CODEC_ID_AV1 || av_match_list(codec->name, kDecoders, ','));
    if (decoder.stream < 0 || !isKnown) return {};
    const AVStream* stream = file->streams[decoder.stream];
    decoder.unit = stream->time_base;
    decoder.context.reset(avcodec_alloc_context3(codec));
    decoder.context->max_pixels = kMostPixels;
    if (avcodec_parameters_to_context(decoder.context.get(), stream->codecpar) < 0) return {};
    if (codec->id == AV_CODEC_ID_H264) {
      // Only of several parts at a time it asks for each, and notices those that it has had.
      decoder.context->thread_type = FF_THREAD_SLICE;
      decoder.context->thread_count = 2;
      // Nobody has seen yet how far out of order its pictures come.
      constexpr int kUsual = 2;
      decoder.context->has_b_frames = std::max(decoder.context->has_b_frames, kUsual);
    }
    if (avcodec_open2(decoder.context.get(), codec, nullptr) < 0) return {};
    decoder.context->execute = DoParts;
    return decoder;
  }

  /// Before a leap's aim lies all since its picture began, which may be an hour.
  bool IsSkipped(const Decoder& decoder) const {
    constexpr double kToBegin = 0.5;  // seconds that a decoder may need for its first good sound
    if (&decoder != &sound || ended || packet->pts == AV_NOPTS_VALUE) return false;
    const auto end = static_cast<double>(packet->pts + packet->duration);
    return end * av_q2d(decoder.unit) < soundFrom - kToBegin;
  }

  static double TimeOf(const Decoder& decoder, std::int64_t time) {
    return time == AV_NOPTS_VALUE ? 0 : static_cast<double>(time) * av_q2d(decoder.unit);
  }
};

Film::Film(const std::filesystem::path& file) : state_(std::make_unique<State>()) {
  av_log_set_level(AV_LOG_QUIET);  // what fails is told by exceptions
  const Allowance allowance(kSecondsToRead);
  auto& state = *state_;
  state.file = Open(file);
  LookInto(*state.file);
  state.pictures = state.Find(AVMEDIA_TYPE_VIDEO);
  state.sound = state.Find(AVMEDIA_TYPE_AUDIO);
  if (!state.pictures.context)
    throw std::runtime_error("The film has no pictures that can be read");
  turning_ = TurningOf(*state.file->streams[state.pictures.stream]);
  width_ = state.pictures.context->width;
  height_ = state.pictures.context->height;
  constexpr std::size_t kMostPieces = 1000;
  while (width_ <= 0 && ready_.size() < kMostPieces && ReadOn()) continue;
  Allowance::Check();
  seconds_ = std::max(static_cast<double>(state.file->duration) / AV_TIME_BASE, 0.0);
  if (width_ <= 0 || height_ <= 0 || width_ > kLongestSide || height_ > kLongestSide) {
    throw std::runtime_error("The film's pictures have no usable size");
  }
}

Film::~Film() = default;

std::optional<Film::Piece> Film::Next() {
  const Allowance allowance(kSecondsToRead);
  const bool isOver = ready_.empty() && !ReadOn();
  Allowance::Check();
  if (isOver) return std::nullopt;
  if (ready_.empty()) return Piece{};
  Piece piece = std::move(ready_.front());
  ready_.pop_front();
  return piece;
}

/// One step: a packet may hold many pictures or minutes of sound, and so may a decoder at the end.
/// False if nothing is left.
bool Film::ReadOn() {
  auto& state = *state_;
  for (const Decoder* decoder : {&state.pictures, &state.sound}) {
    const bool isNext =
        decoder->context && avcodec_receive_frame(decoder->context.get(), state.frame.get()) == 0;
    if (!isNext) continue;
    if (decoder == &state.pictures) {
      AddPicture();
    } else {
      AddSound();
    }
    av_frame_unref(state.frame.get());
    return true;
  }
  if (state.ended) return false;
  ReadPacket();
  return true;
}

void Film::ReadPacket() {
  constexpr int kMostPictures = 16;
  auto& state = *state_;
  const AVPacket& packet = *state.packet;
  state.ended = av_read_frame(state.file.get(), state.packet.get()) < 0;
  for (Decoder* decoder : {&state.pictures, &state.sound}) {
    const bool isIts = !state.ended && packet.stream_index == decoder->stream;
    if (!decoder->context || (!isIts && !state.ended) || state.IsSkipped(*decoder)) continue;
    const AVCodecID kind = decoder->context->codec_id;
    if (kind == AV_CODEC_ID_MJPEG) {
      if (!state.ended) AddJpeg();
      continue;
    }
    if (kind == AV_CODEC_ID_AV1 && PicturesIn(OctetsOf(packet)) > kMostPictures) continue;
    // At the end, no packet makes a decoder give what it still holds.
    avcodec_send_packet(decoder->context.get(), state.ended ? nullptr : &packet);
  }
  av_packet_unref(state.packet.get());
}

void Film::AddPicture() {
  auto& state = *state_;
  mostPixels_ =
      std::max<std::int64_t>(mostPixels_, std::int64_t{state.frame->width} * state.frame->height);
  if (width_ <= 0) {  // not all files tell it before
    width_ = state.frame->width;
    height_ = state.frame->height;
  }
  auto picture =
      state.converter.Read(PictureConverter::RawOf(*state.frame), width_, height_, turning_);
  if (!picture.pixels.empty()) {
    ready_.push_back(
        {state.TimeOf(state.pictures, state.frame->best_effort_timestamp), std::move(picture), {}});
  }
}

/// Its picture may come as two that have every other row.
void Film::AddJpeg() {
  auto& state = *state_;
  const AVPacket& packet = *state.packet;
  std::string_view octets = OctetsOf(packet);
  try {
    Picture picture = ReadJpeg(octets);
    if (picture.height * 4 < height_ * 3) {
      octets.remove_prefix(std::min(octets.find("\xff\xd8"), octets.size()));
      const Picture other = octets.empty() ? picture : ReadJpeg(octets);
      const bool isBelow = state.pictures.context->field_order == AV_FIELD_BB;
      picture = isBelow ? Woven(other, picture) : Woven(picture, other);
    }
    const bool fits = picture.width == width_ && picture.height == height_;
    if (!fits) picture = Resized(picture, width_, height_);
    const std::int64_t time = packet.pts == AV_NOPTS_VALUE ? packet.dts : packet.pts;
    ready_.push_back(
        {state.TimeOf(state.pictures, time), Turned(std::move(picture), turning_), {}});
  } catch (const std::runtime_error&) {
    Allowance::Check();  // a broken one is left out
  }
}

void Film::AddSound() {
  constexpr int kLowestRate = 1000;  // a few octets of one sample a second would last for hours
  constexpr std::int64_t kMostSeconds = 60;  // of a packet
  auto& state = *state_;
  AVFrame& frame = *state.frame;
  if (frame.sample_rate < kLowestRate) {
    state.sound.stream = -1;  // so would reading the rest
    return;
  }
  frame.nb_samples =
      static_cast<int>(std::min<std::int64_t>(frame.nb_samples, kMostSeconds * frame.sample_rate));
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
  Piece piece{state.TimeOf(state.sound, frame.best_effort_timestamp), {}, {}};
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
  const Allowance allowance(kSecondsToRead);
  auto& state = *state_;
  // By the pictures: left to choose, the library takes the sound where it hasn't seen any picture.
  const auto time = static_cast<std::int64_t>(seconds / av_q2d(state.pictures.unit));
  const auto leap = [&](int flags) {
    return av_seek_frame(state.file.get(), state.pictures.stream, time, flags) >= 0;
  };
  if (!leap(AVSEEK_FLAG_BACKWARD)) leap(0);  // the first picture may come a little later
  Allowance::Check();
  for (Decoder* decoder : {&state.pictures, &state.sound}) {
    if (decoder->context) avcodec_flush_buffers(decoder->context.get());
  }
  ready_.clear();
  state.ended = false;
  state.soundFrom = seconds;
}

}  // namespace engine

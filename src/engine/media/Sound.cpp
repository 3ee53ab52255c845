/*
 * Decodes sound files held in memory into interleaved floats and writes WAV files, both through
 * libsndfile. For reading, libsndfile calls SizeOf, Seek, Read and Tell, which share the position
 * in a Reader. ReadSound collects the samples part by part and watches their number and the time
 * spent. SoundWriter keeps its handle as a void pointer, so its header does without sndfile.h.
 */
#include "engine/media/Sound.h"

#include <sndfile.h>

#include <algorithm>
#include <stdexcept>

#include "engine/loop/Allowance.h"

namespace engine {
namespace {

constexpr int kMostChannels = 8;
constexpr sf_count_t kPart = 1 << 16;  // moments that are read at a time

struct Reader {
  std::string_view octets;
  sf_count_t at = 0;
};

sf_count_t SizeOf(void* reader) {
  return static_cast<sf_count_t>(static_cast<Reader*>(reader)->octets.size());
}

sf_count_t Seek(sf_count_t offset, int whence, void* data) {
  auto& reader = *static_cast<Reader*>(data);
  const sf_count_t from = whence == SEEK_CUR ? reader.at : whence == SEEK_END ? SizeOf(data) : 0;
  // Keeps the position within the octets, so that Read never gets a negative remainder. In 10
  // octets, -4 from the end gives 6, and 3 beyond the end gives 10.
  return reader.at = std::clamp<sf_count_t>(from + offset, 0, SizeOf(data));
}

sf_count_t Read(void* into, sf_count_t count, void* data) {
  auto& reader = *static_cast<Reader*>(data);
  // Once the allowance is used up this gives 0, which libsndfile takes for the end of the file.
  count = Allowance::Lasts() ? std::min(count, SizeOf(data) - reader.at) : 0;
  std::copy_n(reader.octets.data() + reader.at, count, static_cast<char*>(into));
  reader.at += count;
  return count;
}

sf_count_t Tell(void* reader) {
  return static_cast<Reader*>(reader)->at;
}

}  // namespace

Sound ReadSound(std::string_view octets) {
  constexpr double kSeconds = 10, kSecondsForSample = 1e-6;  // Opus takes a tenth of that
  Allowance allowance(kSeconds);
  SF_VIRTUAL_IO access{SizeOf, Seek, Read, nullptr, Tell};
  SF_INFO info{};
  // Declared before file, so it is still there when sf_close runs.
  Reader reader{octets};
  const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(
      sf_open_virtual(&access, SFM_READ, &info, &reader), sf_close);
  Allowance::Check();
  if (!file) throw std::runtime_error(std::string("This is no sound: ") + sf_strerror(nullptr));
  if (info.channels > kMostChannels) throw std::runtime_error("The sound has too many channels");

  // What it says of its own length may be wrong, or that it doesn't know.
  Sound sound{{}, info.channels, info.samplerate};
  const auto said = static_cast<std::size_t>(std::max<sf_count_t>(info.frames, 0)) * info.channels;
  // A length beyond the limit reserves nothing; the samples that really come are counted in the
  // loop.
  const std::size_t expected = said <= kMostSamples ? said : 0;
  const MemoryTurn turn(expected * sizeof(float));
  sound.samples.reserve(expected);
  std::vector<float> part(kPart * info.channels);
  while (const auto read = sf_readf_float(file.get(), part.data(), kPart)) {
    sound.samples.insert(sound.samples.end(), part.begin(), part.begin() + read * info.channels);
    if (sound.samples.size() > kMostSamples) throw std::runtime_error("The sound is too long");
    // Each million samples adds a second, so a long sound gets more time, but only for what it has
    // delivered.
    allowance.Extend(static_cast<double>(read * info.channels) * kSecondsForSample);
  }
  // When time runs out, Read reports an end and the loop stops as if the sound were merely
  // shorter; this tells the two apart.
  Allowance::Check();
  sound.samples.shrink_to_fit();
  return sound;
}

SoundWriter::SoundWriter(const std::filesystem::path& file, int channels, int rate) {
  SF_INFO info{
      .samplerate = rate, .channels = channels, .format = SF_FORMAT_WAV | SF_FORMAT_PCM_16};
  file_.reset(sf_open(file.c_str(), SFM_WRITE, &info));
  if (!file_) throw std::runtime_error("The sound can't be written to " + file.filename().string());
  auto* opened = static_cast<SNDFILE*>(file_.get());
  // Samples beyond the range become the loudest ones instead of wrapping round to the other sign.
  sf_command(opened, SFC_SET_CLIPPING, nullptr, SF_TRUE);
  sf_command(opened, SFC_SET_UPDATE_HEADER_AUTO, nullptr, SF_TRUE);  // whole at every moment
}

SoundWriter::~SoundWriter() = default;

void SoundWriter::Closer::operator()(void* file) const {
  sf_close(static_cast<SNDFILE*>(file));
}

// A moment has one sample for each channel, so samples must hold moments times channels.
void SoundWriter::Add(const float* samples, std::size_t moments) {
  sf_writef_float(static_cast<SNDFILE*>(file_.get()), samples, static_cast<sf_count_t>(moments));
}

}  // namespace engine

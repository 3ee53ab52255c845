// fuzz KIND FILE_OR_FOLDER...: reads files as if a stranger had sent them. Whatever they hold, that
// must end in an answer or an exception. ./test does so with the seeds. To search for faults,
// cmake --preset fuzz && ninja -C build/fuzz fuzz; then build/fuzz/fuzz KIND FOLDER makes up more
// and more of them, beginning with those in the folder, where it also keeps the new ones.
#include <cstdint>
#include <filesystem>
#include <iostream>
#include <map>

#include "engine/animation/AnimationTypes.h"
#include "engine/content/ContentCatalog.h"
#include "engine/core/Console.h"
#include "engine/input/InputTypes.h"
#include "engine/json/JsonForm.h"
#include "engine/media/Film.h"
#include "engine/media/MediaTypes.h"
#include "engine/media/Sound.h"
#include "engine/media/VideoDecoder.h"
#include "engine/models/ModelData.h"
#include "engine/models/ModelTypes.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/platform/Files.h"
#include "engine/scene/Building.h"
#include "engine/scene/Reading.h"
#include "engine/scene/SceneFile.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/TextLayout.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/ForeignShader.h"
#include "engine/view/ViewTypes.h"
#include "quellin/core/BuiltInChannels.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "schema/Definition.h"
#include "voice/wire/VoicePacket.h"

// It keeps its settings by offsets, which the search for leaks doesn't follow.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig";
}

namespace {

using std::string_view;

engine::TestWorld& World() {
  static engine::TestWorld& world = *new engine::TestWorld;
  return world;
}

const std::string& FileOf(string_view octets) {
  static const std::string file = World().platform.folder + "/file";
  engine::WriteFile(file, octets);
  return file;
}

void ReadFilm(string_view octets) {
  engine::Film film(FileOf(octets));
  for (int pieces = 0; pieces < 60 && film.Next(); ++pieces) {
  }
}

/// Writes with the typeface.
void ReadFont(string_view octets) {
  const engine::Font font(FileOf(octets));
  const engine::TextStyle style{&font, 20};
  const auto layout = engine::LayOutText("AB <b>A</b>", style, {0, 0, 200, 100});
  for (const auto& glyph : layout.Pictures()) font.Draw(glyph.character, glyph.bold, 20);
}

/// A client that believes whatever the server says.
class Believer final : public quellin::core::IInListener, public quellin::core::IEntityRegistry {
 public:
  bool EntityExists(const quellin::Entity&) const override { return true; }
  bool HasAuthorityOverEntity(const quellin::Entity&, quellin::AuthorityType) const override {
    return true;
  }
  void HandleEntityUpdate(const quellin::IncomingEntityUpdate&) override {}
  void HandleCommand(const std::shared_ptr<quellin::IEntityCommand>&) override {}
  void HandleInput(const std::shared_ptr<quellin::IEntityInput>&) override {}
  void HandleServerSimulationFrame(quellin::AbsoluteSimulationFrame) override {}
  void HandlePacketReceived(int) override {}
};

void ReadPacket(string_view octets) {
  using namespace quellin;
  static const Logger logger = Log::GetLogger<Believer>();
  Believer client;
  wire::StubStats stats;
  core::InConnection connection(
      core::MakeInChannels(zevrin::schema::Definition::Instance(), client, stats,
                           SteadyDateTimeProvider::Instance(), logger),
      client, client, logger);
  wire::InOctetStream packet({reinterpret_cast<const std::uint8_t*>(octets.data()), octets.size()});
  connection.ProcessIncomingPacket(packet);
}

void ReadVoice(string_view octets) {
  using zevrin::voice::wire::VoicePacket;
  const auto packet = VoicePacket::Read(octets);
  if (!packet) return;
  VoicePacket::ReadSpeakers(packet->content);
  engine::VideoDecoder().Decode(packet->content);
}

/// Opens it, and lets it live for a moment.
void ReadScene(string_view octets) {
  engine::TestWorld& world = World();
  [[maybe_unused]] static const bool once = [] {
    engine::RegisterInputTypes();
    engine::RegisterAnimationTypes();
    engine::RegisterMediaTypes();
    engine::RegisterPhysicsTypes();
    engine::RegisterUiTypes();
    engine::RegisterViewTypes();
    engine::RegisterModelTypes();
    return true;
  }();
  const engine::Json scene = engine::ParseJson(octets);
  engine::Scenes::Load("Theirs", [&] {
    const engine::Reading reading(engine::Actor::Stranger);
    engine::BuildObjects(scene, "Theirs");
  });
  world.Frames(3);
}

/// Lays it out as a person's name or chat, and clicks everywhere.
void ReadText(string_view octets) {
  const engine::TextStyle style{&engine::Font::Default()};
  const auto layout = engine::LayOutText(octets, style, {0, 0, 200, 100});
  for (std::size_t i = 0; i <= layout.glyphs.size(); ++i) {
    layout.GlyphAt(layout.CaretAt(i).Center());
  }
}

const std::map<string_view, void (*)(string_view)> kKinds{
    {"catalog", [](string_view octets) { engine::ContentCatalog::Read(octets, "http://x/y"); }},
    {"film", ReadFilm},
    {"font", ReadFont},
    {"model", [](string_view octets) { engine::ReadGltf(octets); }},
    {"packet", ReadPacket},
    {"picture", [](string_view octets) { engine::ReadPicture(octets); }},
    {"scene", ReadScene},
    {"shader", [](string_view octets) { engine::ForeignShader(std::string(octets)).Behind("\n"); }},
    {"sound", [](string_view octets) { engine::ReadSound(octets); }},
    {"text", ReadText},
    {"voice", ReadVoice}};

void Read(string_view kind, string_view octets) {
  try {
    kKinds.at(kind)(octets);
  } catch (const std::exception&) {
    // So it has been noticed.
  }
}

void BeQuiet() {
  engine::Console::ShowFrom(engine::LogLevel::Error);
  quellin::RuntimeSettings::SetInstance({});
}

}  // namespace

#ifdef FUZZER

// The compiler tells at each branch where the program is. The library counts in its own way.
static std::uint8_t counters[1 << 16];
static struct Place { std::uintptr_t address, flags; } places[std::size(counters)];
static std::string kind;

extern "C" {
/// So that the library notices the end, and keeps the file that led to it.
const char* __asan_default_options() {
  return "abort_on_error=1";
}
const char* __ubsan_default_options() {
  return "abort_on_error=1:print_stacktrace=1";
}

void __sanitizer_cov_8bit_counters_init(std::uint8_t* begin, std::uint8_t* end);
void __sanitizer_cov_pcs_init(const std::uintptr_t* begin, const std::uintptr_t* end);

__attribute__((no_sanitize_coverage, no_sanitize("address", "undefined"))) void
__sanitizer_cov_trace_pc() {
  const auto place = reinterpret_cast<std::uintptr_t>(__builtin_return_address(0));
  ++counters[(place ^ place >> 16) % std::size(counters)];
}
void __sanitizer_cov_trace_cmpf(float, float) {}
void __sanitizer_cov_trace_cmpd(double, double) {}

int LLVMFuzzerInitialize(int* argc, char*** argv) {
  if (*argc < 2 || !kKinds.contains((*argv)[1])) {
    std::cerr << "usage: fuzz KIND FOLDER [OPTION]...\n";
    std::exit(2);
  }
  kind = (*argv)[1];
  std::copy(*argv + 2, *argv + *argc, *argv + 1);
  --*argc;
  for (std::size_t i = 0; i < std::size(places); ++i) places[i] = {i + 1, 0};
  __sanitizer_cov_8bit_counters_init(std::begin(counters), std::end(counters));
  __sanitizer_cov_pcs_init(&places[0].address, &places[0].address + 2 * std::size(places));
  BeQuiet();
  return 0;
}

int LLVMFuzzerTestOneInput(const std::uint8_t* octets, std::size_t size) {
  Read(kind, {reinterpret_cast<const char*>(octets), size});
  return 0;
}
}

#else

int main(int argc, char** argv) {
  namespace fs = std::filesystem;
  if (argc < 3 || !kKinds.contains(argv[1])) {
    std::cerr << "usage: fuzz KIND FILE_OR_FOLDER...\n";
    return 2;
  }
  BeQuiet();
  for (int i = 2; i < argc; ++i) {
    std::vector<fs::path> files{argv[i]};
    if (fs::is_directory(argv[i])) files.assign(fs::directory_iterator(argv[i]), {});
    for (const auto& file : files) {
      std::cout << argv[1] << ' ' << file.filename().string() << std::endl;
      Read(argv[1], engine::ReadFile(file));
    }
  }
  fs::remove_all(World().platform.folder);
}

#endif

#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <optional>

#include "app/AllTypes.h"
#include "app/Company.h"
#include "app/Guest.h"
#include "app/Journal.h"
#include "app/Wanderer.h"
#include "app/WorldAddress.h"
#include "assistant/AssistantServer.h"
#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/input/SystemInput.h"
#include "engine/loop/Clock.h"
#include "engine/loop/Frame.h"
#include "engine/media/AudioOutput.h"
#include "engine/media/Microphone.h"
#include "engine/media/VideoDevices.h"
#include "engine/platform/Application.h"
#include "engine/platform/ChildProcess.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/HostSocket.h"
#include "engine/scene/Asset.h"
#include "engine/scene/SceneFile.h"
#include "engine/text/Numbers.h"
#include "engine/view/View.h"
#include "engine/view/Window.h"
#include "local/world/LocalWorld.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "session/ZevConfig.h"
#include "voice/ZevAgoraManager.h"

using engine::Application;
using engine::CommandLine;
using zevrin::app::Guest, zevrin::app::Journal, zevrin::app::Wanderer, zevrin::app::WorldAddress;
using zevrin::assistant::AssistantServer;
using zevrin::session::ZevConfig;
using zevrin::voice::AgoraMainBehaviour, zevrin::voice::ZevAgoraManager;

namespace {

constexpr char kHelp[] = R"(./run [OPTION]...   enters a small world of its own on this machine
  --server ADDRESS  enter the world that another machine's `local-server` offers
  --space NAME      begin there: in Wardrobe (default), Rooftop, Track, Market or Gallery
  --seconds N       end after that time
  --picture FILE    write what is seen at the end to a PNG file
  --headless        open no window and no browser, and make no sound
  --alone           have no visitor in the small world
  --log             show the whole log
  --assistant FILE  talk to another assistant: {"address": "wss://...", "botId": "...", "key": "..."}

For its makers:
  --platform NAME   what it takes itself for: Android (default), Ios, Headset, Desktop
  --record FILE     write what is heard to a WAV file
  --microphone FILE speak from a sound file
  --camera FILE     be seen as a film or a picture shows
  --link ADDRESS    open a link, as in zevrin://room?Rooftop
  --control PATH    listen on a local socket for {"to": OBJECT, "call": OPERATION, "with": TEXT}
  --development     show what is for its makers only
  --visitor NAME    be somebody who walks about by himself and leaves no trace
)";

void SavePicture(const std::string& file) {
  engine::WriteFile(file, engine::WritePng(engine::View::TakePicture()));
}

/// Errors go to the terminal as they stand, except when the connection fails: Presence copes with
/// that, and Journal tells it in plain words.
void ShowErrors() {
  constexpr auto kNothing = static_cast<engine::LogLevel>(3);
  engine::Console::ShowFrom(kNothing);
  engine::Console::AddListener([](const engine::LogLine& line) {
    if (line.level != engine::LogLevel::Error) return;
    if (line.text.starts_with("[QuellinRoomLauncher]")) return;
    std::fprintf(stderr, "error: %s\n", line.text.c_str());
  });
}

/// Without a display, a picture tells what there would be to see.
void TakePictures() {
  if (const auto file = CommandLine::Value("--picture")) {
    Application::Quitting().Add([file] { SavePicture(*file); });
  } else if (!engine::Window::IsOpen() && !CommandLine::Has("--headless")) {
    const std::string seen = engine::Folders::Persistent() + "/seen.png";
    Journal::Say("There is no display. What you would see at the end will lie in " + seen);
    Application::Quitting().Add([seen] { SavePicture(seen); });
  }
}

void UseSound() {
  if (const auto file = CommandLine::Value("--record")) {
    engine::Guarded("--record", nullptr, [&] { engine::AudioOutput::RecordTo(*file); });
  }
  if (const auto file = CommandLine::Value("--microphone")) {
    engine::Guarded("--microphone", nullptr, [&] {
      engine::Microphone::AddStandIn(*file, engine::ReadSound(engine::Assets::ReadFile(*file)));
    });
  }
  if (!CommandLine::Has("--headless")) engine::AudioOutput::UseSoundCard();
}

void UseCamera() {
  if (const auto file = CommandLine::Value("--camera")) {
    engine::Guarded("--camera", nullptr, [&] { engine::VideoDevices::AddStandIn(*file, *file); });
  }
}

/// A visitor has files of his own, which go with him, and leaves the terminal to others.
class Visitor {
 public:
  std::filesystem::path files;

  Visitor() : files(zevrin::app::Company::VisitorFiles(getpid())) {
    engine::Folders::SetRoot(files);
    if (!std::freopen("/dev/null", "w", stdout)) std::perror("/dev/null");
    if (const auto owner = CommandLine::Value("--for")) {
      engine::ChildProcess::EndWithParent(engine::ParseNumber<int>(*owner).value_or(0));
    }
  }
  ~Visitor() {
    std::error_code ignored;
    std::filesystem::remove_all(files, ignored);
  }
};

/// Answers with the first one.
engine::Task<engine::Scene> OpenScenes() {
  if (const auto space = CommandLine::Value("--space")) ZevConfig::defaultSceneName = *space;
  const auto first = engine::OpenScene("scenes/First").WhenOpen();
  const auto visit = engine::OpenScene("scenes/Visit", engine::LoadMode::Additive).WhenOpen();
  visit.WhenDone([] {
    auto& voice = *AgoraMainBehaviour::instance;
    if (CommandLine::Has("--microphone")) voice.EnableAudioStream(true);
    if (CommandLine::Has("--camera")) voice.Owner().Get<ZevAgoraManager>()->ToggleVideoStreaming();
  });
  engine::OpenScene("scenes/Welcome", engine::LoadMode::Additive);
  return first;
}

int Run() {
  std::optional<zevrin::local::LocalWorld> local;
  if (const auto server = CommandLine::Value("--server")) {
    WorldAddress::Ask(*server).Use();
  } else {
    local.emplace(!CommandLine::Has("--log"));
    WorldAddress{.ports = local->Ports()}.Use();
    engine::Frame::RunFirst([&] { local->Watch(); });
  }

  if (const auto file = CommandLine::Value("--assistant")) {
    AssistantServer::Current() = engine::FromJson<AssistantServer>(engine::Assets::ReadJson(*file));
  }

  engine::Window::Open("Zevrin");
  const engine::SystemInput input;
  UseSound();
  UseCamera();

  std::optional<engine::HostSocket> host;
  if (const auto path = CommandLine::Value("--control")) {
    host.emplace(*path, engine::Scenes::Deliver);
    engine::Frame::RunFirst([&] { host->Poll(); });
  }
  if (const auto seconds = CommandLine::Value("--seconds")) {
    const double length = engine::ParseNumber<double>(*seconds).value_or(0);
    engine::RealDelay(length).WhenDone(Application::Quit);
  }

  if (const auto name = CommandLine::Value("--visitor")) {
    Guest::Name = *name;
    engine::SceneObject::Make("Wanderer").Add<Wanderer>().Owner().KeepAcrossScenes();
  }
  const auto firstScene = OpenScenes();
  firstScene.WhenDone([&] {
    if (firstScene.Status() != engine::TaskStatus::Succeeded) Application::Quit();
  });
  TakePictures();
  Application::Run();
  engine::AudioOutput::LeaveSoundCard();
  Journal::Say(Journal::Summary());
  return firstScene.Status() == engine::TaskStatus::Succeeded ? 0 : 1;
}

}  // namespace

int main() {
  if (CommandLine::Has("--help")) {
    std::fputs(kHelp, stdout);
    return 0;
  }
  if (!CommandLine::Has("--log")) ShowErrors();
  Application::SetVersion("0.1.0");
  engine::Folders::SetProgram("zevrin");
  std::optional<Visitor> visitor;
  if (CommandLine::Has("--visitor")) visitor.emplace();
  engine::Folders::SetAssets(ASSETS);
  engine::Assets::AddFolder(ASSETS);
  quellin::RuntimeSettings::Load();
  zevrin::app::RegisterAllTypes();
  Application::Begin();
  try {
    return Run();
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "%s\n", failure.what());
    return 1;
  }
}

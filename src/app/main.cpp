#include <cstdio>
#include <optional>

#include "app/AllTypes.h"
#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/input/SystemInput.h"
#include "engine/loop/Clock.h"
#include "engine/loop/Frame.h"
#include "engine/media/AudioOutput.h"
#include "engine/media/Microphone.h"
#include "engine/platform/Application.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/HostSocket.h"
#include "engine/scene/Asset.h"
#include "engine/scene/SceneFile.h"
#include "engine/text/Numbers.h"
#include "engine/view/View.h"
#include "engine/view/Window.h"
#include "local/backend/Backend.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "session/Environment.h"

using engine::Application;
using engine::CommandLine;

namespace {

constexpr char kHelp[] = R"(zevrin [OPTION]...
  --platform NAME   what it takes itself for: Android (default), Ios, Headset, Desktop
  --headless        open no window and no browser, and make no sound
  --picture FILE    write what is seen at the end to a PNG file
  --record FILE     write what is heard to a WAV file
  --microphone FILE speak from a sound file
  --backend ADDRESS talk to this backend instead of one of its own on this machine
  --link ADDRESS    open a link, as in zevrin://coord?12,40
  --control PATH    listen on a local socket for {"to": OBJECT, "call": OPERATION, "with": TEXT}
  --development     show what is for its makers only
  --seconds N       end after that time
)";

void SavePicture(const std::string& file) {
  engine::WriteFile(file, engine::WritePng(engine::View::TakePicture()));
}

}  // namespace

int main() {
  if (CommandLine::Has("--help")) {
    std::fputs(kHelp, stdout);
    return 0;
  }
  Application::SetVersion("0.1.0");
  engine::Folders::SetProgram("zevrin");
  engine::Folders::SetAssets(ASSETS);
  engine::Assets::AddFolder(ASSETS);
  quellin::RuntimeSettings::Load();
  zevrin::app::RegisterAllTypes();
  Application::Begin();
  engine::Window::Open("Zevrin");
  const engine::SystemInput input;

  std::optional<zevrin::local::Backend> backend;
  auto& services = zevrin::session::Environment::Instance().Current();
  if (const auto address = CommandLine::Value("--backend")) {
    services.apiRequestBaseUrl = *address;
  } else {
    backend.emplace(engine::Folders::Persistent() + "/local/backend.json");
    services.apiRequestBaseUrl = backend->Address();
  }

  std::optional<engine::HostSocket> host;
  if (const auto path = CommandLine::Value("--control")) {
    host.emplace(*path, engine::Scenes::Deliver);
    engine::Frame::RunFirst([&] { host->Poll(); });
  }
  if (const auto seconds = CommandLine::Value("--seconds")) {
    const double length = engine::ParseNumber<double>(*seconds).value_or(0);
    engine::RealDelay(length).WhenDone(Application::Quit);
  }

  if (const auto file = CommandLine::Value("--record")) {
    engine::Guarded("--record", nullptr, [&] { engine::AudioOutput::RecordTo(*file); });
  }
  if (const auto file = CommandLine::Value("--microphone")) {
    engine::Guarded("--microphone", nullptr, [&] {
      engine::Microphone::AddStandIn(*file, engine::ReadSound(engine::Assets::ReadFile(*file)));
    });
  }
  if (!CommandLine::Has("--headless")) engine::AudioOutput::UseSoundCard();

  const auto firstScene = engine::OpenScene("scenes/First").WhenOpen();
  firstScene.WhenDone([&] {
    if (firstScene.Status() != engine::TaskStatus::Succeeded) Application::Quit();
  });
  engine::OpenScene("scenes/Meadow", engine::LoadMode::Additive);
  if (const auto file = CommandLine::Value("--picture")) {
    Application::Quitting().Add([file] { SavePicture(*file); });
  }
  if (!engine::Window::IsOpen() && !CommandLine::Has("--headless")) {
    engine::RealDelay(2).WhenDone([] {
      const std::string file = engine::Folders::Temporary() + "/zevrin.png";
      SavePicture(file);
      engine::LogInfo("There is no display. What is to be seen lies in " + file);
    });
  }
  Application::Run();
  engine::AudioOutput::LeaveSoundCard();
  engine::LogInfo("Ended after " + std::to_string(engine::Clock::Frame()) + " frames");
  return firstScene.Status() == engine::TaskStatus::Succeeded ? 0 : 1;
}

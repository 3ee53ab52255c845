#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <optional>
#include <set>

#include "app/AllTypes.h"
#include "app/Arrival.h"
#include "app/Company.h"
#include "app/Guest.h"
#include "app/Journal.h"
#include "app/Performer.h"
#include "app/Services.h"
#include "app/Usage.h"
#include "app/Wanderer.h"
#include "app/WorldAddress.h"
#include "engine/core/Console.h"
#include "engine/core/Printable.h"
#include "engine/input/SystemInput.h"
#include "engine/loop/Clock.h"
#include "engine/loop/Frame.h"
#include "engine/media/AudioOutput.h"
#include "engine/media/Microphone.h"
#include "engine/media/VideoDevices.h"
#include "engine/platform/Application.h"
#include "engine/platform/ChildProcess.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/HostSocket.h"
#include "engine/platform/Options.h"
#include "engine/platform/Pages.h"
#include "engine/platform/ProcessFolder.h"
#include "engine/platform/Rescue.h"
#include "engine/scene/Asset.h"
#include "engine/scene/SceneFile.h"
#include "engine/text/Numbers.h"
#include "engine/view/View.h"
#include "engine/view/Window.h"
#include "engine/xr/OpenXRLoader.h"
#include "links/LinkBack.h"
#include "local/world/LocalWorld.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

using engine::Application;
using engine::CommandLine;
using zevrin::app::Arrival, zevrin::app::Services;
using zevrin::app::Guest, zevrin::app::Journal, zevrin::app::Performer;
using zevrin::app::Wanderer, zevrin::app::WorldAddress;
using zevrin::local::LocalWorld;
using zevrin::session::ZevConfig;

namespace {

/// Of what was asked for and could not be done, while the program goes on.
bool hasFailed = false;

void SavePicture(const std::string& file) {
  try {
    engine::WriteFile(file, engine::WritePng(engine::View::TakePicture()));
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "There is no picture: %s\n", failure.what());
    hasFailed = true;
  }
}

/// Errors go to the terminal as they stand, except when the connection fails: Presence copes with
/// that, and Journal tells it in plain words.
void ShowErrors() {
  constexpr auto kNothing = static_cast<engine::LogLevel>(3);
  engine::Console::ShowFrom(kNothing);
  engine::Console::AddListener([](const engine::LogLine& line) {
    if (line.level != engine::LogLevel::Error) return;
    if (line.text.starts_with("[QuellinRoomLauncher]")) return;
    if (line.text.starts_with("(quellin) Connection error.")) return;
    if (line.text.starts_with("[AgoraMainBehaviour] No channel found")) return;  // left meanwhile
    static std::set<std::string> told;  // what is asked for again may fail again
    if (!told.insert(line.text).second) return;
    std::fprintf(stderr, "error: %s\n", engine::Printable(line.text).c_str());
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
  if (const auto file = CommandLine::Value("--record")) engine::AudioOutput::RecordTo(*file);
  if (const auto file = CommandLine::Value("--microphone")) {
    engine::Microphone::AddStandIn(*file, engine::ReadSound(engine::ReadFile(*file)));
  }
  if (!CommandLine::Has("--headless")) engine::AudioOutput::UseSoundCard();
}

/// A visitor has files of his own, which go with him, and leaves the terminal to others.
class Visitor {
 public:
  Visitor() {
    engine::Folders::SetRoot(files_);
    if (!std::freopen("/dev/null", "w", stdout)) std::perror("/dev/null");
    if (const auto owner = CommandLine::Value("--for")) {
      engine::ChildProcess::EndWithParent(engine::ParseNumber<int>(*owner).value_or(0));
    }
  }
  ~Visitor() {
    std::error_code ignored;
    std::filesystem::remove_all(files_, ignored);
  }

 private:
  std::filesystem::path files_ = engine::ProcessFolder::Path() + "/visitor";
};

/// Without a browser, as on many a screen for a show, he can read a page elsewhere.
void OfferUnopenedPages() {
  engine::WhenPageFails([](const std::string& address) {
    constexpr float kToRead = 8;  // seconds
    engine::Clipboard::Set(address);
    zevrin::session::ShowToast(zevrin::ui::NotificationType::Failed, "pagecopied", kToRead);
  });
}

/// The first scene starts it, if one is connected. Who asks for a phone has none, nor has a
/// visitor.
void OfferHeadset() {
  const auto platform = CommandLine::Value("--platform");
  const bool isPhone = platform == "Android" || platform == "Ios";
  const bool isSeen = !CommandLine::Has("--headless") && !CommandLine::Value("--visitor");
  if (isPhone || !isSeen || !engine::OpenXRLoader::IsThere()) return;
  auto& headsets = engine::Assets::Make<engine::XRManager>("Headsets");
  headsets.loaders = {&engine::Assets::Make<engine::OpenXRLoader>("OpenXR")};
}

/// Somebody at a window is led out of a space that ends the program, but once: never in a ring. Any
/// other run fails.
void PrepareRescue() {
  const bool isSeen = engine::Window::IsOpen() && !CommandLine::Has("--visitor");
  const bool isToEnd = CommandLine::Value("--seconds") || CommandLine::Value("--left");
  using Command = std::vector<std::string>;
  engine::Rescue::Prepare(isSeen && !isToEnd ? zevrin::app::StartWithoutPlace() : Command());
}

/// Answers with the first one.
engine::Task<engine::Scene> OpenScenes() {
  const auto first = engine::OpenScene("scenes/First").WhenOpen();
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  engine::OpenScene("scenes/Welcome", engine::LoadMode::Additive);
  return first;
}

/// Answers with the small world, if it has started one.
std::unique_ptr<LocalWorld> ChooseWorld() {
  if (const auto file = CommandLine::Value("--services")) {
    const auto services = Services::Read(*file);
    std::ranges::for_each(services.Remarks(), Journal::Say);
    services.Use();
    services.KeepApart();
    return nullptr;
  }
  if (const auto server = CommandLine::Value("--server")) {
    WorldAddress::Ask(*server).Use();
    return nullptr;
  }
  auto local = std::make_unique<LocalWorld>(!CommandLine::Has("--log"));
  WorldAddress{.ports = local->Ports()}.Use();
  return local;
}

int Run() {
  const auto local = ChooseWorld();
  if (local) engine::Frame::RunFirst([&] { local->Watch(); });
  if (const auto space = CommandLine::Value("--space")) {
    zevrin::app::CheckSpace(*space);
    ZevConfig::defaultSceneName = *space;
  }
  if (const auto file = CommandLine::Value("--camera")) {
    engine::VideoDevices::AddStandIn(*file, *file);
  }

  engine::Window::Open("Zevrin");
  TakePictures();  // before any scene hears of the end: what belongs to others leaves with the room
  const engine::SystemInput input;
  UseSound();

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
    auto& wanderer = engine::SceneObject::Make("Wanderer").Add<Wanderer>();
    wanderer.said = engine::ParseNumber<int>(CommandLine::Value("--said").value_or("")).value_or(0);
    wanderer.Owner().KeepAcrossScenes();
  }
  if (CommandLine::Value("--microphone") || CommandLine::Value("--camera")) {
    engine::SceneObject::Make("Performer").Add<Performer>();
  }
  OfferUnopenedPages();
  OfferHeadset();
  PrepareRescue();
  const auto firstScene = OpenScenes();
  firstScene.WhenDone([&] {
    if (firstScene.Status() != engine::TaskStatus::Succeeded) Application::Quit();
  });
  Application::Run();
  engine::AudioOutput::LeaveSoundCard();
  Journal::Say(Journal::Summary());
  hasFailed |= firstScene.Status() != engine::TaskStatus::Succeeded || Arrival::IsStuck();
  return hasFailed ? 1 : 0;
}

/// Whoever is new would be somebody else at each start. Who was here before can enter all the same.
void CheckFiles() {
  try {
    engine::Folders::CheckWritable();
  } catch (const std::exception& failure) {
    const std::filesystem::path files = engine::Folders::Persistent();
    std::error_code unreadable;
    if (!exists(files / "credentials.json", unreadable) && !exists(files / "worlds", unreadable)) {
      throw;
    }
    std::fprintf(stderr, "%s\n", failure.what());
  }
}

}  // namespace

int main() {
  if (CommandLine::Has("--help")) {
    std::fputs(engine::ReadFile(ASSETS "/help.txt").c_str(), stdout);
    return 0;
  }
  if (CommandLine::Has("--version")) {
    std::puts("Zevrin " VERSION);
    return 0;
  }
  if (const auto socket = CommandLine::Value("--hand-over")) {
    return zevrin::links::LinkBack::HandOver(*socket, CommandLine::Value("--link").value_or(""));
  }
  if (!CommandLine::Has("--log")) ShowErrors();
  Application::SetVersion(VERSION);
  engine::Folders::SetProgram("zevrin");
  engine::Folders::SetAssets(ASSETS);
  engine::Assets::AddFolder(ASSETS);
  try {
    zevrin::app::CheckCommandLine();
    std::optional<Visitor> visitor;
    if (CommandLine::Value("--visitor")) {
      visitor.emplace();
    } else {
      CheckFiles();
      engine::ProcessFolder::ClearUp();
    }
    quellin::RuntimeSettings::Load();
    zevrin::app::RegisterAllTypes();
    Application::Begin();
    return Run();
  } catch (const engine::UsageError& mistake) {
    std::fprintf(stderr, "%s\n", engine::Printable(mistake.what()).c_str());
    return mistake.kExitStatus;
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "%s\n", failure.what());
    return 1;
  }
}

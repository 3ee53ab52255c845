#pragma once
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "app/AllTypes.h"
#include "app/WorldAddress.h"
#include "engine/input/TestDevices.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneFile.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/Texts.h"
#include "engine/ui/InputField.h"
#include "engine/ui/RectTransform.h"
#include "local/world/WorldServers.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "session/Environment.h"

namespace zevrin::app {

constexpr auto kEmail = "ada@home.test";
constexpr auto kPassword = "Analytical-1843";

/// The program's first scene beside a local world of its own, and somebody in front of it.
struct ProgramTest : testing::Test {
  /// Starts the program as earlier runs have left it.
  void Start(const std::function<void()>& before = [] {}) {
    engine::Screen::Set(1280, 720);
    engine::Assets::AddFolder(ASSETS);
    engine::Folders::SetAssets(ASSETS);
    quellin::RuntimeSettings::Load();
    RegisterAllTypes();
    devices.emplace();
    local.emplace(local::WorldServers::Settings{.assets = ASSETS,
                                                .data = world.platform.folder + "/backend.json"});
    WorldAddress{.ports = local->Ports()}.Use();
    before();
    engine::OpenScene("scenes/First");
    world.Frames(2);
  }

  /// Lives a run in a process of its own: it leaves nothing behind but files.
  void InAnEarlierRun(const std::function<void()>& live) {
    const pid_t process = fork();
    if (process == 0) {
      Start();
      live();
      TearDown();
      engine::Preferences::Save();
      _exit(HasFailure());
    }
    int status = 0;
    waitpid(process, &status, 0);
    EXPECT_EQ(status, 0);
  }

  void TearDown() override {
    EXPECT_THAT(world.lines.Texts(),
                testing::Each(testing::Not(testing::AnyOf(testing::HasSubstr(kPassword),
                                                          testing::ContainsRegex("[0-9a-f]{64}")))))
        << "a password or token was logged";
  }

  static void SetBackend(const std::string& address) {
    session::Environment::Instance().Current().apiRequestBaseUrl = address;
  }

  static bool IsSeen(const std::string& name) { return engine::Scenes::FindObject(name); }
  static std::string TextIn(const std::string& field) {
    return engine::Scenes::FindObject(field)->Get<engine::InputField>()->Text();
  }

  void Click(const std::string& name) {
    EXPECT_TRUE(Until([] { return !IsSeen("LoadingSheet"); })) << "a space still loads";
    Press(name);
  }
  void Press(const std::string& name) { Press(engine::Scenes::FindObject(name)->GetTransform()); }
  void Press(const engine::Transform& control) {
    const auto corners = dynamic_cast<const engine::RectTransform&>(control).WorldCorners();
    Tap(static_cast<engine::Vector2>((corners[0] + corners[2]) / 2));
  }
  void Tap(engine::Vector2 place) {
    devices->mouse.MoveTo(place);
    devices->mouse.Press(engine::MouseButton::Left);
    world.Frames();
    devices->mouse.Release(engine::MouseButton::Left);
    world.Frames();
  }
  void Type(const std::string& field, const std::string& text) {
    engine::Scenes::FindObject(field)->Get<engine::InputField>()->SetText("");
    Click(field);
    devices->keyboard.Type(text);
    world.Frames();
  }
  /// The first step of the pop-up, unless that is behind him.
  void SayWho(const std::string& nextField) {
    if (IsSeen(nextField)) return;
    Type("Email", kEmail);
    Click("Next");
    EXPECT_TRUE(Until([&] { return IsSeen(nextField); }));
    world.Frames();
  }
  void SignIn(const std::string& password) {
    SayWho("Password");
    Type("Password", password);
    Click("Enter");
  }
  void AskForAccount() {
    SayWho("NewPassword");
    Type("NewPassword", kPassword);
    Click("Accept");
    Click("Register");
  }
  void Register() {
    AskForAccount();
    EXPECT_EQ(NextToast(), "You are signed in");
  }

  static std::vector<std::string> Toasts() {
    std::vector<std::string> texts;
    for (const auto* label :
         engine::Scenes::FindObject("NoticeList")->GetAllDownwards<engine::Label>()) {
      texts.push_back(label->text);
    }
    return texts;
  }
  /// Lives some frames while the network does its work, which takes real time.
  template <class Condition>
  bool Until(Condition condition, int mostFrames = 20'000) {
    for (int i = 0; i < mostFrames && !condition(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      world.Frames();
    }
    return condition();
  }
  /// Waits for one, and until it has gone. A second would be told, too.
  std::string NextToast() {
    Until([] { return !Toasts().empty(); });
    Until([] { return false; }, 20);
    const auto toasts = Toasts();
    EXPECT_TRUE(world.Until([] { return Toasts().empty(); }, 5));
    return engine::Join(toasts, " and ");
  }

  engine::TestWorld world;
  std::optional<engine::TestDevices> devices;
  std::optional<local::WorldServers> local;
};

}  // namespace zevrin::app

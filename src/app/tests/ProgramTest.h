#pragma once
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "app/AllTypes.h"
#include "app/PlayerAvatar.h"
#include "app/WorldAddress.h"
#include "engine/input/TestDevices.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneFile.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/Texts.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "local/world/WorldServers.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "rooms/QuellinRoomLauncher.h"
#include "session/Environment.h"
#include "session/HostActions.h"

namespace zevrin::app {

constexpr auto kEmail = "ada@home.test";
constexpr auto kPassword = "Analytical-1843";

/// The program's first scene beside a local world of its own, and somebody in front of it.
struct ProgramTest : testing::Test {
  /// Starts the program as earlier runs have left it.
  void Start(const std::function<void()>& before = [] {}) {
    Prepare();
    before();
    engine::OpenScene("scenes/First");
    world.Frames(2);
  }
  /// All that comes before the first scene.
  void Prepare() {
    engine::Screen::Set(1280, 720);
    engine::Assets::AddFolder(ASSETS);
    engine::Folders::SetAssets(ASSETS);
    quellin::RuntimeSettings::Load();
    RegisterAllTypes();
    devices.emplace();
    OpenWorld();
  }

  virtual void OpenWorld() {
    local.emplace(local::WorldServers::Settings{.assets = ASSETS,
                                                .data = world.platform.folder + "/backend.json"});
    WorldAddress{.ports = local->Ports()}.Use();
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

  /// Also one that is not active; none if there is none.
  static engine::SceneObject* Find(const std::string& name) {
    auto scenes = engine::Scenes::All();
    scenes.push_back(engine::Scenes::Kept());
    for (const engine::Scene& scene : scenes) {
      for (const auto* root : scene.Roots()) {
        if (auto* found = FindBelow(*root, name, engine::Seen::All)) return found;
      }
    }
    return nullptr;
  }
  static engine::SceneObject* FindBelow(const engine::SceneObject& object, const std::string& name,
                                        engine::Seen seen = engine::Seen::Active) {
    for (const auto* each : object.GetAllDownwards<engine::Transform>(seen)) {
      if (each->Owner().name == name) return &each->Owner();
    }
    return nullptr;
  }
  /// Whether opening the menu would show it.
  static bool IsInMenu(const std::string& name) {
    const auto* tools = engine::Scenes::FindObject("Tools");
    const auto* menu = tools ? tools->GetTransform().Find("Menu") : nullptr;
    const auto* entry = menu ? FindBelow(menu->Owner(), name, engine::Seen::All) : nullptr;
    if (!entry || !entry->Get<engine::Button>() || name == "Close") return false;
    for (const auto* at = &entry->GetTransform(); at != menu; at = at->Parent()) {
      if (!at->Owner().IsActive()) return false;
    }
    return true;
  }
  /// The entries of the menu count: Press() opens it.
  static bool IsSeen(const std::string& name) {
    return engine::Scenes::FindObject(name) || IsInMenu(name);
  }
  static std::string TextIn(const std::string& field) {
    return engine::Scenes::FindObject(field)->Get<engine::InputField>()->Text();
  }

  /// Whether he is in that space at last, and sees it.
  bool ComesTo(const std::string& space) {
    return Until(
        [&] { return engine::Scenes::Active().Name() == space && !IsSeen("LoadingSheet"); });
  }
  /// The room that he is in; none if there is none.
  static std::string Room() {
    const auto& launcher = rooms::QuellinRoomLauncher::Instance;
    return launcher && launcher->isConnectedToRoom() ? launcher->currentRoomName() : "";
  }

  /// By the keyboard, to any side. Who walks out of the space can, too.
  bool CanWalk() {
    for (const engine::Key key : {engine::Key::S, engine::Key::W, engine::Key::A, engine::Key::D}) {
      if (!PlayerAvatar::Current || !PlayerAvatar::Current->Avatar()) return false;
      const engine::Ref avatar = PlayerAvatar::Current->Avatar();
      const auto from = avatar->GetTransform().Position();
      Hit(key, 0.6);
      if (!avatar || Distance(avatar->GetTransform().Position(), from) > 0.3f) return true;
    }
    return false;
  }

  void Click(const std::string& name) {
    EXPECT_TRUE(Until([] { return !IsSeen("LoadingSheet"); })) << "a space still loads";
    Press(name);
  }
  void Press(const std::string& name) {
    if (!engine::Scenes::FindObject(name) && IsInMenu(name)) Press("OpenMenu");
    const auto* control = engine::Scenes::FindObject(name);
    ASSERT_TRUE(control) << name << " is not there";
    Press(control->GetTransform());
  }
  void Press(const engine::Transform& control) { Tap(ScrollTo(control)); }
  /// Answers where it is then.
  static engine::Vector2 ScrollTo(const engine::Transform& control) {
    if (const auto* canvas = control.Owner().GetUpwards<engine::Canvas>()) {
      engine::RebuildLayout(canvas->GetRect());
    }
    const auto middleOf = [](const engine::Transform& part) {
      const auto corners = dynamic_cast<const engine::RectTransform&>(part).WorldCorners();
      return static_cast<engine::Vector2>((corners[0] + corners[2]) / 2);
    };
    for (const auto* at = &control; at; at = at->Parent()) {
      auto* view = at->Owner().Get<engine::ScrollView>();
      if (!view || !view->vertical) continue;
      auto& content = *view->content;
      content.SetPosition(content.Position() +
                          engine::Vector3{0, middleOf(*at).y - middleOf(control).y, 0});
      view->SetPosition(view->Position());
    }
    return middleOf(control);
  }
  /// By its button.
  void Close(const std::string& screen) {
    Press(FindBelow(*engine::Scenes::FindObject(screen), "Close")->GetTransform());
  }
  /// Where no visit is open there is no menu to do it by.
  void SignOut() {
    EXPECT_TRUE(Until([] { return !IsSeen("LoadingSheet"); })) << "a space still loads";
    if (IsSeen("SignOut")) {
      Press("SignOut");
      return Press("ReallySignOut");
    }
    world.Add<session::ZevConfigHelper>().LogOut();
    world.Frames(2);
  }
  void Hit(engine::Key key, double seconds = 0.05) {
    devices->keyboard.Press(key);
    world.Seconds(seconds);
    devices->keyboard.Release(key);
    world.Frames(2);
  }
  virtual void Tap(engine::Vector2 place) {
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
    if (IsSeen("Accept")) Click("Accept");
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
    EXPECT_TRUE(world.Until([] { return Toasts().empty(); }, 10));
    return engine::Join(toasts, " and ");
  }

  engine::TestWorld world;
  std::optional<engine::TestDevices> devices;
  std::optional<local::WorldServers> local;
};

}  // namespace zevrin::app

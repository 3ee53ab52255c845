#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "app/AllTypes.h"
#include "engine/input/TestDevices.h"
#include "engine/platform/HostSocket.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneFile.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/Texts.h"
#include "engine/ui/InputField.h"
#include "engine/ui/RectTransform.h"
#include "local/backend/Backend.h"
#include "session/Environment.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"

namespace zevrin::app {
namespace {

using engine::Scenes;
using session::ZevConfig;
using session::ZevLogin;
using testing::AnyOf;
using testing::ContainsRegex;
using testing::Each;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

constexpr auto kEmail = "ada@home.test";
constexpr auto kPassword = "Analytical-1843";
constexpr auto kNoServer = "The server can't be reached. Please try again later";

/// The program's first scene beside a backend of its own, and somebody in front of it.
struct SignInTest : testing::Test {
  /// Starts the program as earlier runs have left it.
  void Start(const std::function<void()>& before = [] {}) {
    engine::Screen::Set(1280, 720);
    engine::Assets::AddFolder(ASSETS);
    RegisterAllTypes();
    devices.emplace();
    backend.emplace(world.platform.folder + "/backend.json");
    SetBackend(backend->Address());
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
                Each(Not(AnyOf(HasSubstr(kPassword), ContainsRegex("[0-9a-f]{64}")))))
        << "a password or token was logged";
  }

  static void SetBackend(const std::string& address) {
    session::Environment::Instance().Current().apiRequestBaseUrl = address;
  }

  static bool IsSeen(const std::string& name) { return Scenes::FindObject(name); }
  static std::string TextIn(const std::string& field) {
    return Scenes::FindObject(field)->Get<engine::InputField>()->Text();
  }

  void Click(const std::string& name) {
    auto& rect = dynamic_cast<engine::RectTransform&>(Scenes::FindObject(name)->GetTransform());
    const auto corners = rect.WorldCorners();
    devices->mouse.MoveTo(static_cast<engine::Vector2>((corners[0] + corners[2]) / 2));
    devices->mouse.Press(engine::MouseButton::Left);
    world.Frames();
    devices->mouse.Release(engine::MouseButton::Left);
    world.Frames();
  }
  void Type(const std::string& field, const std::string& text) {
    Scenes::FindObject(field)->Get<engine::InputField>()->SetText("");
    Click(field);
    devices->keyboard.Type(text);
    world.Frames();
  }
  void SignIn(const std::string& password) {
    Type("Email", kEmail);
    Type("Password", password);
    Click("Enter");
  }
  void Register() {
    Type("Email", kEmail);
    Type("Password", kPassword);
    Click("Register");
    EXPECT_EQ(NextToast(), "You are signed in");
  }

  static std::vector<std::string> Toasts() {
    std::vector<std::string> texts;
    for (const auto* label : Scenes::FindObject("NoticeList")->GetAllDownwards<engine::Label>()) {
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
    world.Seconds(2);
    EXPECT_THAT(Toasts(), IsEmpty());
    return engine::Join(toasts, " and ");
  }

  engine::TestWorld world;
  std::optional<engine::TestDevices> devices;
  std::optional<local::Backend> backend;
};

TEST_F(SignInTest, APersonIsRememberedUntilHeSignsOut) {
  InAnEarlierRun([this] {
    EXPECT_TRUE(IsSeen("SignIn"));
    Register();
    EXPECT_FALSE(IsSeen("SignIn"));
    EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
    EXPECT_FALSE(engine::Preferences::Has("ZevAuthorizationToken"));
    EXPECT_TRUE(engine::Credentials::Has("ZevAuthorizationToken"));
  });
  InAnEarlierRun([this] {
    EXPECT_EQ(NextToast(), "You are signed in");
    EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
    Click("SignOut");
    EXPECT_FALSE(ZevConfig::IsTokenSet());
    EXPECT_FALSE(ZevConfig::IsLoggedIn());
    EXPECT_TRUE(IsSeen("SignIn"));
  });
  Start();
  world.Seconds(1);
  EXPECT_FALSE(ZevConfig::IsTokenSet());
  EXPECT_THAT(Toasts(), IsEmpty());
}

TEST_F(SignInTest, SigningOutForgetsInMemoryToo) {
  Start();
  Register();
  Click("SignOut");
  const auto& login = *ZevLogin::instance;
  EXPECT_EQ(login.Login() + login.Password() + login.Token() + login.Driver(), "");
  EXPECT_EQ(login.loginRequest->Password + login.registerRequest->Password, "");
  EXPECT_EQ(TextIn("Email") + TextIn("Password"), "");
  EXPECT_EQ(login.tokenSaver->RestoredValue(), "");

  SignIn(kPassword);
  EXPECT_EQ(NextToast(), "You are signed in");
}

TEST_F(SignInTest, EveryFailureIsToldOnceAndTheNextAttemptSucceeds) {
  Start();
  Register();
  Click("SignOut");

  SignIn("wrong");
  EXPECT_EQ(NextToast(), "The e-mail address or the password is wrong");

  SetBackend("http://127.0.0.1:1");
  SignIn(kPassword);
  EXPECT_EQ(NextToast(), kNoServer);

  engine::HttpServer broken;
  SetBackend(broken.Address());
  for (const char* answer : {"<html>Down</html>", "{}"}) {
    broken.Answer("/**", answer);
    SignIn(kPassword);
    EXPECT_EQ(NextToast(), kNoServer);
  }

  SetBackend(backend->Address());
  SignIn(kPassword);
  Click("Enter");
  Click("Enter");
  EXPECT_EQ(NextToast(), "You are signed in");
}

TEST_F(SignInTest, ATokenThatRanOutLeadsBackToTheForm) {
  InAnEarlierRun([this] { Register(); });
  Start([this] { backend->Change([](local::BackendData& data) { data.tokens.clear(); }); });
  EXPECT_EQ(NextToast(), "Please sign in again");
  SignIn(kPassword);
  EXPECT_EQ(NextToast(), "You are signed in");
}

TEST_F(SignInTest, WithoutANetworkTheTokenIsKeptForLater) {
  InAnEarlierRun([this] { Register(); });
  Start([] { SetBackend("http://127.0.0.1:1"); });
  EXPECT_EQ(NextToast(), kNoServer);
  EXPECT_TRUE(engine::Credentials::Has("ZevAuthorizationToken"));
}

TEST_F(SignInTest, ASecondFactorIsAskedFor) {
  Start();
  Register();
  backend->Change([](local::BackendData& data) { data.people[0].secondFactor = "123456"; });
  Click("SignOut");
  SignIn(kPassword);
  ASSERT_TRUE(Until([] { return IsSeen("SecondFactor"); }));
  EXPECT_FALSE(ZevConfig::IsTokenSet());

  Type("Code", "000000");
  Click("Confirm");
  EXPECT_EQ(NextToast(), "The code is wrong");
  Type("Code", "123456");
  Click("Confirm");
  EXPECT_EQ(NextToast(), "You are signed in");
  EXPECT_FALSE(IsSeen("SecondFactor"));
}

TEST_F(SignInTest, AHostCanSteerTheProgram) {
  Start();
  Register();
  const auto token = ZevConfig::ZevAuthorizationToken;
  Scenes::Deliver({"SignOut", "LogOut"});
  Scenes::Deliver({"ZevConfigBridge", "SetParcelId", "12"});
  Scenes::Deliver({"ZevConfigBridge", "SetToken", token});
  EXPECT_TRUE(Until([] { return ZevConfig::IsLoggedIn(); }));
  EXPECT_EQ(ZevConfig::parcelId, 12);
}

}  // namespace
}  // namespace zevrin::app

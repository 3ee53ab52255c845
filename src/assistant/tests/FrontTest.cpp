/*
 * Drives the controller through its buttons, fields and calls, then covers the arithmetic tool and
 * the microphone streamer on their own. Results are read from the status text, from counted log
 * lines and from the address with which the scripted service was opened. The server settings are
 * shared by the whole process, so the fixture fills them anew before it activates the controller.
 * Things move on as a test lives frames or seconds of its world, which is why nearly every action
 * is followed by some.
 */
#include "assistant/AssistantServer.h"
#include "assistant/MathTool.h"
#include "assistant/MicAudioStreamer.h"
#include "assistant/ZevAIController.h"
#include "assistant/tests/AssistantTest.h"
#include "engine/loop/Clock.h"
#include "engine/media/Microphone.h"
#include "engine/media/PcmEncoder.h"
#include "engine/platform/Device.h"
#include "engine/web/FakeWeb.h"

namespace zevrin::assistant {
namespace {

using engine::Button, engine::InputField;
using testing::Contains, testing::Each, testing::ElementsAre, testing::HasSubstr, testing::Not;

/// Takes down what events tell.
struct Ear : engine::Component {
  void Muted() { told.push_back("muted"); }
  void Unmuted() { told.push_back("unmuted"); }
  void Hear(const std::string& pcm16) { sound += pcm16; }

  std::vector<std::string> told;
  std::string sound;
};

struct FrontTest : AssistantTest {
  FrontTest() {
    AssistantServer::Current() = {service.Address(), "guide", ""};
    front.aIRealtimeProxy = &session;
    // Activation in the last line would otherwise connect by itself, before a test has set its own
    // address or answers.
    front.connectOnEnable = false;
    for (auto* input : {&front.emailInput, &front.passwordInput, &front.botIdInput}) {
      *input = &Control<InputField>();
    }
    for (auto* button : {&front.loginButton, &front.connectButton, &front.disconnectButton}) {
      *button = &Control<Button>();
    }
    front.statusText = &Control<engine::Label>();
    front.botDropdown = &Control<engine::Dropdown>();
    front.Owner().SetActive(true);
  }
  // The object stays inactive, so that fields can be set before the component wakes. It is static
  // because the fixture of the streamer uses it too, without deriving from this one.
  template <class T>
  static T& Control() {
    auto& object = engine::SceneObject::Make("Control");
    object.SetActive(false);
    return object.Add<T>();
  }
  // Log lines pile up during a test, so callers compare with a number taken earlier or with the
  // total since the start.
  std::ptrdiff_t Lines(const std::string& start) const {
    return std::ranges::count_if(world.lines.Texts(), [&](auto& line) {
      return line.starts_with("[ZevAIController] " + start);
    });
  }

  ScriptedService service{world, "/api/realtime/backend-proxy"};
  ZevAIController& front = Control<ZevAIController>();
};

TEST_F(FrontTest, SignsInListsTheBotsAndConnectsWithTheToken) {
  engine::FakeWeb web;
  web.Answer("POST /login", 401);
  front.emailInput->SetText("ada@home.test");
  front.passwordInput->SetText("p\"w");
  front.loginButton->OnClick.Raise();
  world.Frames(5);
  EXPECT_EQ(Lines("Login failed: HTTP/1.1 401"), 1);
  EXPECT_EQ(front.statusText->text, "Signing in has failed");

  web.Answer("POST /login", R"({"token": "s3cret&"})");
  web.Answer("GET /api/bot",
             R"({"bots": [{"id": "0123456789", "title": "Guide"}, {"id": "7", "title": "Cook"}]})");
  front.loginButton->OnClick.Raise();
  world.Frames(8);
  EXPECT_EQ(front.statusText->text, "Signed in");
  // The refused login, the accepted login and the list of bots, in this order, hence the indices 1
  // and 2 below.
  ASSERT_EQ(web.Requests().size(), 3u);
  EXPECT_EQ(web.Requests()[1].body, R"({"email":"ada@home.test","password":"p\"w"})");
  EXPECT_EQ(web.Requests()[2].headers.Get("Authorization"), "Bearer s3cret&");
  // A label is the title and the first eight characters of the id; the dots come even behind the
  // short "7". The configured bot "guide" isn't in the service's list and is added at the end.
  EXPECT_THAT(front.botDropdown->options,
              ElementsAre("Guide (01234567...)", "Cook (7...)", "guide"));

  // The outer blanks are trimmed and the inner one is escaped. The & of the token must become %26,
  // or it would begin another parameter.
  front.botIdInput->SetText(" a b ");
  front.connectButton->OnClick.Raise();
  EXPECT_THAT(service.Opening().address, testing::EndsWith("?botId=a%20b&token=s3cret%26"));
  ASSERT_TRUE(Until([&] { return front.statusText->text == "Connected"; }));
  EXPECT_FALSE(front.loginButton->interactable);
  EXPECT_TRUE(front.disconnectButton->Owner().IsActive());

  front.disconnectButton->OnClick.Raise();
  ASSERT_TRUE(Until([&] { return front.statusText->text == "Disconnected"; }));
  // Longer than the first pause of one second before a retry, so a retry after a wanted disconnect
  // would show as a second "Connecting".
  world.Seconds(2);
  EXPECT_TRUE(front.loginButton->interactable);
  EXPECT_EQ(Lines("Connecting"), 1);
  EXPECT_THAT(world.lines.Texts(), Each(Not(HasSubstr("s3cret"))));
}

TEST_F(FrontTest, AsksAServiceThatRefusesAtOnceAndThenLessAndLessOften) {
  // The scripted service doesn't serve this path, so every attempt ends in "Disconnected".
  AssistantServer::Current().address += "/nobody";
  front.Connect();
  // The second line comes from the retry that follows the first failure without a pause.
  ASSERT_TRUE(service.Until([&] { return Lines("Disconnected") == 2; }));
  for (const double pause : {1, 2, 4}) {
    const auto attempts = Lines("Connecting");
    // Stops 0.1 seconds short of the pause, where nothing may have happened yet; the single frame
    // of 0.2 seconds then steps over it.
    world.Seconds(pause - 0.1);
    EXPECT_EQ(Lines("Connecting"), attempts);
    world.Frames(1, 0.2);
    ASSERT_TRUE(service.Until([&] { return Lines("Disconnected") == attempts + 1; }));
  }
  front.Disconnect();
  // Ten seconds would cover a next pause of 8. The five attempts are the first, the immediate
  // retry and one for each of the three pauses.
  world.Seconds(10);
  EXPECT_EQ(Lines("Connecting"), 5);
}

TEST_F(FrontTest, TellsARefusedKeyFromAServiceThatIsAway) {
  auto& ear = world.Add<Ear>();
  session.onRefused.Add(&ear, &Ear::Muted);
  // Returns how often onRefused was raised for one status. The ear's word doesn't matter here,
  // just the count. Disconnecting before the return ends the retries while this call's server
  // still exists.
  const auto refusals = [&](int status) {
    engine::HttpServer server;
    server.Answer("GET /api/realtime/backend-proxy",
                  [status](const engine::HttpRequest&) -> engine::HttpResponse { return status; });
    AssistantServer::Current().address = server.SocketAddress();
    ear.told.clear();
    const auto before = Lines("Disconnected");
    front.Connect();
    EXPECT_TRUE(service.Until([&] { return Lines("Disconnected") > before; }));
    front.Disconnect();
    return ear.told.size();
  };
  EXPECT_EQ(refusals(401), 1u);
  EXPECT_EQ(refusals(403), 1u);
  EXPECT_EQ(refusals(503), 0u);
}

TEST_F(FrontTest, ConnectsToTheBotThatIsChosen) {
  engine::FakeWeb web;
  web.Answer("POST /login", R"({"token": "t"})");
  web.Answer("GET /api/bot", R"({"bots": [{"id": "0123456789", "title": "Guide"},)"
                             R"( {"id": "77aa88bb99", "title": "Poet"}]})");
  front.loginButton->OnClick.Raise();
  world.Frames(8);
  EXPECT_THAT(front.botDropdown->options,
              ElementsAre("Guide (01234567...)", "Poet (77aa88bb...)", "guide"));
  EXPECT_EQ(front.botDropdown->Value(), 2)
      << "the field names one that isn't in the service's list";
  // Choosing is enough to connect, without a press of the button. The address carries the whole
  // id, not the shortened one of the label.
  front.botDropdown->SetValue(0);
  EXPECT_EQ(front.currentBotId(), "0123456789");
  EXPECT_THAT(service.Opening().address, testing::EndsWith("?botId=0123456789&token=t"));
}

TEST_F(FrontTest, TriesNothingByItselfWhileSomebodyMayChooseABot) {
  AssistantServer::Current().address += "/nobody";
  // An active id field means that a user could be choosing, which holds back the retries. In the
  // other tests the field stays inactive, as Control() made it.
  front.botIdInput->Owner().SetActive(true);
  front.Connect();
  ASSERT_TRUE(service.Until([&] { return Lines("Disconnected") == 1; }));
  world.Seconds(5);
  EXPECT_EQ(Lines("Connecting"), 1);
  front.botIdInput->Owner().SetActive(false);
  world.Frames(2);
  EXPECT_EQ(Lines("Connecting"), 2);
}

TEST_F(FrontTest, TellsOnceOfEachChangeOfTheMicrophone) {
  auto& ear = world.Add<Ear>();
  front.onMicrophoneMuted.Add(&ear, &Ear::Muted);
  front.onMicrophoneUnMuted.Add(&ear, &Ear::Unmuted);
  // Enabling comes before the permission and raises nothing; it is the permission that then raises
  // "unmuted", once.
  front.EnableMicrophone();
  world.Frames(2);
  EXPECT_THAT(ear.told, ElementsAre()) << "the user hasn't allowed it";
  front.AllowMicrophone(true);
  world.Frames(2);
  front.DisableMicrophone();
  world.Frames(2);
  EXPECT_THAT(ear.told, ElementsAre("unmuted", "muted"));
}

TEST(MathTool, DoesSumsAndRefusesNonsense) {
  engine::TestWorld world;
  const auto& math = world.Add<MathTool>();
  // 8-2-1 has to be grouped from the left: (8-2)-1 is 5, whereas 8-(2-1) would be 7.
  const std::pair<const char*, float> sums[] = {
      {"2+3", 5}, {" 2 + 3 * 4 ", 14}, {"(2+3)*-4", -20}, {"7/2", 3.5}, {"8-2-1", 5}, {"7%4", 3}};
  for (const auto& [sum, result] : sums) EXPECT_EQ(math.Evaluate(sum), result) << sum;
  // Results that aren't finite count as nonsense too: 1e38*10 is beyond the largest float, about
  // 3.4e38.
  for (const std::string nonsense : {"", "2+", "(2", "2 3", "1/0", "inf", "1e38*10"}) {
    EXPECT_TRUE(std::isnan(math.Evaluate(nonsense))) << nonsense;
  }
  // Nesting this deep must be turned down before it can exhaust the stack.
  EXPECT_TRUE(std::isnan(math.Evaluate(std::string(1'000'000, '('))));
  // One error for each of the seven strings above and one for the brackets.
  EXPECT_EQ(world.lines.Texts(engine::LogLevel::Error).size(), 8u);

  EXPECT_EQ(math.DecimalToBinary(5), "0000 0000 0000 0101");
  // Digits are filled up to 16, and to 32 once the number needs more: 65536 is 2^16 and takes 17.
  EXPECT_EQ(math.DecimalToBinary(65536), "0000 0000 0000 0001 0000 0000 0000 0000");
}

struct MicAudioStreamerTest : testing::Test {
  MicAudioStreamerTest() {
    setenv("SDL_AUDIODRIVER", "none", 1);  // this machine's own microphones stay out of it
    engine::RegisterMediaTypes();
    streamer.Owner().SetActive(false);
    // Shorter than what is said, so the recording has to run round its ring.
    streamer.microphoneBufferDuration = 1;
    streamer.OnPCM16BufferReceived.Add(&ear, &Ear::Hear);
    streamer.OnMicrophoneEnabled.Add(&ear, &Ear::Unmuted);
    streamer.OnMicrophoneDisabled.Add(&ear, &Ear::Muted);
    // Three seconds at 24,000 samples a second. The pattern repeats after 31,001 samples, more
    // than one turn of the ring, so a piece from the wrong turn would differ. Every value is a
    // whole multiple of 1/32768 and stays below 1.
    for (int i = 0; i < 72'000; ++i) said.push_back(static_cast<float>(i % 31'001) / 32'768);
  }
  void PlugIn() { engine::Microphone::AddStandIn("Headset", {said, 1, 24'000}); }

  engine::TestWorld world;
  Ear& ear = world.Add<Ear>();
  MicAudioStreamer& streamer = FrontTest::Control<MicAudioStreamer>();
  std::vector<float> said;
};

TEST_F(MicAudioStreamerTest, HandsOnAllThatIsSaidExceptWhileItIsMuted) {
  streamer.Owner().SetActive(true);
  world.Seconds(1);
  // Comes a second after activation, so the streamer has to find a device that wasn't there when
  // it began.
  PlugIn();
  world.Seconds(2.5);
  // More than two seconds of 24,000 samples with two bytes each, 96,000 bytes.
  EXPECT_GT(ear.sound.size(), 2 * 24'000u * 2);
  EXPECT_TRUE(engine::PcmEncoder::Encode(said).starts_with(ear.sound)) << "twice round the ring";

  ear.sound.clear();
  streamer.SetMicrophoneMuted(true);
  world.Seconds(0.7);
  streamer.SetMicrophoneMuted(false);
  world.Seconds(0.2);
  EXPECT_GT(ear.sound.size(), 0u);
  // Less than a quarter of a second. If the muted 0.7 seconds were handed on late, there would be
  // about 0.9 seconds.
  EXPECT_LT(ear.sound.size(), 0.25 * 24'000 * 2);

  streamer.EnableMicrophone(false);
  // One pair for the whole test: muting in between raised neither event, unlike switching on and
  // off.
  EXPECT_THAT(ear.told, ElementsAre("unmuted", "muted"));
  EXPECT_FALSE(engine::Microphone::IsRecording(""));
}

TEST_F(MicAudioStreamerTest, RecordsNothingWithoutDeviceOrPermissionOrOnceSwitchedOff) {
  streamer.Owner().SetActive(true);
  world.Seconds(5.1);
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("No microphone devices found.")));
  // A start that is still waiting for a device has to be dropped by the switching off, or plugging
  // in the headset would begin a recording.
  streamer.StartMicrophoneAsync();
  streamer.EnableMicrophone(false);
  PlugIn();
  world.Seconds(1);
  engine::Device::SetPermission("android.permission.RECORD_AUDIO", false);
  streamer.EnableMicrophone(true);
  world.Seconds(1);
  EXPECT_THAT(ear.told, ElementsAre());
}

}  // namespace
}  // namespace zevrin::assistant

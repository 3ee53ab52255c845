#include <sys/mman.h>

#include "app/Screens.h"
#include "app/Services.h"
#include "app/tests/ProgramTest.h"
#include "app/tests/Sweeps.h"
#include "engine/loop/Clock.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/scene/FindInScenes.h"
#include "engine/ui/Picking.h"
#include "engine/ui/Toggle.h"
#include "engine/web/FakeWeb.h"
#include "engine/web/NetworkThread.h"
#include "local/backend/Backend.h"
#include "local/backend/City.h"
#include "local/content/ServedSpaces.h"
#include "session/ZevConfig.h"
#include "voice/AgoraCustomAudioTrackController.h"

namespace zevrin::app {
namespace {

using engine::HttpRequest, engine::HttpResponse, engine::Scenes, engine::SceneObject;
using session::ZevConfig;

/// What can happen to a request, and to whoever has sent it.
enum class Fault {
  Down,
  AnswerLost,
  NoAnswer,
  Late,
  LateAndClosed,
  LateAndElsewhere,
  LateForAnother,
  SaysError,
  SaysFalse,
  NoToken,
  Invalid,
  PressedTwice,
  LateAndPressedThrice,
  kCount
};
BOOST_DESCRIBE_ENUM(Fault, Down, AnswerLost, NoAnswer, Late, LateAndClosed, LateAndElsewhere,
                    LateForAnother, SaysError, SaysFalse, NoToken, Invalid, PressedTwice,
                    LateAndPressedThrice)

constexpr auto kBob = "bob@home.test";

/// What people type, by the name of the field.
const std::map<std::string, std::string> kTexts{
    {"NewName", "Adeline"},      {"TopUpAmount", "200"},         {"NewAddress", "0xbeef"},
    {"WithdrawalAmount", "100"}, {"WithdrawalCode", "123456"},   {"LastCode", "123456"},
    {"FirstCode", "123456"},     {"MeetupName", "Rooftop_ab12"}, {"MeetupPassword", "secret"},
    {"Code", "123456"}};

/// What trials in processes of their own tell each other.
struct Board {
  std::array<std::size_t, 4096> tried{};
  std::size_t count = 0;
  char text[1 << 16] = "";

  /// Whether nobody has tried that yet.
  bool IsNew(const std::string& what) {
    const auto hash = std::hash<std::string>{}(what);
    const auto end = tried.begin() + static_cast<std::ptrdiff_t>(count);
    if (std::find(tried.begin(), end, hash) != end) return false;
    tried.at(count++) = hash;
    return true;
  }
  void Write(const std::string& what) { text[what.copy(text, sizeof text - 1)] = 0; }
};

/// Presses every control of the program's screens, and lets each request that comes of it fail in
/// each of these ways. All services answer within this process and without a thread, so that each
/// trial is a fork of the program as it stands, with a backend of its own.
struct FaultsTest : ProgramTest, testing::WithParamInterface<int> {
  static constexpr int kShares = 6;

  void TearDown() override {}

  // The services

  void OpenWorld() override {
    engine::NetworkThread::DoWithout();
    backend.emplace(data);
    content.emplace();
    content->Answer("/1/**", local::ServedSpaces(ASSETS));
    backend->Answer("GET /api/v1/virtual-space/space-aliases", [](auto&, auto& request) {
      return local::ServedSpaces::List(ASSETS, request.headers.Get("X-App-Lang"));
    });
    web.Answer("http://**", [this](const HttpRequest& request) { return Answer(request); });

    Services services = Services::Read(engine::Folders::Assets() + "/services.json");
    services.isSmallWorld = true;
    services.environment->apiRequestBaseUrl = services.environment->mapBaseUrl =
        services.exchangeRatesUrl = backend->Address();
    services.content.BaseURL = content->Address();
    services.Use();
  }
  HttpResponse Ask(HttpRequest request) const {
    request.headers.Set("Host", "backend.test");
    const bool isContent = request.address.starts_with(content->Address());
    return isContent ? content->Respond(request) : backend->Respond(request);
  }
  HttpResponse Answer(const HttpRequest& request) {
    const std::string what = request.method + ' ' + std::string(request.Path());
    if (request.method != "GET") changes.push_back(what);
    if (what != spoiled) return Ask(request);
    switch (fault) {
      case Fault::Down:
        return 503;
      case Fault::AnswerLost:
        Ask(request);
        return HttpResponse::HangUp();
      case Fault::SaysError:
        return R"({"data": {"result": "error", "message": "Not today"}})";
      case Fault::SaysFalse:
        return R"({"data": {"success": false}})";
      case Fault::NoToken:
        return {401, R"({"message": "Unauthenticated."})"};
      case Fault::Invalid:
        return {422, R"({"message": "The data was invalid."})"};
      default:
        return Ask(request);
    }
  }

  // The person

  void Live(double seconds) {
    constexpr double kStep = 0.1;
    for (double passed = 0; passed < seconds; passed += kStep) {
      world.Frames(1, kStep);
      for (const auto& toast : Toasts()) told.insert(toast);
    }
  }
  /// Without numbers: of several that are alike one will do.
  static std::string NameOf(const engine::Selectable& control) {
    const auto* parent = control.GetTransform().Parent();
    std::string name = (parent ? parent->Owner().name + '/' : "") + control.Owner().name;
    std::erase_if(name, [](char c) { return c >= '0' && c <= '9'; });
    return name;
  }
  static std::vector<engine::Ref<engine::Selectable>> Controls() {
    std::vector<engine::Ref<engine::Selectable>> all;
    auto scenes = Scenes::All();
    scenes.push_back(Scenes::Kept());
    for (const auto& scene : scenes) {
      for (const auto* root : scene.Roots()) {
        for (auto* each : root->GetAllDownwards<engine::Selectable>()) {
          if (each->IsActiveAndEnabled() && each->IsInteractable()) all.emplace_back(each);
        }
      }
    }
    return all;
  }
  /// A list that was read again has new buttons.
  static engine::Ref<engine::Selectable> Named(const std::string& name) {
    for (const auto& control : Controls()) {
      if (NameOf(*control) == name) return control;
    }
    return {};
  }
  void FillIn() {
    for (const auto& control : Controls()) {
      if (!control) continue;
      const auto text = kTexts.find(control->Owner().name);
      auto* field = dynamic_cast<engine::InputField*>(control.Get());
      if (field && text != kTexts.end()) field->SetText(text->second);
      auto* box = dynamic_cast<engine::Toggle*>(control.Get());
      if (box && box->Owner().name.starts_with("Accept")) box->SetIsOn(true);
    }
    world.Frames(2);
  }
  static bool CanBeUsed(const engine::Ref<engine::Selectable>& control) {
    if (!control || !control->IsActiveAndEnabled() || !control->IsInteractable()) return false;
    const auto& place = control->GetTransform();
    const auto picked = engine::Pick(ScrollTo(place));
    return picked && picked->object && picked->object->GetTransform().IsBelowOrSame(place);
  }
  bool Use(const engine::Ref<engine::Selectable>& control) {
    FillIn();
    if (!CanBeUsed(control)) return false;
    Press(control->GetTransform());
    return true;
  }
  std::string Register(const std::string& email) const {
    const auto [type, body] = engine::WebForm{
        {"email", email},
        {"password", kPassword},
        {"password_confirmation",
         kPassword}}.Encode();
    const HttpRequest request{"POST", "/api/v1/auth/register", {{"Content-Type", type}}, body, {}};
    return engine::ParseJson(backend->Respond(request).body)["data"]["token"].Text();
  }
  /// Things that he can go on with.
  void GivePossessions() {
    const auto plots = local::City::PlotsOf(local::City::Districts().front());
    const int free = std::ranges::find(plots, local::City::kFree, &local::Plot::status_id)->id;
    backend->Change([free](local::BackendData& data) {
      constexpr std::int64_t kWeek = 7 * 24 * 60 * 60;
      const std::int64_t before = std::time(nullptr) - kWeek;
      for (auto& person : data.people) {
        person.wallet.address = "0xada";
        person.wallet.batteries[0].activated = before;
        person.secondFactor = "123456";
        person.cart = {free};
        const auto id = static_cast<int>(data.orders.size()) + 1;
        data.orders.push_back({.id = id,
                               .user_id = person.profile.user_id,
                               .plots = {free + id},
                               .amount = 900,
                               .created = before,
                               .paid = before});
      }
    });
  }
  /// All that he could lose, or pay twice.
  std::string Worth(const std::string& email) {
    std::string worth;
    backend->Change([&](local::BackendData& data) {
      const auto isHis = [&](const auto& person) { return person.profile.email == email; };
      const auto self = std::ranges::find_if(data.people, isHis);
      const auto count = [&](const auto& list) {
        return std::ranges::count(list, self->profile.user_id,
                                  [](auto& each) { return each.user_id; });
      };
      std::ptrdiff_t batteries = 0;
      for (const auto& battery : self->wallet.batteries) batteries += battery.activated != 0;
      worth = engine::Format(
          "{0} ZVN, {1} sums, {2} in the cart, {3} orders, {4} houses, {5} batteries, to {6}, {7}, "
          "{8}, {9}",
          std::floor(self->balance), self->wallet.transactions.size(), self->cart.size(),
          count(data.orders), count(data.houses), batteries, self->wallet.address,
          self->profile.name, self->language, self->secondFactor);
    });
    return worth;
  }

  // The trials

  /// Answers whether all was well there.
  bool InAFork(const std::function<void()>& live) {
    if (auto* voice = engine::FindInScenes<voice::AgoraCustomAudioTrackController>()) {
      voice->SetPushingInMainThread(true);  // it would wait for its thread for ever
    }
    const std::string kept = engine::ReadFile(data);
    fflush(stdout);
    const pid_t process = fork();
    if (process == 0) {
      isWell = true;
      live();
      fflush(stdout);
      _exit(HasFailure() || !isWell);
    }
    int status = 0;
    waitpid(process, &status, 0);
    engine::WriteFile(data, kept);
    return status == 0;
  }

  void Try(const engine::Ref<engine::Selectable>& control, const std::string& request, Fault way,
           const std::string& wished) {
    const std::string name = NameOf(*control);
    SCOPED_TRACE(name + ", " + request + ", " + engine::ToText(way));
    const std::string before = Worth(kEmail), worthOfBob = Worth(kBob);
    told.clear();
    spoiled = request;
    fault = way;
    const bool isLate = way == Fault::NoAnswer || engine::ToText(way).starts_with("Late");
    web.paused = isLate;
    Use(control);
    if (way == Fault::PressedTwice) Use(control);
    if (way == Fault::LateAndPressedThrice) {
      for (const double pause : {0.2, 1.0}) {
        Live(pause);
        Use(control);
      }
    }
    Live(1);
    if (way == Fault::LateAndClosed) OpenScreen::CloseAny();
    if (way == Fault::LateAndElsewhere) ZevConfig::Instance->LoadSceneRequest("Gallery");
    if (way == Fault::LateForAnother) {
      world.Add<session::ZevConfigHelper>().LogOut();
      Live(1);
      ZevConfig::Instance->SetToken(tokenOfBob);
      web.paused = false;
      told.clear();
    }
    constexpr double kTimeLimit = 60;
    Live(way == Fault::NoAnswer ? kTimeLimit + 5 : isLate ? 8 : 3);
    web.paused = false;
    Live(3);

    if (way == Fault::LateForAnother) {
      EXPECT_EQ(ZevConfig::userProfile()->email, kBob);
      EXPECT_EQ(Worth(kBob), worthOfBob);
      EXPECT_THAT(told, testing::IsEmpty()) << "It is nothing to him";
      return;
    }
    const std::string now = Worth(kEmail);
    EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
    EXPECT_TRUE(now == before || now == wished) << now;
    EXPECT_TRUE(now == wished || !told.empty()) << "He isn't told that it has failed";
    if (now == wished || way == Fault::LateAndClosed || way == Fault::LateAndElsewhere) return;
    fault = Fault::kCount;
    changes.clear();
    EXPECT_TRUE(Use(control ? control : Named(name))) << "He can't try again";
    Live(4);
    EXPECT_EQ(Worth(kEmail), wished) << "when he tries again";
  }

  /// A sixth of the trials, others for each request.
  static bool IsChosen(const std::string& request, int way) {
    return (std::hash<std::string>{}(request) + static_cast<std::size_t>(way)) % 6 == 0;
  }
  void TryAll(const engine::Ref<engine::Selectable>& control) {
    InAFork([&] {
      const std::string before = Worth(kEmail);
      changes.clear();
      Use(control);
      Live(4);
      const std::string now = Worth(kEmail);
      board->Write(now == before ? "" : now + '\n' + engine::Join(changes, "\n"));
    });
    auto lines = engine::Split(board->text, "\n");
    const std::string wished = lines.front();
    lines.erase(lines.begin());
    for (const auto& request : lines) {
      if (!board->IsNew(NameOf(*control) + request)) continue;
      for (int way = 0; way < static_cast<int>(Fault::kCount); ++way) {
        if (!IsWholeSweep() && !IsChosen(request, way)) continue;
        isWell &= InAFork([&] { Try(control, request, static_cast<Fault>(way), wished); });
      }
    }
  }

  void Explore(int depth) {
    FillIn();
    std::vector<engine::Ref<engine::Selectable>> fresh;
    for (int number = 0; const auto& control : Controls()) {
      if (!CanBeUsed(control) || !board->IsNew(NameOf(*control))) continue;
      if (depth > 0 || number++ % kShares == GetParam()) fresh.push_back(control);
    }
    for (const auto& control : fresh) {
      printf("%*s%s\n", 2 * depth, "", NameOf(*control).c_str());  // seen when something fails
      TryAll(control);
      isWell &= InAFork([&] {
        Use(control);
        Live(4);
        Explore(depth + 1);
      });
    }
  }

  engine::FakeWeb web;
  const std::string data = world.platform.folder + "/backend.json";
  std::optional<local::Backend> backend;
  std::optional<engine::HttpServer> content;
  std::vector<std::string> changes;  // what was asked for, other than to read
  std::string spoiled, tokenOfBob;
  Fault fault = Fault::kCount;
  std::set<std::string> told;
  bool isWell = true;
  Board* board =
      new (mmap(nullptr, sizeof(Board), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))
          Board;
};

TEST_P(FaultsTest, EachButtonBearsThem) {
  engine::CommandLine::Set({"test", "--alone"});
  Start();
  AskForAccount();
  tokenOfBob = Register(kBob);
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(ComesTo("Wardrobe"));
  GivePossessions();
  Live(3);
  Press("OpenMenu");
  Explore(0);
  EXPECT_TRUE(isWell);
}
INSTANTIATE_TEST_SUITE_P(Shares, FaultsTest, testing::Range(0, FaultsTest::kShares));

}  // namespace
}  // namespace zevrin::app

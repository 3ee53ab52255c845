/*
 * Presses the controls that a person can reach, notes which requests change his state, and then
 * repeats the press with such a request going wrong in one way after another. Explore walks
 * through the screens depth first, pressing each control in a forked process that writes the new
 * state and its requests to a board in shared memory. TryAll, back in the parent, reads them and
 * forks a trial for each request and fault. There Try compares the backend's data with the
 * messages that he has read and lets him try again. The parent itself never presses what it
 * explores, and the files are put back after each trial.
 */
#include <sys/mman.h>

#include "app/Screens.h"
#include "app/Services.h"
#include "app/tests/ProgramTest.h"
#include "app/tests/Sweeps.h"
#include "booking/ToggleButton.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Application.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/scene/FindInScenes.h"
#include "engine/ui/Picking.h"
#include "engine/ui/Toggle.h"
#include "engine/web/FakeWeb.h"
#include "engine/web/NetworkThread.h"
#include "games/race/FinishLineTrigger.h"
#include "local/backend/Backend.h"
#include "local/backend/City.h"
#include "local/content/ServedSpaces.h"
#include "player/interaction/InteractiveObject.h"
#include "session/ZevConfig.h"
#include "voice/AgoraCustomAudioTrackController.h"

namespace zevrin::app {
namespace {

using engine::HttpRequest, engine::HttpResponse, engine::Scenes, engine::SceneObject;
using games::race::FinishLineTrigger, player::interaction::InteractiveObject;
using session::ZevConfig;

/// What can happen to a request, and to whoever has sent it.
enum class Fault {
  // The service answers 503 and the request never gets to the backend, so nothing may have
  // changed.
  Down,
  // The connection breaks before the backend has seen the request; for AnswerLost it breaks
  // afterwards, when the wish has been carried out already.
  Gone,
  AnswerLost,
  // Requests are held for longer than the time limit of 60 seconds.
  NoAnswer,
  Late,
  // The screen is closed while the answer is still on its way.
  LateAndClosed,
  // He goes to another space meanwhile and returns; for LateAndBackAgain he signs out and in again
  // instead.
  LateAndElsewhere,
  // He signs out and Bob signs in before the answer comes, which must touch neither Bob's account
  // nor what Bob reads.
  LateForAnother,
  SaysError,
  SaysFalse,
  WebPage,
  // The wish is carried out, but the answer has a shape that nobody expects.
  Strange,
  NoToken,
  Invalid,
  PressedTwice,
  LateAndPressedThrice,
  LateAndBackAgain,
  // Both of the Lost ways carry the wish out and drop the answer, while he goes away as in their
  // Late counterparts.
  LostElsewhere,
  LostAndBackAgain,
  // The backend still gets the request, but the program ends before the answer; with QuitBefore
  // the request is lost along with the program.
  QuitAfterwards,
  QuitBefore,
  // The number of ways, and also the value for "nothing goes wrong", as Answer treats it like an
  // ordinary request.
  kCount
};
// Gives the ways their names for messages and for IsLate, which goes by how a name begins. A new
// way has to be added here as well as above; kCount is left out, as it isn't one.
BOOST_DESCRIBE_ENUM(Fault, Down, Gone, AnswerLost, NoAnswer, Late, LateAndClosed, LateAndElsewhere,
                    LateForAnother, SaysError, SaysFalse, WebPage, Strange, NoToken, Invalid,
                    PressedTwice, LateAndPressedThrice, LateAndBackAgain, LostElsewhere,
                    LostAndBackAgain, QuitAfterwards, QuitBefore)

bool IsQuit(Fault way) {
  return way == Fault::QuitAfterwards || way == Fault::QuitBefore;
}
/// He is elsewhere meanwhile, and then does it again.
bool IsAway(Fault way) {
  return way == Fault::LateAndElsewhere || way == Fault::LateAndBackAgain ||
         way == Fault::LostElsewhere || way == Fault::LostAndBackAgain;
}
bool IsLate(Fault way) {
  // Decides whether requests are held back at first. A new way whose name begins with "Late" is
  // included by that alone.
  return way == Fault::NoAnswer || IsQuit(way) || IsAway(way) ||
         engine::ToText(way).starts_with("Late");
}

constexpr auto kBob = "bob@home.test";

/// Where the trials begin: in the menu, of which each share takes other entries, beside the things
/// of a space, or where people sign in.
struct Place {
  enum Kind { Menu, Space, Entrance } kind;
  std::string name;
  int share = 0;
};
constexpr int kMenuShares = 6;
void PrintTo(const Place& place, std::ostream* out) {
  *out << place.name;
}

/// What people type, by the name of the field.
const std::map<std::string, std::string> kTexts{{"NewName", "Adeline"},
                                                {"TopUpAmount", "200"},
                                                {"NewAddress", "0xbeef"},
                                                {"WithdrawalAmount", "100"},
                                                {"WithdrawalCode", "123456"},
                                                {"LastCode", "123456"},
                                                {"FirstCode", "123456"},
                                                {"MeetupName", "Rooftop_ab12"},
                                                {"MeetupPassword", "secret"},
                                                {"Code", "123456"},
                                                {"Email", kEmail},
                                                {"Password", kPassword},
                                                {"NewPassword", kPassword}};

/// What a toast says of his wish.
enum class Meaning { Nothing, Done, NotDone, PerhapsDone };

// Goes by how the toast begins, and whatever isn't listed counts as NotDone. A new message of
// success therefore has to be added here, or a wish that was granted would seem to be reported as
// failed.
Meaning MeaningOf(const std::string& toast) {
  const auto begins = [&](std::initializer_list<const char*> texts) {
    return std::ranges::any_of(texts, [&](auto* text) { return toast.starts_with(text); });
  };
  if (begins({"It may have worked", "No answer came", "Your time isn't saved yet",
              "Your last order got no answer"})) {
    return Meaning::PerhapsDone;
  }
  if (begins({"Paid.", "That has worked", "The lootboxes are yours", "Your order has been placed",
              "Your tokens are on", "The harvest is in", "Your time has been saved",
              "Two-factor sign-in is", "You are signed in", "We have sent you"})) {
    return Meaning::Done;
  }
  // These are about something other than the wish, so they neither confirm nor deny it.
  const bool isAboutOther = begins({"Some of this can't be loaded", "One moment, please",
                                    "You have pressed twice", "That is yours already"});
  return isAboutOther ? Meaning::Nothing : Meaning::NotDone;
}

/// What trials in processes of their own tell each other.
struct Board {
  // Fixed arrays and not strings or vectors, because the board lies in memory that the forks
  // share, while anything on the heap would belong to one process alone.
  std::array<std::size_t, 4096> tried{};
  std::size_t count = 0;
  /// What has come of what was pressed last, by how far in that was: the new state, and then a line
  /// for each request. Empty if nothing has.
  std::array<std::array<char, 4096>, 16> outcomes{};
  /// Of whoever has quit: what he pressed last, the states before and after, and his way to it.
  std::array<char, 4096> left{};

  /// Whether nobody has tried that yet.
  bool IsNew(const std::string& what) {
    // Keeps the hash instead of the text, as it has a fixed size. Asking also marks it as tried,
    // so a second call with the same text answers false, in whichever fork it is made.
    const auto hash = std::hash<std::string>{}(what);
    const auto end = tried.begin() + static_cast<std::ptrdiff_t>(count);
    if (std::find(tried.begin(), end, hash) != end) return false;
    // A board that is full makes at() throw rather than write past the end.
    tried.at(count++) = hash;
    return true;
  }
  static void Write(std::array<char, 4096>& text, const std::string& content) {
    // Copies at most 4095 characters and ends them with a zero, so a longer text is cut off there:
    // of 5000 characters the last 905 are missing.
    text[content.copy(text.data(), text.size() - 1)] = 0;
  }
};

/// Presses every control of the program's screens, and lets each request that comes of it fail in
/// each of these ways. All services answer within this process and without a thread, so that each
/// trial is a fork of the program as it stands, with a backend of its own.
struct FaultsTest : ProgramTest, testing::WithParamInterface<Place> {
  // Replaces the base's version, so that nothing of it runs after these trials.
  void TearDown() override {}

  // The services

  void OpenWorld() override {
    // Comes before the servers, since a fork takes along just the thread that calls it, and a
    // network thread would be missing in each trial.
    engine::NetworkThread::DoWithout();
    backend.emplace(data);
    content.emplace();
    content->Answer("/1/**", local::ServedSpaces(ASSETS));
    backend->Answer("GET /api/v1/virtual-space/space-aliases", [](auto&, auto& request) {
      return local::ServedSpaces::List(ASSETS, request.headers.Get("X-App-Lang"));
    });
    backend->OfferSpaces([] { return local::ServedSpaces::List(ASSETS); });
    web.Answer("http://**", [this](const HttpRequest& request) { return Answer(request); });

    Services services = Services::Read(engine::Folders::Assets() + "/services.json");
    services.isSmallWorld = true;
    // The three addresses all lead to the backend and the content has its own, which is how Ask
    // tells the two apart.
    services.environment->apiRequestBaseUrl = services.environment->mapBaseUrl =
        services.exchangeRatesUrl = backend->Address();
    services.content.BaseURL = content->Address();
    services.Use();
  }
  HttpResponse Ask(HttpRequest request) {
    // Notes what has really arrived. Faults that answer without coming here leave no trace, and
    // the comparison with the toasts relies on that.
    heard.insert(NameOf(request));
    request.headers.Set("Host", "backend.test");
    const bool isContent = request.address.starts_with(content->Address());
    return isContent ? content->Respond(request) : backend->Respond(request);
  }
  static std::string NameOf(const HttpRequest& request) {
    return request.method + ' ' + std::string(request.Path());
  }
  /// A raven's questions, or a link. Who goes away meanwhile doesn't want it any more.
  static bool JustAsks(const std::string& request) {
    return request.find("/vorq-quest") != request.npos || request.ends_with("/createTimedEvent");
  }
  HttpResponse Answer(const HttpRequest& request) {
    const std::string what = NameOf(request);
    const bool isRepeated = what.ends_with("/events/mine");  // by itself, until it has arrived
    // Collects what Explore writes down as the outcome of a press: whatever isn't a GET, and the
    // questions too, however they are sent. The repeated request is left out, as it would be put
    // down to whichever control was pressed last.
    if ((request.method != "GET" && !isRepeated) || JustAsks(what)) changes.push_back(what);
    // Just the spoiled request is affected, but each time it is sent, until the fault is set back
    // to kCount.
    if (what != spoiled) return Ask(request);
    switch (fault) {
      case Fault::Down:
        return 503;
      case Fault::Gone:
        return HttpResponse::HangUp();
      case Fault::AnswerLost:
      case Fault::LostElsewhere:
      case Fault::LostAndBackAgain:
        // Carried out first and then cut off, so the backend has changed and he can't know it.
        Ask(request);
        return HttpResponse::HangUp();
      case Fault::SaysError:
        return R"({"data": {"result": "error", "message": "Not today"}})";
      case Fault::SaysFalse:
        return R"({"data": {"success": false}})";
      case Fault::WebPage:
        return "<html>Welcome to our hotel</html>";
      case Fault::Strange:
        Ask(request);
        return R"({"data": [[7]]})";
      case Fault::NoToken:
        return {401, R"({"message": "Unauthenticated."})"};
      case Fault::Invalid:
        return {422, R"({"message": "The data was invalid."})"};
      default:
        // The late ways, the repeated presses and the quitting get a proper answer here; their
        // trouble comes from Try, which holds requests back or presses again.
        return Ask(request);
    }
  }

  // The person

  void Live(double seconds) {
    constexpr double kStep = 0.1;
    for (double passed = 0; passed < seconds; passed += kStep) {
      world.Frames(1, kStep);
      // Gathered after each step of 0.1 seconds, because a toast may have gone again by the end.
      for (const auto& toast : Toasts()) told.insert(toast);
    }
  }
  /// Something that he can press, use or run across.
  using Control = engine::Ref<engine::Component>;

  /// Without numbers: of several that are alike one will do.
  static std::string NameOf(const engine::Component& control) {
    // The parent's name, a slash and its own, without digits: a button "12" below "raw7" becomes
    // "raw/", just like its neighbours, and so one of them stands for them all.
    const auto* parent = control.GetTransform().Parent();
    std::string name = (parent ? parent->Owner().name + '/' : "") + control.Owner().name;
    std::erase_if(name, [](char c) { return c >= '0' && c <= '9'; });
    return name;
  }
  static std::vector<Control> Controls() {
    std::vector<Control> all;
    auto scenes = Scenes::All();
    // Objects that are kept when scenes change belong to no ordinary scene, so they are added
    // separately.
    scenes.push_back(Scenes::Kept());
    for (const auto& scene : scenes) {
      for (const auto* root : scene.Roots()) {
        for (auto* each : root->GetAllDownwards<engine::Selectable>()) {
          if (each->IsActiveAndEnabled() && each->IsInteractable()) all.emplace_back(each);
        }
        // Things to walk up to count only in a space. Whether they can be used at the moment is
        // left to CanBeUsed.
        if (GetParam().kind != Place::Space) continue;
        for (auto* each : root->GetAllDownwards<InteractiveObject>()) all.emplace_back(each);
        for (auto* each : root->GetAllDownwards<FinishLineTrigger>()) all.emplace_back(each);
      }
    }
    return all;
  }
  /// A list that was read again has new buttons.
  static Control Named(const std::string& name) {
    // The first of that name will do. If there is none the result is empty, which Use answers with
    // false.
    for (const auto& control : Controls()) {
      if (NameOf(*control) == name) return control;
    }
    return {};
  }
  void FillIn() {
    for (const auto& control : Controls()) {
      // Filling in one field can make another control disappear, and its Ref is then empty.
      if (!control) continue;
      const auto text = kTexts.find(control->Owner().name);
      auto* field = dynamic_cast<engine::InputField*>(control.Get());
      if (field && text != kTexts.end()) field->SetText(text->second);
      auto* box = dynamic_cast<engine::Toggle*>(control.Get());
      if (box && box->Owner().name.starts_with("Accept")) box->SetIsOn(true);
    }
    if (const auto* day = Scenes::FindObject("raw3")) {
      auto* hour = day->GetDownwards<booking::ToggleButton>();
      if (hour->IsActiveAndEnabled()) hour->SetChecked(true);
    }
    // Buttons that depend on the fields need a moment to become interactable.
    world.Frames(2);
  }
  static bool CanBeUsed(const Control& control) {
    if (!control || !control->IsActiveAndEnabled()) return false;
    const auto* flat = dynamic_cast<engine::Selectable*>(control.Get());
    // A thing in the space has no place on the screen; it can be used if no open screen holds him
    // and he has a body.
    if (!flat) return !OpenScreen::IsPlayerHeld() && PlayerAvatar::Current->Avatar();
    if (!flat->IsInteractable()) return false;
    const auto& place = control->GetTransform();
    // Scrolls to the control and looks what is on top there. It has to be the control or a part of
    // it, so one that is covered by another sheet doesn't count as usable.
    const auto picked = engine::Pick(ScrollTo(place));
    return picked && picked->object && picked->object->GetTransform().IsBelowOrSame(place);
  }
  bool Use(const Control& control) {
    // Filled in before the question, since an empty form may keep its button disabled. That also
    // renews the texts before each further try.
    FillIn();
    if (!CanBeUsed(control)) return false;
    if (dynamic_cast<engine::Selectable*>(control.Get())) {
      Press(control->GetTransform());
    } else {
      GoTo(control->GetTransform().Position());
      auto* thing = dynamic_cast<InteractiveObject*>(control.Get());
      // Getting there is enough for a finish line, while an interactive object has to be used as
      // well.
      if (thing) thing->Interact();
    }
    return true;
  }
  /// From somewhere else, so that he runs across what is there.
  void GoTo(const engine::Vector3& place) {
    // From 30 above, with frames in between, so that he enters its reach even if he stood there
    // already.
    for (const auto& next : {place + engine::Vector3{0, 30, 0}, place}) {
      PlayerAvatar::Current->Avatar()->GetTransform().SetPosition(next);
      world.Frames(2, 0.02);
    }
  }
  // Speaks to the backend directly and not through the web, so this shows up neither among what
  // was heard nor among the changes. Answers the token to sign in with.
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
        person.quest.keys = {1};  // the first answers to the next raven are right
        person.cart = {free};
        // Each order takes a plot of its own, and none takes the one in the cart: with no orders
        // so far, the first person gets order 1 with plot free + 1, the second order 2 with free +
        // 2.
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
      // Stays empty for an address that has no account, and that too can be compared.
      if (self == data.people.end()) return;
      const auto count = [&](const auto& list) {
        return std::ranges::count(list, self->profile.user_id,
                                  [](auto& each) { return each.user_id; });
      };
      const auto meetups = std::ranges::count_if(data.meetups, [&](const local::Meetup& meetup) {
        return std::ranges::count(meetup.participants, self->profile.user_id,
                                  &local::Participant::user_id) > 0;
      });
      std::ptrdiff_t batteries = 0;
      for (const auto& battery : self->wallet.batteries) batteries += battery.activated != 0;
      // One line of text, so that two states are compared at a stroke and a failure shows what
      // differs. Whatever a new kind of wish changes has to appear here, or the press would seem
      // to have no effect. The balance is rounded down, so that fractions make no difference.
      worth = engine::Format(
          "{0} ZVN, {1} sums, {2} in the cart, {3} orders, {4} houses, {5} batteries, to {6}, {7}, "
          "{8}, {9}, {10} things, {11} boxes, {12} open, {13} races, {14} jumps, {15} meetups, "
          "{16} keys and {17} answers",
          std::floor(self->balance), self->wallet.transactions.size(), self->cart.size(),
          count(data.orders), count(data.houses), batteries, self->wallet.address,
          self->profile.name, self->language, self->secondFactor, self->collection.items.size(),
          self->collection.boxes.size(),
          std::ranges::count_if(self->collection.boxes, &local::Lootbox::flower),
          self->raceCards.size(), self->highJumps, meetups, self->quest.keys.size(),
          self->quest.rightAnswers);
    });
    return worth;
  }
  /// What becomes of pressing something: with his possessions, or on his way in.
  std::string State() {
    if (ZevConfig::IsLoggedIn()) {
      const std::string& email = ZevConfig::userProfile()->email;
      // Guests are put down under one name, as their addresses may differ from trial to trial. The
      // possessions are those of kEmail whoever is signed in.
      return (email.starts_with("Guest") ? "a guest" : email) + ", " + Worth(kEmail) +
             (Scenes::FindObject("Answers") ? ", asked by a raven" : "");
    }
    std::string state = "nobody";
    // On the way in nothing is owned yet, so the fields on show tell how far he has come.
    for (const char* field : {"Email", "Password", "NewPassword", "Code"}) {
      if (Scenes::FindObject(field)) state += std::string(", asked for ") + field;
    }
    return state;
  }

  // The trials

  /// What the backend keeps, and the program for him.
  std::map<std::string, std::string> Files() const {
    std::map<std::string, std::string> files{{data, engine::ReadFile(data)}};
    const std::string folder = engine::Folders::Persistent();
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
      if (entry.is_regular_file()) files[entry.path()] = engine::ReadFile(entry.path());
    }
    return files;
  }

  /// Answers whether all was well there.
  bool InAFork(const std::function<void()>& live) {
    // Whatever is still in the buffer would be copied by the fork and printed twice.
    fflush(stdout);
    const pid_t process = fork();
    if (process == 0) {
      // The child starts with a copy of the parent's value, and an earlier failure isn't this
      // trial's.
      isWell = true;
      live();
      fflush(stdout);
      // Ends without clean-up, which is the parent's, and without flushing, hence the call before
      // it.
      _exit(HasFailure() || !isWell);
    }
    int status = 0;
    waitpid(process, &status, 0);
    // A crash gives a status other than 0 as well, so it counts as a failure like any other and
    // the parent goes on.
    return status == 0;
  }
  /// Nothing is left of it.
  bool InATrial(const std::function<void()>& live) {
    if (auto* voice = engine::FindInScenes<voice::AgoraCustomAudioTrackController>()) {
      voice->SetPushingInMainThread(true);  // it would wait for its thread for ever
    }
    // A fork has its own memory but the same files, so these are remembered here and put back
    // afterwards.
    const auto kept = Files();
    const bool wasWell = InAFork(live);
    auto files = Files();
    for (const auto& [file, text] : kept) {
      // What was there before is taken out of the new list, and written again if it has changed or
      // is missing; what is left over is new and is removed. If a and b were kept and the trial
      // leaves a changed and adds c, then a and b are written and c is deleted.
      if (files.extract(file).empty() || engine::ReadFile(file) != text)
        engine::WriteFile(file, text);
    }
    for (const auto& [file, text] : files) std::filesystem::remove(file);
    return wasWell;
  }

  bool HasRead(Meaning meaning) const {
    return std::ranges::any_of(told, [&](auto& toast) { return MeaningOf(toast) == meaning; });
  }
  /// A wish can take several requests, or be followed by others. Whatever has never arrived may be
  /// told as failed, and so may what is tried again by itself, if its success is told, too, and a
  /// raven's next question, for which he waits.
  void CompareWithWhatHeReads(bool isWishDone) const {
    const bool isNextQuestion = spoiled.ends_with("/vorq-quest");
    // Being told that it may have worked is fine in either case. A claim of failure is wrong only
    // if the request has arrived and no success was told, and a claim of success whenever the
    // state isn't the wished one.
    if (isWishDone && heard.contains(spoiled) && !isNextQuestion && !HasRead(Meaning::Done)) {
      EXPECT_FALSE(HasRead(Meaning::NotDone))
          << "It is done, and he reads " << testing::PrintToString(told);
    } else if (!isWishDone) {
      EXPECT_FALSE(HasRead(Meaning::Done))
          << "It isn't, and he reads " << testing::PrintToString(told);
    }
  }

  // While his order is under way

  bool Enters(const std::string& space) {
    const auto isThere = [&] {
      // Live isn't running during this wait, so toasts are gathered here.
      for (const auto& toast : Toasts()) told.insert(toast);
      return Scenes::Active().Name() == space && !IsSeen("LoadingSheet");
    };
    return Until(isThere, 1000);
  }
  void OpenMenu() {
    // It needs rooms, and they a thread; but not for its forms.
    if (auto* needs = Find("GoToMeetup")->Get<NeedsService>()) engine::DestroyNow(needs);
    Find("GoToMeetup")->SetActive(true);
    Press("OpenMenu");
  }
  /// To where he was.
  void ComeBack() {
    const bool isInSpace = GetParam().kind == Place::Space;
    const std::string space = isInSpace ? GetParam().name : ZevConfig::defaultSceneName;
    if (Scenes::Active().Name() != space) ZevConfig::Instance->LoadSceneRequest(space);
    EXPECT_TRUE(Enters(space));
    Live(2);
    told.erase("You are signed in");  // that is about something else
    if (!isInSpace) OpenMenu();
    // By name, as the controls are other objects once the scene has been loaded again.
    for (const auto& step : steps) {
      EXPECT_TRUE(Use(Named(step))) << "He can't come back by " << step;
      Live(2);
    }
    FillIn();
  }
  void GoAwayAndComeBack(Fault way) {
    if (way == Fault::LateAndElsewhere || way == Fault::LostElsewhere) {
      // It has to be a different space from the one he is in, or nothing would be left.
      const std::string other = GetParam().name == "Gallery" ? "Market" : "Gallery";
      ZevConfig::Instance->LoadSceneRequest(other);
      EXPECT_TRUE(Enters(other));
    } else {
      // Copied before he signs out, so that the same account can come back without a form.
      const std::string token = ZevConfig::ZevAuthorizationToken;
      world.Add<session::ZevConfigHelper>().LogOut();
      Live(1);
      ZevConfig::Instance->SetToken(token);
      EXPECT_TRUE(Enters(ZevConfig::defaultSceneName));
    }
    ComeBack();
  }
  /// Whoever hasn't heard that it is done can't do it twice.
  void CompareWithWhatHeCanDo(const Control& control, const std::string& wished) {
    // Once he has read that it is done, or may be, a second press is his own decision. Otherwise
    // he presses again with nothing failing, and the state must stay as wished: no second payment
    // or order.
    if (HasRead(Meaning::PerhapsDone) || HasRead(Meaning::Done)) return;
    fault = Fault::kCount;
    Use(control);
    Live(4);
    EXPECT_EQ(State(), wished) << "Nobody has told him that he might do it twice";
  }

  /// A process from before the start, which can start the program again.
  void KeepUnstarted() {
    ASSERT_EQ(pipe(starts) + pipe(ends), 0);
    // The parent goes on with the test, and the child stays as it was before the start, waiting
    // for orders.
    if (fork() != 0) {
      close(ends[1]);
      return;
    }
    // With its own copy of the writing end closed, reading ends once the other processes have
    // gone, and the loop with it.
    close(starts[1]);
    // One byte comes for each start that is wanted, and one goes back with the result, so the two
    // sides take turns.
    for (char isFine = 0; read(starts[0], &isFine, 1) == 1;) {
      isFine = InAFork([this] { LiveAgain(); });
      if (write(ends[1], &isFine, 1) != 1) break;
    }
    _exit(0);
  }
  bool StartAgain() const {
    char isFine = 0;
    return write(starts[1], &isFine, 1) == 1 && read(ends[0], &isFine, 1) == 1 && isFine;
  }
  void Quit(const std::string& name, const std::string& before, const std::string& wished) {
    if (fault == Fault::QuitAfterwards) {
      const auto isIt = [&](const HttpRequest& each) { return NameOf(each) == spoiled; };
      // Requests are held back at this point, so the latest one of that name is handed to the
      // backend by hand.
      Ask(*std::ranges::find_if(web.Requests().rbegin(), web.Requests().rend(), isIt));
    }
    engine::Application::End();
    // One line each for the control, the state before and the state wished, and then his steps.
    // LiveAgain takes them apart in the same order.
    std::vector<std::string> left{name, before, wished};
    left.insert(left.end(), steps.begin(), steps.end());
    Board::Write(board->left, engine::Join(left, "\n"));
  }
  void LiveAgain() {
    steps = engine::Split(board->left.data(), "\n");
    const std::string name = steps[0], before = steps[1], wished = steps[2];
    // The first three are copied before they are erased; what remains is the way that ComeBack
    // walks again.
    steps.erase(steps.begin(), steps.begin() + 3);
    SCOPED_TRACE(name + ", after a new start");
    Start();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    EXPECT_TRUE(Enters("Wardrobe"));
    ComeBack();
    const std::string now = State();
    // Either nothing has happened or all of it, as a half-finished wish would match neither.
    EXPECT_TRUE(now == before || now == wished) << now;
    CompareWithWhatHeReads(now == wished);
    if (now == wished) return CompareWithWhatHeCanDo(Named(name), wished);
    EXPECT_TRUE(Use(Named(name))) << "He can't try again";
    Live(4);
    EXPECT_EQ(State(), wished) << "when he tries again";
  }

  void Try(const Control& control, const std::string& request, Fault way,
           const std::string& wished) {
    const std::string name = NameOf(*control);
    SCOPED_TRACE(name + ", " + request + ", " + engine::ToText(way));
    const std::string before = State(), worthOfBob = Worth(kBob);
    // Cleared after the way here, so that just the messages and arrivals of this press are judged.
    told.clear();
    heard.clear();
    spoiled = request;
    fault = way;
    web.paused = IsLate(way);
    web.pausedAlone = way == Fault::NoAnswer ? "" : request;
    Use(control);
    // Pressed again at once, before a frame could disable the button; the next way presses after
    // 0.2 and 1 seconds instead, while the first request is still held.
    if (way == Fault::PressedTwice) Use(control);
    if (way == Fault::LateAndPressedThrice) {
      for (const double pause : {0.2, 1.0}) {
        Live(pause);
        Use(control);
      }
    }
    // Gives the request time to be sent before he closes the screen, leaves or quits.
    Live(1);
    if (way == Fault::LateAndClosed) OpenScreen::CloseAny();
    // The verdict falls after the next start, in another process, from what Quit has left on the
    // board.
    if (IsQuit(way)) return Quit(name, before, wished);
    if (IsAway(way)) {
      GoAwayAndComeBack(way);
      Use(Named(name));
    }
    if (way == Fault::LateForAnother) {
      world.Add<session::ZevConfigHelper>().LogOut();
      Live(1);
      ZevConfig::Instance->SetToken(tokenOfBob);
      Live(1);
      // What was said up to here was about signing out and in. From now on Bob should read
      // nothing, though the held answer is let go.
      told.clear();
      web.paused = false;
    }
    constexpr double kTimeLimit = 60;
    // 65 seconds outlast the time limit, 8 are a slow answer, and 3 are enough where nothing is
    // held. Held requests are released only afterwards.
    Live(way == Fault::NoAnswer ? kTimeLimit + 5 : IsLate(way) ? 8 : 3);
    web.paused = false;
    Live(3);

    if (way == Fault::LateForAnother) {
      EXPECT_EQ(ZevConfig::userProfile()->email, kBob);
      EXPECT_EQ(Worth(kBob), worthOfBob);
      EXPECT_THAT(told, testing::IsEmpty()) << "It is nothing to him";
      return;
    }
    const std::string now = State();
    // On the way in he may also be back at an earlier question; elsewhere it is all or nothing.
    EXPECT_TRUE(now == before || now == wished || stepsIn.contains(now)) << now;
    EXPECT_TRUE(now == wished || !told.empty()) << "He isn't told that it has failed";
    CompareWithWhatHeReads(now == wished);
    if (now == wished && (way == Fault::AnswerLost || IsAway(way))) {
      CompareWithWhatHeCanDo(control ? control : Named(name), wished);
    }
    // If it is done there is nothing to repeat, and whoever has closed the screen himself isn't
    // expected to go on.
    if (now == wished || way == Fault::LateAndClosed) return;
    // From here on the services answer properly, so a second try has to succeed.
    fault = Fault::kCount;
    changes.clear();
    if (!CanBeUsed(control ? control : Named(name))) {  // he reads a message, or begins again
      if (JustAsks(request)) OpenScreen::CloseAny();
      // Closes a message if there is one, and otherwise repeats his last step to get back to the
      // control.
      if (!Use(Named("Buttons/Ok")) && !steps.empty()) Use(Named(steps.back()));
      Live(4);
    }
    EXPECT_TRUE(Use(control ? control : Named(name))) << "He can't try again";
    Live(4);
    // Whoever has an account by now is asked for its password.
    if (State() != wished) Use(Named("AskPassword/Enter"));
    Live(4);
    EXPECT_EQ(State(), wished) << "when he tries again";
  }

  /// A sixth of the trials, others for each request.
  static bool IsChosen(const std::string& request, int way) {
    // Chosen by hash, so that the selection differs between requests. If a hash leaves 2 when
    // divided by 6, the ways 4, 10 and 16 are taken: Late, WebPage and LateAndBackAgain.
    return (std::hash<std::string>{}(request) + static_cast<std::size_t>(way)) % 6 == 0;
  }
  void TryAll(const Control& control, const std::string& outcome) {
    auto lines = engine::Split(outcome, "\n");
    const std::string wished = lines.front();
    lines.erase(lines.begin());
    for (const auto& request : lines) {
      // The same control with the same request can be met by several paths and is tried on the
      // first one only.
      if (!board->IsNew(NameOf(*control) + request)) continue;
      for (int i = 0; i < static_cast<int>(Fault::kCount); ++i) {
        if (!IsWholeSweep() && !IsChosen(request, i)) continue;
        const auto way = static_cast<Fault>(i);
        // Whoever leaves no longer wants the answer to a question, so of the late ways just the
        // missing answer is tried.
        if (JustAsks(request) && IsLate(way) && way != Fault::NoAnswer) continue;
        // What he has done on his way he would do again.
        if ((IsAway(way) || IsQuit(way)) && !hasOnlyLooked) continue;
        isWell &= InATrial([&] {
          if (!IsQuit(way)) return Try(control, request, way, wished);
          // Two processes, one that presses and quits and one that starts anew. Both lie within
          // one trial, so the second finds the files as the first has left them.
          isWell = InAFork([&] { Try(control, request, way, wished); }) && StartAgain();
        });
      }
    }
  }

  void Explore(std::size_t depth) {
    FillIn();
    std::vector<Control> fresh;
    for (int number = 0; const auto& control : Controls()) {
      // Marked as tried while the list is made, before the first press, so that deeper levels
      // don't take a control that is still due here.
      if (!CanBeUsed(control) || !board->IsNew(NameOf(*control))) continue;
      const bool isShared = GetParam().kind == Place::Menu && depth == 0;
      // In the menu each share takes every sixth entry, share 1 for example the entries 1, 7 and
      // 13 counted from 0. The others are marked as tried too, so it doesn't come to them by
      // another way.
      if (!isShared || number++ % kMenuShares == GetParam().share) fresh.push_back(control);
    }
    for (const auto& control : fresh) {
      printf("%*s%s\n", static_cast<int>(2 * depth), "",
             NameOf(*control).c_str());  // seen when something fails
      // Wipes what the previous control at this depth has left, or its requests would be taken for
      // this one's.
      Board::Write(board->outcomes.at(depth), "");
      isWell &= InATrial([&] {
        const std::string before = State();
        const bool wasIn = ZevConfig::IsLoggedIn();
        // Added in the fork alone, so the parent's own list still describes where it stands.
        steps.push_back(NameOf(*control));
        if (!wasIn) stepsIn.insert(before);
        changes.clear();
        Use(control);
        Live(4);
        // A single change on the way makes this false for all that lies deeper.
        hasOnlyLooked &= changes.empty();
        const std::string now = State();
        if (now != before) {
          Board::Write(board->outcomes.at(depth), now + '\n' + engine::Join(changes, "\n"));
        }
        // Signing in or out leads to another part of the program, so it goes no deeper from there.
        if (ZevConfig::IsLoggedIn() == wasIn) Explore(depth + 1);
      });
      // The parent hasn't pressed the control, so each trial starts from the state before it.
      TryAll(control, board->outcomes[depth].data());
    }
  }

  engine::FakeWeb web;
  const std::string data = world.platform.folder + "/backend.json";
  std::optional<local::Backend> backend;
  std::optional<engine::HttpServer> content;
  std::vector<std::string> changes;  // what was asked for, other than to read
  std::set<std::string> heard;       // what has arrived at the services
  // The name of the request that the fault applies to, and what Bob can be signed in with.
  std::string spoiled, tokenOfBob;
  std::vector<std::string> steps;                           // what he has pressed to come here
  bool hasOnlyLooked = GetParam().kind != Place::Entrance;  // on these steps
  std::set<std::string> stepsIn;  // what he has been asked: he may have to begin again
  Fault fault = Fault::kCount;
  std::set<std::string> told;
  bool isWell = true;
  int starts[2], ends[2];  // pipes to and from whoever starts the program again
  // Shared and anonymous, and mapped while the fixture is made and thus before its first fork, so
  // that what a child writes can be read by its parent.
  Board* board =
      new (mmap(nullptr, sizeof(Board), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))
          Board;
};

TEST_P(FaultsTest, EachButtonBearsThem) {
  const auto& [kind, name, share] = GetParam();
  engine::CommandLine::Set({"test", "--alone"});
  // Has to come before Start, since the process that it forks must still be able to start the
  // program from the beginning.
  KeepUnstarted();
  Start();
  if (kind != Place::Entrance) AskForAccount();
  tokenOfBob = Register(kBob);
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(ComesTo("Wardrobe"));
  if (kind == Place::Entrance) {  // he was a guest
    SignOut();
    // For a new account the address has to be unknown; the other entrances need it to exist.
    if (name != "NewAccount") Register(kEmail);
    backend->Change([&](local::BackendData& data) {
      // The last in the list is the one who has just been registered.
      if (name == "SecondFactor") data.people.back().secondFactor = "123456";
    });
  } else {
    GivePossessions();
  }
  Live(3);
  if (kind == Place::Menu) OpenMenu();
  if (kind == Place::Space) {
    // The answer is of no interest here: this marks what is there before he leaves as tried, so
    // that the trials are about what the space adds.
    for (const auto& control : Controls()) board->IsNew(NameOf(*control));
    ZevConfig::Instance->LoadSceneRequest(name);
    ASSERT_TRUE(ComesTo(name));
    Live(3);
  }
  Explore(0);
  EXPECT_TRUE(isWell);
}

// The menu is one place in six shares, and two further places are left to the whole sweep, which
// is why the number of tests depends on it.
std::vector<Place> Places() {
  std::vector<Place> all{{Place::Entrance, "SignIn"}, {Place::Entrance, "NewAccount"}};
  std::vector<std::string> spaces{"Rooftop", "Market", "Track", "Festival"};
  if (IsWholeSweep()) {
    all.push_back({Place::Entrance, "SecondFactor"});
    spaces.push_back("Gallery");  // it sells nothing
  }
  for (const auto& space : spaces) all.push_back({Place::Space, space});
  for (int i = 0; i < kMenuShares; ++i) all.push_back({Place::Menu, "Menu", i});
  return all;
}
INSTANTIATE_TEST_SUITE_P(Places, FaultsTest, testing::ValuesIn(Places()), [](const auto& info) {
  // The share's number keeps the names apart, Menu0 to Menu5, as names within a suite must be
  // unique.
  return info.param.name + std::to_string(info.param.share);
});

}  // namespace
}  // namespace zevrin::app

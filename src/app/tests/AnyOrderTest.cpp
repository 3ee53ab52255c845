/*
 * Sends a simulated person through the whole program at random and checks that he can always get
 * on. Act() throws dice for one deed, mostly a press on something that the mouse can reach, and
 * CalmDown() then closes what he has opened. The test alternates bouts of deeds with such a pause,
 * after which he must be able to walk or must have been asked to sign in. All choices come from
 * one generator seeded with the test's parameter, so a new call of Any() anywhere shifts each
 * choice after it.
 */
#include <random>

#include "app/tests/ProgramTest.h"
#include "app/tests/Sweeps.h"
#include "engine/input/Cursor.h"
#include "engine/loop/Clock.h"
#include "engine/platform/CommandLine.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Picking.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

using engine::Scenes, engine::Vector2, session::ZevConfig;

/// Somebody who presses whatever he sees, in any order, while the backend is away now and then. The
/// same number gives the same walk.
struct AnyOrderTest : ProgramTest, testing::WithParamInterface<int> {
  void TearDown() override {}  // he types his password into any field, also one for an address

  // Any(5) gives 0 to 4; the count must be above zero. The standard fixes what mt19937 yields but
  // not what its distributions make of it, hence the plain remainder.
  int Any(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
  // The list must not be empty. The result points into it, so with a temporary list it has to be
  // used or copied within the same statement.
  template <class T>
  const T& AnyOf(const std::vector<T>& list) {
    return list[static_cast<std::size_t>(Any(static_cast<int>(list.size())))];
  }
  // The condition never holds, so Until() runs through its whole number of frames.
  void Live(int frames) {
    Until([] { return false; }, frames);
  }

  struct Control {
    std::string path;
    Vector2 middle;
  };
  static bool IsOnTop(const engine::Transform& control, Vector2 place) {
    const auto picked = engine::Pick(place);
    // The topmost thing at the middle of a button may be its label, which lies below the button
    // and counts as the button.
    return picked && picked->object && picked->object->GetTransform().IsBelowOrSame(control);
  }
  /// What the mouse reaches.
  static std::vector<Control> Controls() {
    std::vector<Control> all;
    auto scenes = Scenes::All();
    // Objects that are kept across scenes aren't in the list of open ones, so their scene is added
    // by hand.
    scenes.push_back(Scenes::Kept());
    for (const auto& scene : scenes) {
      for (const auto* root : scene.Roots()) {
        for (const auto* each : root->GetAllDownwards<engine::Selectable>()) {
          const auto* place = dynamic_cast<const engine::RectTransform*>(&each->GetTransform());
          if (!place || !each->IsActiveAndEnabled() || !each->IsInteractable()) continue;
          const auto corners = place->WorldCorners();
          // These two corners lie opposite each other, so their mean is the middle even of a
          // turned control.
          const auto middle = static_cast<Vector2>((corners[0] + corners[2]) / 2);
          const auto* parent = place->Parent();
          if (!IsOnTop(*place, middle)) continue;
          all.push_back({(parent ? parent->Owner().name + '/' : "") + each->Owner().name, middle});
        }
      }
    }
    return all;
  }

  void PressOne() {
    const auto controls = Controls();
    if (controls.empty()) return;
    const auto& control = AnyOf(controls);
    if (control.path.starts_with("Leaving/")) return;  // that would be all
    Note("presses " + control.path);
    Tap(control.middle);
    // One press in five is doubled at the same spot, whatever the first tap has put there.
    if (Any(5) == 0) Tap(control.middle);
    // Looked up after the taps, since it is they that select a field.
    const auto* selected = engine::EventSystem::Selected();
    if (!selected || !selected->Get<engine::InputField>()) return;
    // Among them are a negative number, one too large for 32 bits, nothing at all, markup and a
    // script that runs from right to left.
    static const std::vector<std::string> texts{
        "7", "-5", "99999999999", "hello", "", "<b>", "Rooftop_tea", kEmail, kPassword, "שלום"};
    devices->keyboard.Type(AnyOf(texts));
    if (Any(3) == 0) Hit(engine::Key::Enter);
  }
  void Act() {
    using engine::Key;
    // Of a hundred throws, about 60 press a control, 10 hit a key, 10 walk, 5 tap anywhere, 5
    // wait, 4 switch the backend and 6 go to another space.
    const int dice = Any(100);
    if (dice < 60) {
      PressOne();
    } else if (dice < 70) {
      Note("hits a key");
      Hit(AnyOf(std::vector{Key::Escape, Key::Enter, Key::E, Key::B, Key::Tab, Key::Space}));
    } else if (dice < 80) {
      Note("walks");
      // Holds the key for 0.3 to 3.2.
      Hit(AnyOf(std::vector{Key::W, Key::A, Key::S, Key::D}), 0.3 + Any(30) / 10.0);
    } else if (dice < 85) {
      Note("taps the picture");
      Tap({static_cast<float>(Any(1280)), static_cast<float>(Any(720))});
    } else if (dice < 90) {
      Note("waits");
      world.Seconds(Any(5));
    } else if (dice < 94) {
      const bool isAway = Any(2) == 0;
      Note(isAway ? "has no backend" : "has a backend");
      SetBackend(isAway ? "http://127.0.0.1:9" : address);
    } else {
      const auto space = AnyOf(std::vector<std::string>{"Wardrobe", "Rooftop", "Gallery", "Market",
                                                        "Track", "Festival"});
      Note("goes to " + space);
      // An earlier press may have signed him out.
      if (ZevConfig::IsLoggedIn()) ZevConfig::Instance->LoadSceneRequest(space);
    }
    Live(Any(20));
  }

  /// Who holds a thing to build with turns it by the mouse.
  static bool IsMouseFree() {
    return engine::Cursor::IsVisible() && engine::Cursor::Lock() == engine::CursorLock::None;
  }
  /// He closes what is open, and comes back from the city map.
  void CalmDown() {
    // The backend comes back first, because a loading sheet may be waiting for it. Each round
    // sends one Escape and lets 100 frames pass; after ten rounds it gives up, and the caller has
    // to check what was reached.
    Note("calms down");
    SetBackend(address);
    Until([] { return !IsSeen("LoadingSheet"); });
    for (int i = 0; i < 10 && ZevConfig::IsLoggedIn() && !(IsMouseFree() && CanWalk()); ++i) {
      if (IsSeen("StayHere")) Press("StayHere");
      Hit(engine::Key::Escape);
      Live(100);
      Until([] { return !IsSeen("LoadingSheet"); });
    }
  }

  /// Whoever has to look into a walk finds it in the test's output.
  static void Note(const std::string& what) {
    std::fprintf(stderr, "%.1f he %s\n", engine::Clock::UnscaledNow(), what.c_str());
  }

  std::mt19937 random{static_cast<unsigned>(GetParam())};
  std::string address;
};

TEST_P(AnyOrderTest, LeavesNobodyStuck) {
  engine::CommandLine::Set({"test", "--alone"});
  engine::Console::ShowFrom(static_cast<engine::LogLevel>(3));  // what he does is enough to read
  Start();
  // Read before the first deed, since Act() overwrites this setting and needs the true address to
  // restore it.
  address = session::Environment::Instance().Current().apiRequestBaseUrl;
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(Until([] { return Room().starts_with("Wardrobe"); }));
  for (int bout = 0; bout < 3; ++bout) {
    for (int i = 0; i < 40; ++i) Act();
    CalmDown();
    // Signing out is a fair end of a walk, provided that he can sign in again or is already back.
    if (!ZevConfig::IsLoggedIn()) {
      const auto isAsked = [] { return IsSeen("Email") || IsSeen("Guest"); };
      EXPECT_TRUE(Until([&] { return isAsked() || ZevConfig::IsLoggedIn(); }));
      return;
    }
    ASSERT_TRUE(Until([] { return !Room().empty(); }));
    bool canWalk = CanWalk();
    for (int i = 0; i < 2 && !canWalk; ++i) {
      CalmDown();  // he may have been on his way to another space, or just have walked there
      canWalk = CanWalk();
    }
    ASSERT_TRUE(canWalk);
    ASSERT_TRUE(IsMouseFree());
  }
}
// Each parameter from 0 up to the sweep's size, less one, is the seed of a walk of up to 3 times
// 40 deeds.
INSTANTIATE_TEST_SUITE_P(Walks, AnyOrderTest, testing::Range(0, SweepSize(3)));

}  // namespace
}  // namespace zevrin::app

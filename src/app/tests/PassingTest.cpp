/*
 * Forks a child that runs the program, puts components onto trigger objects at the avatar's place,
 * up to twenty at a time, and moves on to the other of two spaces after each batch. The child
 * writes its progress into a Way in shared memory, so the parent knows which batch was under way
 * even if the child died. A batch that fails is tried again one component at a time, each in a
 * child of its own, and the sweep then resumes behind it.
 */
#include <sys/mman.h>

#include "app/tests/ProgramTest.h"
#include "app/tests/Sweeps.h"
#include "engine/core/Guard.h"
#include "engine/input/Cursor.h"
#include "engine/loop/Clock.h"
#include "engine/physics/BoxCollider.h"
#include "engine/platform/CommandLine.h"
#include "engine/scene/Foreign.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

using engine::Scenes, session::ZevConfig;

/// Each component that a space can have stands where somebody passes. Then he goes on to the next
/// space, and all is as it was. Several stand there together; where that goes wrong, each of them
/// is tried again alone.
struct PassingTest : ProgramTest, testing::WithParamInterface<int> {
  static constexpr int kShares = 4;
  static constexpr std::size_t kTogether = 20;

  /// How far a process has come that may end at any moment.
  struct Way {
    // Stays at the first component of the batch under way, and moves on when the whole batch has
    // passed.
    std::size_t at = 0;
    bool hasArrived = false;
    bool isDone = false;
    char what[2000] = "";
  };

  void TearDown() override {}

  static std::vector<const engine::Type*> Share() {
    std::vector<const engine::Type*> share;
    int number = 0;
    for (const auto* type : engine::Types::All()) {
      // The number counts just the types that qualify, since && stops before number++ for the
      // others. With four shares, share 1 gets numbers 1, 5, 9 and so on.
      const bool isTheirs = type->FindMember("enabled") && type->isForSpaces;
      if (isTheirs && number++ % kShares == GetParam()) share.push_back(type);
    }
    return share;
  }

  void Pass(const engine::Type& type) {
    auto& object = engine::SceneObject::Make("Trial");
    object.SetActive(false);
    engine::Foreign::Mark(object);
    object.GetTransform().SetPosition(PlayerAvatar::Current->Avatar()->GetTransform().Position());
    object.Add<engine::BoxCollider>().SetTrigger(true);
    engine::Guarded("Adding", nullptr, [&] { object.Add(type.fullName); });
    object.SetActive(true);
  }
  /// What is wrong after he has gone on to that space; "" if nothing is.
  std::string GoOn(const std::string& space) {
    if (!ZevConfig::Instance) return "the program doesn't know him any more";
    ZevConfig::Instance->LoadSceneRequest(space);
    const auto isThere = [&] {
      return Scenes::Active().Name() == space && !IsSeen("LoadingSheet") &&
             Room().starts_with(space) && PlayerAvatar::Current && PlayerAvatar::Current->Avatar();
    };
    if (!Until(isThere)) return "he doesn't arrive in the next space";
    world.Frames(3);
    if (ZevConfig::userProfile()->email != kEmail) return "he is somebody else";
    if (engine::Cursor::Lock() != engine::CursorLock::None) return "the mouse is held";
    if (!engine::Cursor::IsVisible()) return "the mouse is not seen";
    if (!CanWalk()) return "he can't walk";
    return "";
  }
  void PassAll(std::size_t end, std::size_t together) {
    engine::Console::ShowFrom(static_cast<engine::LogLevel>(3));
    engine::CommandLine::Set({"test", "--alone"});
    Start();
    AskForAccount();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    way->hasArrived = ComesTo("Wardrobe");
    if (!way->hasArrived) return;
    const auto share = Share();
    end = std::min(end, share.size());
    for (bool isAtTrack = false; way->at < end; way->at += together) {
      std::string names;
      for (std::size_t i = way->at; i < std::min(way->at + together, end); ++i) {
        names += share[i]->fullName + ' ';
      }
      // Written before the batch is tried: if the child dies in it, this is the message left
      // behind.
      Tell(names + "end the program");
      for (std::size_t i = way->at; i < std::min(way->at + together, end); ++i) Pass(*share[i]);
      world.Frames(4);
      isAtTrack = !isAtTrack;
      const std::string wrong = GoOn(isAtTrack ? "Track" : "Wardrobe");
      if (!wrong.empty()) return Tell(names + ": " + wrong);
    }
    way->isDone = true;
  }
  // copy() answers how much it wrote, at most 1999 of the 2000 characters, so the closing zero
  // fits.
  void Tell(const std::string& what) { way->what[what.copy(way->what, sizeof way->what - 1)] = 0; }

  /// In a process of its own, until something goes wrong. Answers whether all was well.
  bool PassFrom(std::size_t begin, std::size_t end, std::size_t together) {
    *way = {.at = begin};
    // Nobody knows him from the try before.
    std::filesystem::remove_all(world.platform.folder);
    std::filesystem::create_directories(world.platform.folder);
    const pid_t process = fork();
    if (process == 0) {
      PassAll(end, together);
      _exit(0);
    }
    waitpid(process, nullptr, 0);
    return way->isDone;
  }

  // Shared, so that the parent sees what the child writes after fork(). In private memory the
  // child would write to its own copy.
  Way* way = static_cast<Way*>(
      mmap(nullptr, sizeof(Way), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
};

TEST_P(PassingTest, WhoeverPassesAnyComponentGoesOn) {
  constexpr std::size_t kAll = 10'000;
  const std::size_t together = IsWholeSweep() ? 1 : kTogether;
  for (std::size_t next = 0; !PassFrom(next, kAll, together);) {
    // Copied, since each new try below overwrites *way.
    const Way trouble = *way;
    ASSERT_TRUE(trouble.hasArrived) << "in the first space";
    // With trouble at 40 and batches of twenty, 40 to 59 are tried alone and the sweep goes on at
    // 60. A number beyond the share's end counts as passed, as the loop in PassAll then has
    // nothing to do.
    next = trouble.at + together;
    bool isFound = together == 1;
    if (isFound) ADD_FAILURE() << trouble.what;
    for (std::size_t each = trouble.at; each < next && together > 1; ++each) {
      if (PassFrom(each, each + 1, 1)) continue;
      ADD_FAILURE() << way->what;
      isFound = true;
    }
    if (!isFound) ADD_FAILURE() << "Only together: " << trouble.what;
  }
}
INSTANTIATE_TEST_SUITE_P(Shares, PassingTest, testing::Range(0, PassingTest::kShares));

}  // namespace
}  // namespace zevrin::app

/*
 * Tests what the platform offers around files, processes, pages and the device, mostly against the
 * real system. Where something must outlast or fall free with a process, a test forks one, lets it
 * act and waits for its end before it looks. Such a child ends by _exit or a signal, so it neither
 * goes on with the tests nor cleans up, and what the parent finds is what a sudden death leaves.
 */
#include <fcntl.h>
#include <gmock/gmock.h>
#include <linux/capability.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/loop/Frame.h"
#include "engine/platform/ChildProcess.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/HeldFile.h"
#include "engine/platform/ProcessFolder.h"
#include "engine/platform/ProcessLock.h"
#include "engine/platform/TestPlatform.h"

namespace engine {
namespace {

using ::testing::ElementsAre;

struct PlatformTest : ::testing::Test {
  TestPlatform platform;
};

TEST_F(PlatformTest, OptionsAreFoundWithTheirValues) {
  CommandLine::Set(
      {"/usr/bin/program", "--seconds", "5", "--link=a=b", "--seconds-more", "--last"});
  // The whole name must match: "--seconds-more" doesn't answer for it, nor does "--sec" find it.
  // Only the first "=" divides, so the value of --link keeps its own.
  EXPECT_EQ(CommandLine::Value("--seconds"), "5");
  EXPECT_EQ(CommandLine::Value("--link"), "a=b");
  EXPECT_EQ(CommandLine::Value("--last"), std::nullopt);
  EXPECT_EQ(CommandLine::Value("--sec"), std::nullopt);
  EXPECT_TRUE(CommandLine::Has("--last"));
  EXPECT_FALSE(CommandLine::Has("--link"));
}

TEST_F(PlatformTest, OnlyPagesAndMailOpenAndNothingInAnAddressIsReadByAShell) {
  EXPECT_TRUE(OpenPage("https://example.org/a?b=c%20d#e"));
  // Leave to open a page doesn't last; without asking again a good address is refused, as the end
  // of this test shows.
  AllowPage();
  EXPECT_TRUE(OpenPage("HTTP://example.org/$(touch x) 'y'\"z\"`\\\n"));
  AllowPage();
  EXPECT_TRUE(OpenPage("mailto:ann@example.org"));
  for (const char* refused : {"file:///etc/passwd", "javascript:alert(1)", "/bin/sh", "", "https",
                              "-https://example.org", " https://example.org"}) {
    EXPECT_FALSE(OpenPage(refused)) << refused;
  }
  EXPECT_FALSE(OpenPage("https://example.org")) << "nobody has clicked again";
  EXPECT_THAT(platform.pages.opened,
              ElementsAre("https://example.org/a?b=c%20d#e",
                          "HTTP://example.org/$(touch%20x)%20%27y%27%22z%22%60%5C%0A",
                          "mailto:ann@example.org"));
  EXPECT_FALSE(OpenFolder(platform.folder + "/missing"));
  EXPECT_TRUE(OpenFolder(platform.folder));
}

// Not with a TestPlatform, where no page opens.
TEST(PagesTest, IsToldOfWhereNoBrowserOpens) {
  const std::string folder = testing::TempDir() + "starter-" + std::to_string(getpid());
  setenv("DISPLAY", ":0", 1);
  // The folder doesn't exist yet, so no starter can be found and the first page fails within the
  // call.
  setenv("PATH", folder.c_str(), 1);
  std::vector<std::string> unopened;
  WhenPageFails([&](const std::string& address) { unopened.push_back(address); });
  AllowPage();
  EXPECT_FALSE(OpenPage("https://example.org/no-starter"));

  const std::string starter = folder + "/xdg-open";
  // This starter runs but fails. OpenPage can then only answer that it was started; the failure is
  // reported later, while frames run.
  WriteFile(starter, "#!/bin/sh\nexit 3\n");
  std::filesystem::permissions(starter, std::filesystem::perms::owner_all);
  AllowPage();
  EXPECT_TRUE(OpenPage("https://example.org/no-browser"));
  // Gives the starter at least two seconds, 1000 times 2 ms, but goes on as soon as both failures
  // are known.
  for (int i = 0; i < 1000 && unopened.size() < 2; ++i) {
    usleep(2000);
    Frame::Run(0.002);
  }
  EXPECT_THAT(unopened,
              ElementsAre("https://example.org/no-starter", "https://example.org/no-browser"));
  std::filesystem::remove_all(folder);
}

TEST_F(PlatformTest, WhatAProcessLocksOrHoldsFallsFreeWhenItDies) {
  const std::string file = platform.folder + "/notes/held";
  int ready[2];
  ASSERT_EQ(pipe(ready), 0);
  const pid_t other = fork();
  if (other == 0) {
    const ProcessLock lock("shared", 1);
    const HeldFile kept(file);
    // Written only once both the lock and the file are taken, so the parent's read below waits for
    // exactly that.
    const char held = lock.IsHeld();
    (void)!write(ready[1], &held, 1);
    // Stays here until it is killed, so no destructor frees anything; only the system can.
    pause();
  }
  char held = 0;
  ASSERT_EQ(read(ready[0], &held, 1), 1);
  EXPECT_EQ(held, 1);
  EXPECT_FALSE(ProcessLock("shared", 0.01).IsHeld());
  EXPECT_TRUE(ProcessLock("something else", 0).IsHeld());
  EXPECT_EQ(HeldFile::Find(file), HeldFile::State::Held);
  kill(other, SIGKILL);
  // Once this returns, the system has closed the child's files, so the checks below need no
  // waiting.
  waitpid(other, nullptr, 0);
  EXPECT_TRUE(ProcessLock("shared", 0).IsHeld());
  // The file itself remains, but nobody holds it; that differs from one that was never there.
  EXPECT_EQ(HeldFile::Find(file), HeldFile::State::Left);
  EXPECT_EQ(HeldFile::Find(file + "s"), HeldFile::State::Missing);
}

TEST_F(PlatformTest, WhoeverMayOnlyReadHisFilesGetsLocksAllTheSame) {
  // Leaves the lock's file behind, free again, so that there is one to make read-only.
  EXPECT_TRUE(ProcessLock("shared", 0).IsHeld());
  for (const auto& file : std::filesystem::directory_iterator(Folders::Persistent() + "/locks")) {
    std::filesystem::permissions(file, std::filesystem::perms::owner_read);
  }
  const pid_t other = fork();
  if (other == 0) {
    // Process 0 means the caller. This version of the call takes the capabilities in two halves,
    // hence two empty structs.
    __user_cap_header_struct self{_LINUX_CAPABILITY_VERSION_3, 0};
    const __user_cap_data_struct none[2]{};
    syscall(SYS_capset, &self, none);  // root may write everywhere
    _exit(ProcessLock("shared", 0).IsHeld() ? 0 : 1);
  }
  int status = -1;
  waitpid(other, &status, 0);
  EXPECT_EQ(status, 0);
}

TEST_F(PlatformTest, AChildTellsItsOutputAndItsEnd) {
  // A copy numbered 100 or above, clear of the files a shell opens itself. F_DUPFD leaves it open
  // across exec, so the child would have it unless ChildProcess prevents that; then the output
  // would have a line "open" more.
  const int ours = fcntl(STDOUT_FILENO, F_DUPFD, 100);
  const std::string look = "[ -e /proc/$$/fd/" + std::to_string(ours) + " ] && echo open";
  ChildProcess child({.program = "sh",
                      .arguments = {"-c", "echo \"$0\" $MOOD; " + look + "; exit 3", "a $b"},
                      .environment = {{"MOOD", "good"}},
                      .readsOutput = true});
  EXPECT_EQ(child.ExitCode(10), 3);
  EXPECT_EQ(child.ReadOutput(), "a $b good\n") << "it has no file of ours";
  close(ours);
  // No value means that the output has ended, or was never asked for as with the errors below. A
  // child that still runs but has written nothing gives "" instead.
  EXPECT_EQ(child.ReadOutput(), std::nullopt);
  EXPECT_EQ(child.ReadErrors(), std::nullopt);

  ChildProcess waiting({.program = "sleep", .arguments = {"100"}, .readsOutput = true});
  EXPECT_EQ(waiting.ExitCode(), std::nullopt);
  EXPECT_EQ(waiting.ReadOutput(), "");
  waiting.Stop();
  // A child ended by a signal counts as shells count it: 128 + 15 = 143.
  EXPECT_EQ(waiting.ExitCode(10), 128 + SIGTERM);
  EXPECT_THROW(ChildProcess({.program = "/no/such/program"}), std::runtime_error);
}

TEST_F(PlatformTest, TheDeviceKeepsItsIdAndIsAPhoneUnlessToldOtherwise) {
  const std::string id = Device::Id();
  EXPECT_EQ(id.size(), 32u);
  EXPECT_EQ(Device::Id(), id);
  EXPECT_TRUE(Device::IsMobile());
  Device::SetProfile(Platform::Desktop);
  EXPECT_FALSE(Device::IsMobile());
  EXPECT_GT(Device::UsedMemory(), 1u << 20);
}

TEST_F(PlatformTest, FilesAreReplacedWholeAndErrorsNameThem) {
  const std::string file = Folders::Persistent() + "/new/notes.txt";
  // The folder "new" doesn't exist before; appending makes it.
  AppendToFile(file, "one\n");
  AppendToFile(file, "two\n");
  EXPECT_EQ(ReadFile(file), "one\ntwo\n");
  WriteFile(file, "three");
  EXPECT_EQ(ReadFile(file), "three");
  // notes.txt is a file, so there can't be a folder of that name to write into.
  EXPECT_THROW(WriteFile(file + "/below", "x"), std::runtime_error);
  EXPECT_THROW(ReadFile(file + ".missing"), std::runtime_error);
  EXPECT_THROW(ReadFile(Folders::Persistent()), std::runtime_error);
}

// Sets out leftovers of several kinds and expects only those in use to stay. In a folder named
// "process-", a held file decides and not the number in its name, as numbers are given out again;
// under an older name the number is all there is to go by.
TEST_F(PlatformTest, AStartClearsUpAfterProcessesThatHaveGone) {
  const pid_t gone = fork();
  if (gone == 0) {
    WriteFile(ProcessFolder::Path() + "/film", "large");
    _exit(0);
  }
  waitpid(gone, nullptr, 0);
  // Has this process's own number but another middle part and no held file, so it belongs to an
  // earlier process and goes.
  const std::string before = Folders::Temporary() + "/process-0a1b-" + std::to_string(getpid());
  WriteFile(before + "/film", "of a process before this one");
  WriteFile(Folders::Temporary() + "/film-0a1b2c", "of an earlier version");
  // The parent process surely lives as long as this test, so its number stands for a living one.
  const std::string there = Folders::Temporary() + "/link-" + std::to_string(getppid());
  WriteFile(there, "of one of an earlier version that lives");
  // The number belongs to a living process, but nobody holds the file inside; so the folder goes.
  const std::string takenNumber = Folders::Temporary() + "/process-4e5f-";
  WriteFile(takenNumber + std::to_string(getppid()) + "/held", "");
  // The opposite case: no process has the number any more, but the file is held, so the folder
  // stays.
  const std::string elsewhere = Folders::Temporary() + "/process-2c3d-" + std::to_string(gone);
  const HeldFile held(elsewhere + "/held");
  const std::string own = ProcessFolder::Path();
  // Even before anything is deleted, the abandoned ones aren't listed among the living.
  EXPECT_THAT(ProcessFolder::OfLiving(), ::testing::UnorderedElementsAre(own, there, elsewhere));
  ProcessFolder::ClearUp();
  std::vector<std::string> left;
  for (const auto& entry : std::filesystem::directory_iterator(Folders::Temporary())) {
    left.push_back(entry.path());
  }
  EXPECT_THAT(left, ::testing::UnorderedElementsAre(own, there, elsewhere));
  EXPECT_EQ(ProcessFolder::Path(), own);
}

}  // namespace
}  // namespace engine

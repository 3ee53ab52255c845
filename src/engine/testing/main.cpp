// The main() of every test program.
//   session_test                  runs every test, each in a process of its own
//   session_test SigningOut       those whose name holds the text
//   session_test --gtest_...      runs them in this process, as a debugger wants it
//
// Class-wide state lives for the run, so no test may follow another in one process. Loading the
// modules takes far longer than most tests, so it is done once: each process is forked from this
// one.
#include <fcntl.h>
#include <gmock/gmock.h>
#include <sanitizer/lsan_interface.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <sstream>
#include <thread>

// Left to itself, the check for leaks guesses where the graphics driver's threads keep their
// variables, and crashes when it is wrong. And freed memory is watched until 256 MB have followed
// it: a program's test then touches new memory all the time, and takes half as long again.
extern "C" const char* __asan_default_options() {
  return "intercept_tls_get_addr=0:quarantine_size_mb=16";
}

// What outside libraries keep for themselves: their settings, by offsets that the search doesn't
// follow, a little of each instance, or what they forget when a server goes away.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libopenxr_loader\nleak:libSDL2\nleak:libpulse\n";
}

namespace {

using Clock = std::chrono::steady_clock;
/// Ends what hangs, not what has to share its processor with others, nor a sweep that was asked for
/// in full.
Clock::duration TimeLimit() {
  double load = 0;  // how many would run if they could
  getloadavg(&load, 1);
  const double crowd = std::max(1.0, load / std::thread::hardware_concurrency());
  const std::chrono::minutes alone(std::getenv("SWEEP") ? 60 : 4);
  return std::chrono::duration_cast<Clock::duration>(alone * crowd);
}

/// One for each processor. All test programs of a folder share them, so that together they run no
/// more tests at a time than there are processors.
class Slots {
 public:
  explicit Slots(const std::filesystem::path& file)
      : file_(open(file.c_str(), O_RDWR | O_CREAT, 0666)) {}

  /// Answers -1 if none is free.
  int Take() {
    const int count = static_cast<int>(std::thread::hardware_concurrency());
    for (int slot = 0; slot < count; ++slot) {
      if (!own_.contains(slot) && Lock(slot, F_WRLCK)) {
        own_.insert(slot);
        return slot;
      }
    }
    return -1;
  }
  void GiveBack(int slot) {
    Lock(slot, F_UNLCK);
    own_.erase(slot);
  }

 private:
  bool Lock(int slot, short kind) const {
    struct flock lock = {};
    lock.l_type = kind;
    lock.l_whence = SEEK_SET;
    lock.l_start = slot;
    lock.l_len = 1;
    return fcntl(file_, F_OFD_SETLK, &lock) == 0;
  }

  int file_;
  std::set<int> own_;
};

/// Hands on which assertions have failed, apart from all that the program writes meanwhile.
class FailureWriter : public testing::EmptyTestEventListener {
 public:
  explicit FailureWriter(int file) : file_(file) {}

 private:
  void OnTestPartResult(const testing::TestPartResult& part) override {
    if (!part.failed()) return;
    const auto source = std::filesystem::path(part.file_name() ? part.file_name() : "").filename();
    dprintf(file_, "%s:%d: %s\n", source.c_str(), part.line_number(), part.summary());
  }

  int file_;
};

struct RunningTest {
  std::string name;
  int slot;
  int output;
  int failures;
  bool isLate = false;
  Clock::time_point start = Clock::now();
};

std::vector<std::string> TestsWith(const std::string& text) {
  std::vector<std::string> names;
  const auto& all = *testing::UnitTest::GetInstance();
  for (int i = 0; i < all.total_test_suite_count(); ++i) {
    const auto& suite = *all.GetTestSuite(i);
    for (int k = 0; k < suite.total_test_count(); ++k) {
      const std::string test = suite.GetTestInfo(k)->name();
      const std::string name = std::string(suite.name()) + "." + test;
      if (name.find(text) != std::string::npos && !test.starts_with("DISABLED_"))
        names.push_back(name);
    }
  }
  return names;
}

bool HasLeaks() {
#ifdef __SANITIZE_ADDRESS__
  return __lsan_do_recoverable_leak_check() != 0;
#else
  return false;
#endif
}

std::string ReadAll(int file) {
  std::string text(lseek(file, 0, SEEK_END), '\0');
  text.resize(std::max<ssize_t>(0, pread(file, text.data(), text.size(), 0)));
  return text;
}

/// What failed, and why, in a few lines.
std::string Briefly(const std::string& failures, const std::string& output) {
  constexpr std::size_t kMostLines = 12, kLastLines = 5;
  std::vector<std::string> reasons, last;
  std::string line;
  for (std::istringstream lines(failures); std::getline(lines, line);) reasons.push_back(line);
  for (std::istringstream lines(output); std::getline(lines, line); last.push_back(line)) {
    const bool isBySanitizer =
        line.starts_with("SUMMARY: ") || line.find("runtime error: ") != line.npos;
    if (isBySanitizer) reasons.push_back(line);
  }
  if (reasons.empty()) reasons.assign(last.end() - std::min(last.size(), kLastLines), last.end());
  reasons.resize(std::min(reasons.size(), kMostLines));
  std::string text;
  for (const auto& reason : reasons) text += "  " + reason + "\n";
  return text;
}

/// Runs the tests side by side. Of the failed ones it writes why, and then all that they have
/// written.
class Runner {
 public:
  explicit Runner(const std::filesystem::path& slots) : slots_(slots) {}

  /// Answers what has failed, and why.
  std::vector<std::string> Run(const std::vector<std::string>& names) {
    auto next = names.begin();
    while (next != names.end() || !running_.empty()) {
      for (int slot; next != names.end() && (slot = slots_.Take()) >= 0; ++next) Start(*next, slot);
      EndLateOnes();
      int status;
      const pid_t process = waitpid(-1, &status, WNOHANG);
      if (process > 0) {
        Finish(process, status);
      } else {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
      }
    }
    return failed_;
  }

 private:
  void Start(const std::string& name, int slot) {
    const int output = memfd_create("output", MFD_CLOEXEC);
    const int failures = memfd_create("failures", MFD_CLOEXEC);
    const pid_t process = fork();
    if (process < 0) throw std::system_error(errno, std::generic_category(), "fork");
    if (process == 0) {
      setpgid(0, 0);
      prctl(PR_SET_PDEATHSIG, SIGKILL);
      dup2(output, STDOUT_FILENO);
      dup2(output, STDERR_FILENO);
      GTEST_FLAG_SET(filter, name);
      testing::UnitTest::GetInstance()->listeners().Append(new FailureWriter(failures));
      const bool failed = RUN_ALL_TESTS() != 0 || HasLeaks();
      std::cout.flush();
      fflush(nullptr);
      _exit(failed);  // taking down the modules would take longer than most tests
    }
    running_.emplace(process, RunningTest{name, slot, output, failures});
  }

  void EndLateOnes() {
    for (auto& [process, test] : running_) {
      if (test.isLate || Clock::now() - test.start < TimeLimit()) continue;
      test.isLate = true;
      kill(-process, SIGKILL);
    }
  }

  void Finish(pid_t process, int status) {
    const RunningTest test = running_.at(process);
    running_.erase(process);
    slots_.GiveBack(test.slot);
    if (status != 0) {
      const std::string end = test.isLate ? " took too long"
                              : WIFSIGNALED(status)
                                  ? " was ended by signal " + std::to_string(WTERMSIG(status))
                                  : " failed";
      const std::string output = ReadAll(test.output);
      failed_.push_back(test.name + end + "\n" + Briefly(ReadAll(test.failures), output));
      std::cout << failed_.back() << "\n" << output << std::endl;
    }
    close(test.output);
    close(test.failures);
  }

  Slots slots_;
  std::map<pid_t, RunningTest> running_;
  std::vector<std::string> failed_;
};

/// Tests find the same on every machine: no screen, microphone or loudspeaker, and an English
/// system. Whoever sits there sees and hears nothing of them. Programs that they start inherit it.
void LeaveDesktop() {
  for (const char* variable : {"DISPLAY", "WAYLAND_DISPLAY", "SDL_VIDEODRIVER"}) unsetenv(variable);
  setenv("SDL_AUDIODRIVER", "none", 1);  // there is no such driver
  setenv("LC_ALL", "C", 1);
  setenv("ASAN_OPTIONS", __asan_default_options(), 0);
}

}  // namespace

int main(int argc, char** argv) {
  const bool here = argc > 1 && std::string_view(argv[1]).starts_with("--");
  testing::InitGoogleMock(&argc, argv);
  LeaveDesktop();
  const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  std::filesystem::current_path(folder);  // where the tests look for their files
  if (here) return RUN_ALL_TESTS();

  const std::string text = argc > 1 ? argv[1] : "";
  const auto names = TestsWith(text);
  if (names.empty()) {
    std::cerr << "No test's name holds \"" << text << "\"\n";
    return 2;
  }
  const auto failed = Runner(folder / "test_slots").Run(names);
  // Once more at the end, and for ./test, which runs many such programs.
  std::ofstream file(std::filesystem::read_symlink("/proc/self/exe") += ".failed");
  for (const auto& test : failed) {
    std::cout << test;
    file << test;
  }
  std::cout << names.size() - failed.size() << " of " << names.size() << " tests passed\n";
  return !failed.empty();
}

/*
 * Runs the audio output and the microphone against a real PulseAudio process, which the tests
 * start, kill and freeze. The fixture points the client library at a socket in the test's own
 * folder through environment variables, so a server that the machine already runs stays out of it.
 * Since the server and the sound card's thread go by real time, the conditions are polled over
 * many frames with a short sleep in between. The last test needs no server: it takes away the
 * process's file descriptors and looks at how the search for a server answers.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/media/AudioOutput.h"
#include "engine/media/MediaTypes.h"
#include "engine/media/Microphone.h"
#include "engine/media/SoundServer.h"
#include "engine/platform/ChildProcess.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

/// A machine with PulseAudio's server, which comes and goes.
class SoundSystemTest : public testing::Test {
 protected:
  // The environment must be set before anything connects. An SDL_AUDIODRIVER left over from
  // outside would force one driver on SDL, so it is removed, and PULSE_SERVER gets the same socket
  // that StartServer hands to the server.
  SoundSystemTest() {
    RegisterMediaTypes();
    unsetenv("SDL_AUDIODRIVER");
    setenv("PULSE_SERVER", ("unix:" + socket_).c_str(), 1);
    setenv("PULSE_RUNTIME_PATH", world.platform.folder.c_str(), 1);
    setenv("PULSE_COOKIE", (world.platform.folder + "/cookie").c_str(), 1);
  }
  void SetUp() override {
    if (!std::filesystem::exists("/usr/bin/pulseaudio")) GTEST_SKIP() << "see tools/build";
  }
  // The sound card is left first, while its server is still there to answer. This also runs after
  // a skipped test, when no server was started.
  ~SoundSystemTest() override {
    AudioOutput::LeaveSoundCard();
    StopServer();
  }

  void StartServer(const std::vector<std::string>& modules) {
    // With -n the server ignores its default script, so it has just the modules named here; a
    // server without sinks can thus be made on purpose. The idle time of -1 keeps it running while
    // nobody is connected.
    std::vector<std::string> arguments{"-n", "--daemonize=no", "--exit-idle-time=-1",
                                       "--use-pid-file=no", "--log-target=null"};
    arguments.push_back("--load=module-native-protocol-unix auth-anonymous=1 socket=" + socket_);
    for (const auto& module : modules) arguments.push_back("--load=" + module);
    server_.emplace(ChildProcess::Start{.program = "pulseaudio", .arguments = arguments});
  }
  // May be called with no server running, which is why both tests and the destructor can use it
  // freely. The process is killed rather than asked to quit, so clients see the connection break
  // without a farewell.
  void StopServer() {
    if (!server_) return;
    server_->Kill();
    server_->ExitCode(10);
    server_.reset();
  }
  // A stopped process keeps its sockets open, so clients find a connection that gives no answer,
  // unlike after StopServer. A server must have been started, since server_ is used unchecked.
  void HoldServer(bool hold) { kill(server_->Id(), hold ? SIGSTOP : SIGCONT); }
  // A program that can't be started counts as a failure like a nonzero exit code, so this can be
  // polled without catching anything.
  static bool Run(const std::string& program, const std::vector<std::string>& arguments) {
    try {
      ChildProcess process({.program = program, .arguments = arguments, .readsOutput = true});
      return process.ExitCode(10) == 0;
    } catch (const std::system_error&) {
      return false;
    }
  }

  /// Servers and sound cards have a time of their own.
  template <class Condition>
  bool Until(Condition condition, double atMost = 200) {
    return world.Until(
        [&] {
          // Frames of the test world can pass much faster than real time. Without this sleep the
          // limit could be used up before another process had a chance to act.
          std::this_thread::sleep_for(std::chrono::milliseconds(3));
          return condition();
        },
        atMost);
  }

  TestWorld world;

 private:
  // Built from the world's folder, so world has to be declared before it.
  const std::string socket_ = world.platform.folder + "/sound";
  std::optional<ChildProcess> server_;
};

TEST_F(SoundSystemTest, IsBackWithItsServerAndOutlivesAMicrophone) {
  // The null sink is what the output plays to, the sine source is the microphone asked for by its
  // description, and the null source is what remains once the sine source is unloaded.
  const std::vector<std::string> all{
      "module-null-sink", "module-null-source",
      "module-sine-source source_properties=device.description=Whistle"};
  StartServer(all);
  ASSERT_TRUE(Until([] { return Run("pactl", {"info"}); })) << "else ALSA would be taken instead";
  std::atomic<int> played = 0;  // by the sound card, which has a thread of its own
  // The listener is called by whoever drives the output. The thread's id is captured here, on the
  // frame's thread, so calls that come from the frame itself don't count as played by the card.
  AudioOutput::AddListener([&, frame = std::this_thread::get_id()](auto) {
    if (std::this_thread::get_id() != frame) ++played;
  });
  AudioOutput::UseSoundCard();
  const auto microphone = Microphone::Listen("Whistle", 48000);
  // Reading also sets the count back to zero, so the answer covers just the time since the last
  // call.
  const auto plays = [&] { return played.exchange(0) > 0; };
  const auto whistles = [&] {
    const auto samples = microphone->Take();
    return std::ranges::any_of(samples, [](float sample) { return sample > 0.1f; });
  };
  // The second round shows that the recovery works repeatedly and not just once.
  for (int times = 0; times < 2; ++times) {
    EXPECT_TRUE(Until(plays));
    EXPECT_TRUE(Until(whistles));
    StopServer();
    EXPECT_TRUE(Until([&] {
      microphone->Take();
      return !microphone->Records();
    }));
    StartServer({});
    // The inner wait succeeds if the card is heard within a short span; the outer one repeats it
    // until such a span passes in silence. Some calls may still arrive shortly after the server's
    // death, so a single look would not do.
    EXPECT_TRUE(Until([&] { return !Until(plays, 1); })) << "the frame keeps the time again";
    EXPECT_FALSE(Until(plays, 10)) << "it has no output yet";
    StopServer();
    StartServer(all);
  }
  ASSERT_TRUE(Until(whistles));
  ASSERT_TRUE(Run("pactl", {"unload-module", "module-sine-source"}));
  EXPECT_TRUE(Until([&] { return !Until(whistles, 1); }));
  // The null source delivers samples too, but silent ones: whistles stays false while Take returns
  // something.
  EXPECT_TRUE(Until([&] { return !microphone->Take().empty(); })) << "another takes its place";
  // Throws away what was counted so far, so the next wait proves that the output still runs after
  // the microphone's source is gone.
  plays();
  EXPECT_TRUE(Until(plays));
}

TEST_F(SoundSystemTest, HoldsNobodyUpWhileItsServerHangs) {
  StartServer({"module-null-sink", "module-sine-source"});
  ASSERT_TRUE(Until([] { return Run("pactl", {"info"}); }));
  AudioOutput::UseSoundCard();
  std::unique_ptr<MicrophoneStream> microphone;
  const auto records = [&] { return !microphone->Take().empty(); };
  // Opens and closes the microphone in turn, at presses 0 and 2 and at 1 and 3, with 100 frames
  // after each, and returns the real time that these 400 frames took.
  const auto live = [&] {
    const auto start = std::chrono::steady_clock::now();
    for (int press = 0; press < 4; ++press) {
      microphone = press % 2 == 0 ? Microphone::Listen("", 48000) : nullptr;
      for (int frame = 0; frame < 100; ++frame) {
        world.Frames();
        if (microphone) microphone->Take();
      }
    }
    return std::chrono::steady_clock::now() - start;
  };
  const auto usual = live();  // a busy machine takes its time
  HoldServer(true);
  const auto hung = live();
  microphone = Microphone::Listen("", 48000);
  // The limit grows with the machine's own pace: if the usual run takes 0.2 seconds, the hung one
  // may take 4.
  EXPECT_LT(hung, std::chrono::seconds(3) + 5 * usual);
  // This microphone was opened during the hang. It has to stay empty until the server goes on, and
  // then deliver without being opened again.
  EXPECT_FALSE(Until(records, 2));
  HoldServer(false);
  EXPECT_TRUE(Until(records));
}

TEST(SoundServerTest, NobodyAsksItWhileNoFileCanBeOpened) {
  rlimit files;
  getrlimit(RLIMIT_NOFILE, &files);
  // A soft limit of 0 makes new descriptors fail while the open ones stay usable. The hard limit
  // is kept, since a process without privileges could not raise it again.
  const rlimit none{0, files.rlim_max};
  ASSERT_EQ(setrlimit(RLIMIT_NOFILE, &none), 0);
  const SoundServer server = AskSoundServer();
  // Restored before the expectation, as reporting a failure may itself need to open files.
  setrlimit(RLIMIT_NOFILE, &files);
  EXPECT_EQ(server, SoundServer::Unfit) << "it may be there";
}

}  // namespace
}  // namespace engine

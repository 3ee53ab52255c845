/*
 * Tests the program's run from its start to its end, and how another program controls it. Handlers
 * note in `told` what reaches them, so that one list shows both what ran and in which order.
 * Handlers hold the fixture or locals of a test, while what they are added to is reached through
 * static functions; so each test takes its own away before it ends.
 */
#include "engine/platform/Application.h"

#include <gmock/gmock.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <csignal>

#include "engine/loop/MainThread.h"
#include "engine/platform/HostSocket.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/TestPlatform.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::StartsWith;

struct ApplicationTest : ::testing::Test {
  TestPlatform platform;
  std::vector<std::string> told;

  std::function<void()> Tell(std::string what) {
    return [this, what] { told.push_back(what); };
  }
};

TEST_F(ApplicationTest, WorkForTheStartRunsOnceAtItsStageAndAtOnceWhenItComesLate) {
  Application::AtStart(StartStage::AfterFirstScene, "after", Tell("after"));
  Application::AtStart(StartStage::BeforeFirstScene, "before", Tell("replaced"));
  Application::AtStart(StartStage::BeforeFirstScene, "before", Tell("before"));
  // The earliest stage has already been reached here, so this runs within the call.
  Application::AtStart(StartStage::Earliest, "late", Tell("late"));
  EXPECT_THAT(told, ElementsAre("late"));
  // Reaching a stage makes up for those before it: "before" runs first, and reaching its own stage
  // afterwards runs nothing again.
  Application::Reach(StartStage::AfterFirstScene);
  Application::Reach(StartStage::BeforeFirstScene);
  EXPECT_THAT(told, ElementsAre("late", "before", "after"));
  for (const char* name : {"after", "before", "late"}) {
    // The work given above holds the fixture, so empty work takes over its names before the
    // fixture goes.
    Application::AtStart(StartStage::Earliest, name, [] {});
  }
}

TEST_F(ApplicationTest, EndingCancelsTheExitTokenThenTellsEverybodyThenSaves) {
  Application::ExitToken().WhenCancelled(Tell("exit"));
  // Added before the quitting handlers but told after them. What it sets must still get into the
  // file, so saving comes last.
  const int ending = Application::Ending().Add([&] {
    told.push_back("ending");
    Preferences::Set("last", 1);
  });
  // One handler that throws must not keep the next from being told.
  const int broken = Application::Quitting().Add([] { throw std::runtime_error("broken"); });
  const int quitting = Application::Quitting().Add(Tell("quitting"));
  const int unhooked = Application::Quitting().Add(Tell("unhooked"));
  Application::Quitting().Remove(unhooked);
  Application::Quit();
  EXPECT_TRUE(Application::IsQuitting());
  // Quit came before Run, so this goes straight to the end instead of waiting for work.
  Application::Run();
  EXPECT_THAT(told, ElementsAre("exit", "quitting", "ending"));
  EXPECT_TRUE(std::filesystem::exists(platform.folder + "/data/preferences.json"));
  for (const int each : {broken, quitting}) Application::Quitting().Remove(each);
  Application::Ending().Remove(ending);
}

TEST_F(ApplicationTest, TheEndOfItsTerminalCutsNothingShort) {
  int terminal[2];
  ASSERT_EQ(pipe(terminal), 0);
  // With no reader left, writing to the other end fails, as it does on a terminal that has gone.
  // It would also raise SIGPIPE, which ends a process that doesn't handle it.
  close(terminal[0]);
  const int quitting = Application::Quitting().Add([&] {
    // This is the second hangup, while the first is already ending the program. It must not kill
    // the process before the preferences are saved.
    std::raise(SIGHUP);  // shell and system both send it
    EXPECT_EQ(write(terminal[1], "Bye", 3), -1);
    Preferences::Set("last", 1);
  });
  // Posted, so that the first hangup comes while Run is at work.
  MainThread::Post([] { std::raise(SIGHUP); });
  Application::Run();
  EXPECT_TRUE(std::filesystem::exists(platform.folder + "/data/preferences.json"));
  Application::Quitting().Remove(quitting);
}

// What an embedding program does: connects, writes lines, reads the answers.
class Host {
 public:
  explicit Host(const std::string& path) : socket_(socket(AF_UNIX, SOCK_STREAM, 0)) {
    sockaddr_un address{AF_UNIX, {}};
    // One byte less than there is room for, so that a zero from the initializer stays behind the
    // path.
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    connected = connect(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
  }
  ~Host() { close(socket_); }
  void Write(const std::string& text) const { send(socket_, text.data(), text.size(), 0); }
  std::string Read() const {
    char text[4096];
    // Doesn't wait: without an answer the test gets "" and fails instead of hanging. So Poll must
    // have run before.
    const auto count = recv(socket_, text, sizeof text, MSG_DONTWAIT);
    return count > 0 ? std::string(text, static_cast<std::size_t>(count)) : "";
  }
  bool connected;

 private:
  int socket_;
};

TEST_F(ApplicationTest, AHostReachesTheProgramThroughItsSocket) {
  const std::string path = platform.folder + "/control";
  HostSocket socket(path, [&](const HostMessage& message) {
    // The message of what a handler throws becomes the answer to the host.
    if (message.object == "Nobody") throw std::invalid_argument("nobody is there");
    told.push_back(message.object + "." + message.operation + "(" + message.text + ")");
  });
  const int links =
      Application::LinkOpened().Add([&](const std::string& link) { told.push_back(link); });
  EXPECT_EQ(std::filesystem::status(path).permissions(),
            std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
  {
    const Host host(path);
    // The line breaks off within a key. It must be kept until the rest comes, and nothing may be
    // called meanwhile.
    host.Write(R"({"to": "Lamp", "call": "Light", "wi)");
    socket.Poll();
    EXPECT_THAT(told, ElementsAre());
    // Completes the first line and adds a second, so one Poll handles both and answers each. The
    // number 5 reaches the handler as the text "5".
    host.Write("th\": 5}\n{\"link\": \"zevrin://coord?1,2\"}\n");
    socket.Poll();
    EXPECT_EQ(host.Read(), "done\ndone\n");
    EXPECT_THAT(told, ElementsAre("Lamp.Light(5)", "zevrin://coord?1,2"));
    // Three bad lines get an answer each: the handler's own message, a complaint about what is
    // missing in an object, and one about broken JSON. The connection goes on through all of them.
    host.Write("{\"to\": \"Nobody\", \"call\": \"x\"}\n{}\n{\n");
    socket.Poll();
    EXPECT_THAT(host.Read(), AllOf(StartsWith("nobody is there\nexpected "), HasSubstr("line 1")));
  }
  // The first host has closed its connection at the end of the block; the socket must notice that
  // and serve the next one.
  socket.Poll();
  const Host next(path);
  next.Write("{\"to\": \"Lamp\", \"call\": \"Dim\"}\n");
  socket.Poll();
  EXPECT_EQ(next.Read(), "done\n");
  EXPECT_THROW(HostSocket(path, nullptr), std::runtime_error) << "the first one still listens";
  // The failed second socket must not have taken the first one's file away.
  EXPECT_TRUE(Host(path).connected);
  Application::LinkOpened().Remove(links);
}

}  // namespace
}  // namespace engine

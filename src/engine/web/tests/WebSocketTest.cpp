/*
 * Runs web sockets against a real server on this machine and compares the notices they give, in
 * their exact order. The client's listener writes each notice into one list, so a missing, doubled
 * or misplaced one fails a test. The server's side hands what it hears to the main thread, where
 * it arrives while a test pumps frames. The usual course is to connect, pump until the socket is
 * open, send or close, pump again and then compare. The last test cuts the network itself, in a
 * namespace of its own.
 */
#include "engine/web/WebSocket.h"

#include <gmock/gmock.h>
#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/core/CaughtLines.h"
#include "engine/web/HttpServer.h"
#include "engine/web/WebSocketPatience.h"
#include "engine/web/tests/Pump.h"

namespace engine {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

/// A server that answers every message with the same, and does what some words ask for.
class WebSocketTest : public testing::Test {
 protected:
  WebSocketTest() {
    server.AnswerSockets("/talk", [this](const HttpRequest& request, const auto& link) {
      // Posted and not written directly, so that the fixture's fields change only while the test
      // runs posted work, and not beside its reads.
      MainThread::Post([this, request] { asked = request; });
      WebSocketListener listener;
      listener.received = [link](const WebSocketMessage& message) {
        // "bye" ends with a proper close and a code from the range for private use, while "cut"
        // drops the connection without any.
        if (message.data == "bye") return link->Close(WebSocketCode{4001}, "as asked");
        if (message.data == "cut") return link->Cut();
        link->Send(message);
      };
      listener.closed = [this](WebSocketCode code, const std::string& reason) {
        MainThread::Post([this, code, reason] { heardByServer = ToText(code) + ' ' + reason; });
      };
      return listener;
    });
  }

  /// Writes all that is heard into one list.
  WebSocketListener Notes() {
    return {[this] { notes.push_back("opened"); },
            [this](const WebSocketMessage& message) {
              // Twenty characters tell the messages apart and keep 200,000 octets out of the
              // output of a failure.
              notes.push_back((message.binary ? "binary " : "text ") + message.data.substr(0, 20));
            },
            [this](WebSocketFault fault, const std::string&) {
              notes.push_back("failed " + ToText(fault));
            },
            [this](WebSocketCode code, const std::string& reason) {
              notes.push_back("closed " + ToText(code) + ' ' + reason);
            }};
  }

  bool PumpUntilClosed(const WebSocket& socket) {
    return Pump([&] { return socket.State() == WebSocketState::Closed; });
  }
  bool PumpUntilOpen(const WebSocket& socket) {
    return Pump([&] { return socket.State() == WebSocketState::Open; });
  }

  std::vector<std::string> notes;
  HttpRequest asked;
  std::string heardByServer;
  HttpServer server;
  // Made from the server's address, so it has to stand below the server.
  std::string address = server.SocketAddress() + "/talk";
};

TEST_F(WebSocketTest, CarriesMessagesInOrderBothWays) {
  WebSocketOptions options;
  options.headers.Set("Authorization", "Bearer t");
  options.subprotocols = {"zevrin.v2", "zevrin.v1"};
  WebSocket socket(address + "?id=7", Notes(), options);
  EXPECT_EQ(socket.State(), WebSocketState::Connecting);
  ASSERT_TRUE(PumpUntilOpen(socket));
  for (int i = 0; i < 3; ++i) socket.Send(std::to_string(i)).Forget();
  // Longer than 65,535 octets, the most that the 16-bit length of a frame can state.
  const auto sent = socket.SendBinary(std::string(200'000, 'x'));
  // Five notices: the opening, three texts and the binary message.
  ASSERT_TRUE(Pump([&] { return notes.size() == 5; }));
  EXPECT_EQ(sent.Status(), TaskStatus::Succeeded);
  const auto closed = socket.Close(WebSocketCode::Away, "later");
  EXPECT_EQ(socket.State(), WebSocketState::Closing);
  // The server's notice comes by a post of its own, perhaps after the client's, so both are
  // awaited. The server sends back the code without the reason: "later" is heard there but not
  // here.
  ASSERT_TRUE(Pump([&] { return closed.IsDone() && !heardByServer.empty(); }));
  EXPECT_THAT(notes, ElementsAre("opened", "text 0", "text 1", "text 2", StartsWith("binary xxx"),
                                 "closed Away "));
  EXPECT_EQ(heardByServer, "Away later");
  EXPECT_EQ(asked.Query().Get("id"), "7");
  EXPECT_EQ(asked.headers.Get("Authorization"), "Bearer t");
  EXPECT_EQ(asked.headers.Get("Sec-WebSocket-Protocol"), "zevrin.v2, zevrin.v1");
}

TEST_F(WebSocketTest, TellsHowTheServerEndedIt) {
  WebSocket polite(address, Notes());
  ASSERT_TRUE(PumpUntilOpen(polite));
  polite.Send("bye").Forget();
  ASSERT_TRUE(PumpUntilClosed(polite));
  EXPECT_THAT(notes, ElementsAre("opened", "closed 4001 as asked"));

  notes.clear();
  WebSocket broken(address, Notes());
  ASSERT_TRUE(PumpUntilOpen(broken));
  broken.Send("cut").Forget();
  ASSERT_TRUE(PumpUntilClosed(broken));
  // Without a close from the other side the fault comes first, but "closed" still follows, so a
  // listener can rely on it for cleaning up.
  EXPECT_THAT(notes, ElementsAre("opened", "failed CutOff", "closed Abnormal "));
}

TEST_F(WebSocketTest, HearsWhatTheServerSaysAtOnce) {
  server.AnswerSockets("/refuse", [](const HttpRequest&, const auto& link) {
    // Both go out before the server even has its listener, so they may reach the client together
    // with the handshake. They still have to come after "opened".
    link->Send({"who are you?"});
    link->Close(WebSocketCode::PolicyViolation);
    return WebSocketListener();
  });
  const WebSocket socket(server.SocketAddress() + "/refuse", Notes());
  ASSERT_TRUE(PumpUntilClosed(socket));
  EXPECT_THAT(notes, ElementsAre("opened", "text who are you?", "closed PolicyViolation "));
}

TEST_F(WebSocketTest, FailsWithAnErrorAndThenClosesWhenItCannotConnect) {
  const auto gone = HttpServer().SocketAddress();
  // An empty address or a foreign scheme is a fault of the address. A server that has gone, or one
  // that does not know the path, is a fault of connecting.
  const std::pair<std::string, std::string> cases[] = {
      {"", "failed Address"},
      {"http://127.0.0.1/", "failed Address"},
      {gone, "failed Connect"},
      {server.SocketAddress() + "/nobody", "failed Connect"},
  };
  for (const auto& [where, failure] : cases) {
    notes.clear();
    const WebSocket socket(where, Notes());
    EXPECT_THAT(notes, ElementsAre()) << "never inside the call";
    ASSERT_TRUE(PumpUntilClosed(socket)) << where;
    EXPECT_THAT(notes, ElementsAre(failure, "closed Abnormal ")) << where;
  }
}

TEST_F(WebSocketTest, RefusesMessagesThatAreTooLong) {
  WebSocketOptions options;
  // The limit itself is allowed: 1000 characters come back, while 1001 end the connection.
  options.maximumMessage = 1000;
  WebSocket socket(address, Notes(), options);
  ASSERT_TRUE(PumpUntilOpen(socket));
  socket.Send(std::string(1000, 'a')).Forget();
  socket.Send(std::string(1001, 'b')).Forget();
  ASSERT_TRUE(PumpUntilClosed(socket));
  EXPECT_THAT(notes,
              ElementsAre("opened", StartsWith("text aaa"), "failed Message", "closed TooBig "));
}

TEST_F(WebSocketTest, SendsNothingUnlessItIsOpen) {
  const CaughtLines lines;
  WebSocket socket(address, Notes());
  // No frame has run yet, so the socket is still connecting. The message is dropped with a line in
  // the console and not kept for later.
  socket.Send("too early").Forget();
  EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("The web socket is not open")));
  const auto closed = socket.Close();
  ASSERT_TRUE(Pump([&] { return closed.IsDone(); }));
  // Closed before it was open: "opened" must not follow afterwards.
  EXPECT_THAT(notes, ElementsAre(StartsWith("closed")));
}

TEST_F(WebSocketTest, IsSilentOnceItHasGoneAndMayGoInItsOwnNotice) {
  std::unique_ptr<WebSocket> socket;
  auto listener = Notes();
  listener.opened = [&] {
    socket->Send("unheard").Forget();
    // Destroys the socket while its own notice is running. The next line still uses what the
    // lambda has captured, so the listener has to outlive the socket until the notice returns.
    socket.reset();
    notes.push_back("gone");
  };
  socket = std::make_unique<WebSocket>(address, listener);
  // The server sends "unheard" back to a socket that no longer exists. Its echo must not reach the
  // list, and the destruction must still close the connection with the code Normal.
  ASSERT_TRUE(Pump([&] { return !heardByServer.empty(); }));
  MainThread::RunPosted();
  EXPECT_THAT(notes, ElementsAre("gone"));
  EXPECT_EQ(heardByServer, "Normal ");
}

TEST_F(WebSocketTest, HearsWhenTheServerStops) {
  auto other = std::make_unique<HttpServer>();
  std::shared_ptr<WebSocketLink> kept;
  other->AnswerSockets("/", [&](const HttpRequest&, const auto& link) {
    kept = link;
    return WebSocketListener();
  });
  WebSocket socket(other->SocketAddress(), Notes());
  ASSERT_TRUE(PumpUntilOpen(socket));
  other.reset();
  // The link outlives its server here, and sending on it must have no effect.
  kept->Send({"into the void"});
  ASSERT_TRUE(PumpUntilClosed(socket));
  EXPECT_THAT(notes, ElementsAre("opened", "failed CutOff", "closed Abnormal "));
}

/// A network of the test's own, which can go away.
struct OwnNetwork {
  // A new network needs a privilege. Where it is missing, the second attempt also makes a user
  // namespace, in which the process holds it.
  OwnNetwork() : isThere(unshare(CLONE_NEWNET) == 0 || unshare(CLONE_NEWUSER | CLONE_NEWNET) == 0) {
    // The loopback of a new network starts switched off.
    SetAway(false);
  }
  void SetAway(bool isAway) const {
    // Without a network of its own this would switch off the machine's real loopback.
    if (!isThere) return;
    ifreq loopback{.ifr_ifrn = {"lo"}};
    loopback.ifr_flags = isAway ? 0 : IFF_UP;
    // The socket carries no data; ioctl just needs one to reach the interface.
    const int way = ::socket(AF_INET, SOCK_DGRAM, 0);
    ioctl(way, SIOCSIFFLAGS, &loopback);
    ::close(way);
  }
  bool isThere;
};

// The order of the bases matters: unshare moves only the calling thread, and threads started later
// inherit its network. The server therefore has to be made after OwnNetwork.
struct LostNetworkTest : OwnNetwork, WebSocketTest {
  LostNetworkTest() {
    server.AnswerSockets("/busy", [](const HttpRequest&, const auto& link) {
      link->unread = 1 << 30;  // it reads no more
      return WebSocketListener();
    });
  }
  // Goes on running posted work meanwhile. Pump gives up after 20 seconds, so longer waits would
  // be cut short.
  void Wait(double seconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    Pump([&] { return std::chrono::steady_clock::now() > end; });
  }
};

TEST_F(LostNetworkTest, EndsAConnectionOnWhichNobodyIsThereAnyMoreButNoLivingOne) {
  if (!isThere) GTEST_SKIP() << "needs the right to make a network";
  webSocketPatience = std::chrono::seconds(2);
  WebSocket talk(address, Notes());
  WebSocket busy(server.SocketAddress() + "/busy", {});
  ASSERT_TRUE(PumpUntilOpen(talk) && PumpUntilOpen(busy));
  // Far more than the buffers hold, so most of it stays unsent. The other side is alive and merely
  // does not read, which must not be taken for a lost connection.
  busy.Send(std::string(20'000'000, 'x')).Forget();
  SetAway(true);
  talk.Send("after the outage").Forget();
  // The outage of 0.8 seconds is shorter than the patience of 2. The 2.5 seconds afterwards are
  // longer, so a countdown that went on despite the return would strike within them.
  Wait(0.8);
  SetAway(false);
  Wait(2.5);
  EXPECT_THAT(notes, ElementsAre("opened", "text after the outage"));
  EXPECT_EQ(busy.State(), WebSocketState::Open);

  SetAway(true);
  talk.Send("into the void").Forget();
  ASSERT_TRUE(PumpUntilClosed(talk));
  EXPECT_THAT(notes, Contains("failed CutOff"));
}

}  // namespace
}  // namespace engine

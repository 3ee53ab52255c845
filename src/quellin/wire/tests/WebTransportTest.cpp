/*
 * Runs the browser transport without a browser. The fixture fills the global table of page
 * functions with lambdas that record what the transport asks for, and the tests call the callbacks
 * that the page would call. Packets and errors wait in the transport until Receive takes them out.
 */
#include "quellin/wire/WebTransport.h"

#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "quellin/foundation/Log.h"
#include "quellin/wire/tests/FakeTransport.h"

namespace quellin::wire {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Plays the page.
class WebTransportTest : public testing::Test {
 protected:
  // Each transport gets channel 3, so the callbacks in the tests must name 3 to reach it.
  WebTransportTest() {
    WebInterop::page = {
        .initialize = [] { return 3; },
        .connect = [this](int, const WebInterop::Room& asked) { room = asked; },
        .send = [this](int, auto packet) { sent.assign(packet.begin(), packet.end()); },
        .disconnect = [this](int channel) { closed.push_back(channel); }};
  }
  // The lambdas hold a pointer to this fixture, so the global table must not keep them after it.
  ~WebTransportTest() override { WebInterop::page = {}; }

  StubStats stats;
  const Logger logger = Log::GetLogger<WebTransportTest>();
  WebInterop::Room room;
  std::vector<std::uint8_t> sent;
  std::vector<int> closed;
};

TEST_F(WebTransportTest, ExchangesPacketsThroughThePage) {
  WebTransport transport(stats, logger);
  bool isOpen = false;
  transport.OnOpen.Add([&] { isOpen = true; });
  EndpointData endpoint;
  endpoint.host = "rs.example";
  endpoint.port = 443;
  endpoint.runtimeKey = "key";
  endpoint.uniqueRoomId = 12;
  transport.Open(endpoint, {});
  EXPECT_EQ(room.host, "http://rs.example:443/");
  EXPECT_EQ(room.token, "key");
  EXPECT_EQ(room.uniqueRoomId, "12");
  EXPECT_EQ(room.worldId, "");
  // Open only asks the page to connect; the event waits for its answer.
  EXPECT_FALSE(isOpen);
  WebInterop::OnConnect(3);
  EXPECT_TRUE(isOpen);
  Send(transport, {1, 2});
  EXPECT_THAT(sent, ElementsAre(1, 2));

  // A failure waits behind the packets before it.
  std::string failure;
  transport.OnError.Add([&](const ConnectionException& error) { failure = error.what(); });
  WebInterop::OnPacket(3, sent);
  // The keys begin with capitals here and with small letters in the next test: both are
  // understood.
  WebInterop::OnError(3, R"({"ErrorType": "ChannelError", "ErrorMessage": "gone"})");
  std::vector<Rented<InOctetStream>> packets;
  transport.Receive(packets);
  ASSERT_EQ(packets.size(), 1u);
  EXPECT_EQ(failure, "");
  packets.clear();
  transport.Receive(packets);
  EXPECT_EQ(failure, "Channel error: gone");

  transport.Close();
  // A packet can still arrive for a channel that was closed, and it must not be handed out.
  WebInterop::OnPacket(3, sent);
  transport.Receive(packets);
  EXPECT_THAT(packets, IsEmpty());
  // The error before didn't disconnect the channel, so Close is the one call the page has seen.
  EXPECT_THAT(closed, ElementsAre(3));
}

TEST_F(WebTransportTest, TellsWhyTheServerRefused) {
  struct Case {
    const char* json;
    ConnectionCloseReason reason;
    const char* message;
  };
  const engine::CaughtLines lines;
  for (const auto& [json, reason, message] : std::vector<Case>{
           {R"({"errorType": 1, "errorMessage": "full", "errorResponse": {"errorCode": 3}})",
            ConnectionCloseReason::RoomFull, "full"},
           {R"({"errorType": "OfferError", "statusCode": 503})", ConnectionCloseReason::ServerError,
            "StatusCode: 503"},
           {R"({"errorType": "OfferError", "errorResponse": [], "statusCode": 404})",
            ConnectionCloseReason::InvalidChallenge, "StatusCode: 404"},
       }) {
    // Without this flag the test would pass if the handler, and the checks in it, never ran.
    bool isReported = false;
    WebTransport transport(stats, logger);
    transport.OnError.Add([&](const ConnectionException& error) {
      isReported = true;
      // For an error of another type the cast throws, which fails the test.
      EXPECT_EQ(dynamic_cast<const ConnectionDeniedException&>(error).CloseReason(), reason);
      EXPECT_THAT(error.what(), HasSubstr(message));
    });
    transport.Open({}, {});
    WebInterop::OnError(3, json);
    std::vector<Rented<InOctetStream>> packets;
    transport.Receive(packets);
    EXPECT_TRUE(isReported) << json;
  }
  // The three answers together may leave a single line, although two of them have no usable
  // errorResponse and are judged by their status code.
  EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("JSONSerialization")));
}

TEST_F(WebTransportTest, NeedsAPage) {
  // The fixture has just filled the table, so it is emptied again. The constructor itself must
  // then fail, before anything is opened.
  WebInterop::page = {};
  const engine::CaughtLines lines;
  EXPECT_THROW(WebTransport(stats, logger), std::logic_error);
  EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("non-WebGL client")));
}

}  // namespace
}  // namespace quellin::wire

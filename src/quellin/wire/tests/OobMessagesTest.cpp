/*
 * Checks the messages that travel outside the ordinary packets, octet by octet and in both
 * directions. Serialized() and Deserialized() wrap the two calls under test, and the latter also
 * demands that nothing is left unread. A table pairs messages with a protocol version and their
 * octets; the tests after it cover lengths that are too great, input that is unknown or cut off,
 * and texts that hide secrets. The last one does the same for a name with its version.
 */
#include "quellin/wire/OobMessages.h"

#include <gmock/gmock.h>

#include "quellin/foundation/Version.h"
#include "quellin/wire/EndOfStreamException.h"
#include "quellin/wire/HexConverter.h"
#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {
namespace {

using testing::ElementsAreArray;
using testing::HasSubstr;
using testing::Not;
using testing::ThrowsMessage;
using Octets = std::vector<std::uint8_t>;

constexpr std::uint32_t kVersion = Version::CurrentVersion;

Octets Serialized(const OobMessage& message, std::uint32_t version = kVersion) {
  OutOctetStream stream(4096);
  SerializeOobMessage(stream, message, version);
  // The octets are copied out because the stream they lie in ends with this function.
  return {stream.Octets().begin(), stream.Octets().end()};
}

OobMessage Deserialized(const Octets& octets, std::uint32_t version = kVersion) {
  InOctetStream stream(octets);
  OobMessage message = DeserializeOobMessage(stream, version);
  EXPECT_EQ(stream.RemainingOctetCount(), 0u);
  return message;
}

ConnectRequest FullRequest() {
  return {{.protocolVersion = 11,
           .roomUid = 0x0102030405060708,
           .schemaId = "ab",
           .authToken = "secret.token",
           .roomSecret = "hush",
           .isSimulator = true,
           .scene = 3,
           .rsVersion = "v",
           .mtu = 1280,
           .userPayload = CustomPayload("!")}};
}

TEST(OobMessages, StandOnTheWireAsAgreed) {
  // The version belongs to the case because it decides which fields are there. At version 1 a
  // ConnectResponse ends after its 8 octets for 300, and at version 5 a DisconnectRequest has no
  // payload count.
  struct Case {
    OobMessage message;
    std::uint32_t version;
    Octets octets;
  };
  const std::vector<Case> cases = {
      {ChangeSendFrequencyRequest{60}, kVersion, {1, 60}},
      {KeepAlive{}, kVersion, {2}},
      {KickRequest{ClientID(0x01020304), CustomPayload("by")},
       kVersion,
       {4, 4, 3, 2, 1, 2, 0, 'b', 'y'}},
      {ValidateConnectionRequest{ClientID(7), {}}, kVersion, {5, 7, 0, 0, 0, 0, 0}},
      {ValidateConnectionResponse{ClientID(7), true, {}}, kVersion, {6, 7, 0, 0, 0, 1, 0, 0}},
      {FullRequest(), kVersion, {7,   11,  0,   0,   0,                 // version
                                 8,   7,   6,   5,   4,   3,   2,   1,  // room
                                 2,   'a', 'b',                         // schema
                                 12,  0,   's', 'e', 'c', 'r', 'e', 't', '.', 't',
                                 'o', 'k', 'e', 'n', 4,   'h', 'u', 's', 'h',  // secret
                                 1,   3,   0,   0,   0,                        // simulator, scene
                                 1,   'v', 0,   5,   1,   0,   '!'}},  // server, MTU, payload
      {ConnectRequest{}, kVersion, {7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
                                    0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
      {ConnectResponse{ClientID(9), 20, 300, 1000, CustomPayload("x")},
       kVersion,
       {8, 9, 0, 0, 0, 20, 0x2C, 1, 0, 0, 0, 0, 0, 0, 0xE8, 3, 1, 0, 'x'}},
      {ConnectResponse{ClientID(9), 20, 300}, 1, {8, 9, 0, 0, 0, 20, 0x2C, 1, 0, 0, 0, 0, 0, 0}},
      {DisconnectRequest{ConnectionCloseReason::KickedByHost, {}}, kVersion, {9, 17, 0, 0}},
      {DisconnectRequest{ConnectionCloseReason::KickedByHost, {}}, 5, {9, 17}},
      {Ack{}, kVersion, {11}},
  };
  for (const auto& [message, version, octets] : cases) {
    SCOPED_TRACE(ToString(message));
    EXPECT_THAT(Serialized(message, version), ElementsAreArray(octets));
    const OobMessage read = Deserialized(octets, version);
    // The text alone cannot prove that all fields came back: it shortens the token and shows of
    // the room secret just whether there is one. Writing the message once more compares the rest.
    EXPECT_EQ(ToString(read), ToString(message));
    EXPECT_THAT(Serialized(read, version), ElementsAreArray(octets));
  }
}

TEST(OobMessages, RefuseTextsAndPayloadsThatTheirCountCannotTell) {
  // The 7 octets in front are 1 for the type, 4 for the client and 2 for the count. The limit of
  // 512 is a rule of its own, as two octets could count further.
  EXPECT_EQ(Serialized(KickRequest{{}, CustomPayload(std::string(512, 'x'))}).size(), 7u + 512);
  EXPECT_THAT(
      [] {
        Serialized(KickRequest{{}, CustomPayload(std::string(513, 'x'))});
      },
      ThrowsMessage<std::invalid_argument>("payload length is too long, got: 513, max: 512"));

  // Takes a pointer to the member, so that one text at a time gets the length while the others
  // stay empty.
  const auto request = [](std::string ConnectInfo::*text, std::size_t length) {
    ConnectRequest request;
    request.info.*text = std::string(length, 'x');
    return Serialized(request);
  };
  // The count of the secret stands at 16, behind 1 octet for the type, 4 for the version, 8 for
  // the room, 1 for the empty schema and 2 for the empty token.
  EXPECT_EQ(request(&ConnectInfo::roomSecret, 255)[16], 255);
  EXPECT_THAT([&] { request(&ConnectInfo::roomSecret, 300); },
              ThrowsMessage<std::invalid_argument>(
                  "Invalid RoomSecret length. Max serialized size: 255, was: 300"));
  EXPECT_THROW(request(&ConnectInfo::schemaId, 256), std::invalid_argument);
  EXPECT_THROW(request(&ConnectInfo::rsVersion, 256), std::invalid_argument);
  // The token has a count of two octets, read with a sign: 32768 would come back as a negative
  // length.
  EXPECT_THROW(request(&ConnectInfo::authToken, 32768), std::invalid_argument);
}

TEST(OobMessages, RefuseWhatIsUnknownOrCutOff) {
  EXPECT_THAT([] { Deserialized({3}); },
              ThrowsMessage<std::runtime_error>("Unexpected Oob packet type: 3"));
  // The payload claims 65535 octets and has one.
  EXPECT_THROW(Deserialized({4, 1, 0, 0, 0, 0xFF, 0xFF, 'x'}), EndOfStreamException);
  // A token of -1 octets.
  Octets request = {7, 11, 0, 0, 0, 8, 7, 6, 5, 4, 3, 2, 1, 0, 0xFF, 0xFF};
  // With 70000 octets there would be enough for 65535, the same two octets read without a sign.
  // The refusal thus has to come from the negative count and not from a stream that is too short.
  request.resize(70000);
  EXPECT_THROW(Deserialized(request), EndOfStreamException);
  // The octet for accepted is 2 here, where the writer puts 1, and still reads as true.
  EXPECT_TRUE(
      std::get<ValidateConnectionResponse>(Deserialized({6, 7, 0, 0, 0, 2, 0, 0})).accepted);
}

TEST(OobMessages, TheirTextsKeepSecrets) {
  const std::string text = FullRequest().ToString();
  // The token is cut after 8 characters. The secret and the payload appear as a mere True, so
  // their contents do not get into a log.
  EXPECT_EQ(
      text,
      "ConnectRequest: [ Info: ConnectInfo: [Version: 11, RoomUID: 72623859790382856, SchemaID: "
      "ab, AuthToken: secret.t..., RoomSecret: True, IsSimulator: True, MTU: 1280, HasPayload: "
      "True] ]");
}

TEST(NameVersion, StandsInOctetsAndInWords) {
  OutOctetStream out(64);
  NameVersion{"zev", {1, 0x102, 3, "rc"}}.Serialize(out);
  // All 13 octets fit the limit, so no dots follow. Each of the three numbers takes two octets,
  // the lower first: 0x102 stands as 02 01 and is 258 in the text below.
  EXPECT_EQ(HexConverter::ToString(out.Octets(), 13), "037A6576010002010300027263");
  EXPECT_EQ(HexConverter::ToString(out.Octets(), 2), "037A...");
  InOctetStream in(out.Octets());
  EXPECT_EQ(NameVersion::Deserialize(in).ToString(), "zev 1.258.3-rc");
  EXPECT_EQ(NameVersion::Version().ToString(), "0.0.0");
}

}  // namespace
}  // namespace quellin::wire

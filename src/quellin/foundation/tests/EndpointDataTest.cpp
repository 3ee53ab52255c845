#include "quellin/foundation/EndpointData.h"

#include <gmock/gmock.h>

namespace quellin {
namespace {

using testing::Contains;
using testing::StartsWith;

EndpointData Local() {
  return {.host = "127.0.0.1",
          .port = 32001,
          .roomId = 12,
          .uniqueRoomId = 5,
          .region = "local",
          .schemaId = "abc"};
}

TEST(EndpointData, SaysWhatIsMissing) {
  const auto problem = [](auto change) {
    auto endpoint = Local();
    change(endpoint);
    const auto [ok, message] = endpoint.Validate(true);
    EXPECT_EQ(ok, message.empty());
    return message;
  };
  EXPECT_EQ(problem([](auto&) {}), "");
  EXPECT_THAT(problem([](auto& data) { data.host = ""; }),
              StartsWith("EndpointData is missing its 'host'.\n["));
  EXPECT_THAT(problem([](auto& data) { data.schemaId = ""; }),
              StartsWith("EndpointData is missing its 'schemaId'."));
  EXPECT_THAT(problem([](auto& data) { data.region = "eu"; }),
              StartsWith("EndpointData is missing its 'authToken'."));
  EXPECT_EQ(
      problem([](auto& data) { data.port = 0; }),
      "EndpointData has 'port' set to 0.\n[host: 127.0.0.1, port: 0, region: local, roomId: 12, "
      "worldId: 0, uniqueRoomId: 5, schemaId: abc]");
}

TEST(EndpointData, KnowsTheAddressesOfThisMachine) {
  EXPECT_THAT(EndpointData::GetAllLocalIPAddresses(), Contains("127.0.0.1"));
  EXPECT_TRUE(Local().Validate(false).ok);
  auto remote = Local();
  remote.host = "192.0.2.1";
  EXPECT_FALSE(remote.Validate(false).ok);
}

TEST(EndpointData, ReadsItsOwnText) {
  const auto text = Local().ToString();
  const auto read = EndpointData::TryParse(text);
  ASSERT_TRUE(read);
  EXPECT_EQ(read->ToString(), text);
  EXPECT_FALSE(EndpointData::TryParse(text.substr(0, text.rfind(','))));
  EXPECT_FALSE(EndpointData::TryParse(""));
  EXPECT_FALSE(EndpointData::TryParse(
      "host:a,port:1,region:,roomId:70000,worldId:0,schemaId:,uniqueRoomId:0"));
}

TEST(EndpointData, ReadsHostPortAndRoom) {
  const auto read = EndpointData::TryGetHostAndPort("example.com:32001:12");
  ASSERT_TRUE(read);
  EXPECT_EQ(read->host, "example.com");
  EXPECT_EQ(read->port, 32001);
  EXPECT_EQ(read->roomId, 12);
  EXPECT_EQ(EndpointData::TryGetHostAndPort("a:1")->roomId, 0);
  for (const auto* bad : {"example.com", "a:70000", "a:1:x", ""}) {
    EXPECT_FALSE(EndpointData::TryGetHostAndPort(bad)) << bad;
  }
  EXPECT_EQ(Local().GetHostAndPort(), "http://127.0.0.1:32001/");
}

TEST(EndpointData, TellsHostNamesFromOtherTexts) {
  for (const auto* good : {"example.com", "https://example.com:8080/path", "localhost"}) {
    EXPECT_TRUE(EndpointData::IsValidDomain(good)) << good;
  }
  for (const auto* bad : {"", "a b", "https://", "://example.com", "a/b"}) {
    EXPECT_FALSE(EndpointData::IsValidDomain(bad)) << bad;
  }
}

}  // namespace
}  // namespace quellin

#include <gmock/gmock.h>

#include "quellin/foundation/EngineConverters.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

struct Room {
  std::uint64_t uniqueId = 0;
  NullableText secret;
  std::string region = "eu";
  static constexpr engine::JsonName jsonNames[] = {{"uniqueId", "unique_id"}};
};
BOOST_DESCRIBE_STRUCT(Room, (), (uniqueId, secret, region))

TEST(QuellinJson, WritesDeclaredNamesAndMissingTextsAsNull) {
  EXPECT_EQ(QuellinJson::SerializeObject(Room{.uniqueId = 5}),
            R"({"unique_id":5,"secret":null,"region":"eu"})");
}

TEST(QuellinJson, ReadsInAnyLetterCaseAndRefusesWhatDoesNotFit) {
  const auto room = QuellinJson::DeserializeObject<Room>(
      R"({"Unique_ID": 7, "secret": "x", "more": [1]} and what follows)");
  EXPECT_EQ(room.uniqueId, 7u);
  EXPECT_EQ(room.secret, "x");
  EXPECT_EQ(room.region, "eu");
  EXPECT_THAT([] { QuellinJson::DeserializeObject<Room>(R"({"unique_id": []})"); },
              ThrowsMessage<std::runtime_error>(HasSubstr("unique_id: expected a number")));
  for (const auto* bad : {"", "null", "[]", "{"}) {
    EXPECT_THROW(QuellinJson::DeserializeObject<Room>(bad), std::runtime_error) << bad;
  }
}

TEST(EngineConverters, WriteNumbersWithSevenDigits) {
  const auto text = [](float x, float y, float z) {
    return EngineVector3Converter::WriteJson({x, y, z}).Text();
  };
  EXPECT_EQ(text(1.5f, -2, 0.25f), "1.5,-2,0.25");
  EXPECT_EQ(text(1 / 3.f, 100000, 1234567), "0.3333333,100000,1234567");
  EXPECT_EQ(text(1e7f, -1.25e-6f, 0.00001f), "1E+07,-1.25E-06,0.00001");
  EXPECT_EQ(text(0, 9999999.6f, 123456789), "0,1E+07,1.234568E+08");
  EXPECT_EQ(EngineColor32Converter::WriteJson({10, 20, 30, 255}).Text(), "10,20,30,255");
}

TEST(EngineConverters, ReadTextsOnly) {
  EXPECT_EQ(EngineVector3Converter::ReadJson("1,2,3,4"), (engine::Vector3{1, 2, 3}));
  const engine::Json words = "NaN,Infinity,-Infinity";
  EXPECT_EQ(EngineVector3Converter::WriteJson(*EngineVector3Converter::ReadJson(words)), words);
  EXPECT_EQ(EngineQuaternionConverter::ReadJson(nullptr), std::nullopt);
  EXPECT_THAT([] { EngineVector3Converter::ReadJson("1,2"); },
              ThrowsMessage<std::runtime_error>("Failed to deserialize Vector3 from '1,2'"));
  EXPECT_THROW(EngineColor32Converter::ReadJson("0,128,255,256"), std::runtime_error);
  EXPECT_THAT(
      [] { EngineColorConverter::ReadJson(1); },
      ThrowsMessage<std::runtime_error>("Invalid token type. Expected: String, Was: Integer"));
}

}  // namespace
}  // namespace quellin

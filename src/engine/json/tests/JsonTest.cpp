#include "engine/json/Json.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

TEST(Json, ReadsValuesExactlyAndInOrder) {
  const Json json = ParseJson(R"( {"z": [1, -9223372036854775808, 18446744073709551615, 1e400],
      "a": {"text": "\u00e4\ud83d\ude00\n"}, "half": 0.1, "odd": 9007199254740993.0,
      "long": 0.30000000000000004441, "yes": true, "no": null} )");
  std::string names;
  for (const auto& [name, value] : json.Members()) names += name + " ";
  EXPECT_EQ(names, "z a half odd long yes no ");
  EXPECT_EQ(json["z"][1], Json(INT64_MIN));
  EXPECT_EQ(json["z"][2], Json(UINT64_MAX));
  EXPECT_EQ(json["a"]["text"].Text(), "ä😀\n");
  EXPECT_EQ(*json["half"].As<double>(), 0.1);
  EXPECT_EQ(*json["long"].As<double>(), 0.1 + 0.2);
  EXPECT_EQ(json["yes"].Text(), "True");
  EXPECT_TRUE(json["none"]["of"][7]["these"].IsNull());
  EXPECT_TRUE(json.Find("no"));
  EXPECT_FALSE(json.Find("none"));
}

TEST(Json, OfARepeatedNameTheLaterValueWins) {
  EXPECT_EQ(WriteJson(ParseJson(R"({"a":1,"b":2,"a":3,"c":4,"a":5})")), R"({"a":5,"b":2,"c":4})");
}

TEST(Json, SaysWhereATextIsWrong) {
  const struct {
    std::string text;
    int line, column;
  } cases[] = {{"", 1, 1},         {"\xef\xbb\xbf{\"a\": 1,\n \"b\": }", 2, 7},
               {"[1, 2", 1, 6},    {"[1]\n x", 2, 2},
               {"{'a': 1}", 1, 2}, {"[1,]", 1, 4},
               {"\"\xff\"", 1, 2}, {std::string(501, '['), 1, 501}};
  for (const auto& [text, line, column] : cases) {
    try {
      ParseJson(text);
      ADD_FAILURE() << text;
    } catch (const JsonError& error) {
      EXPECT_EQ(std::pair(error.line, error.column), std::pair(line, column))
          << text << error.what();
    }
  }
  EXPECT_NO_THROW(ParseJson(std::string(500, '[') + std::string(500, ']')));
}

TEST(Json, BearsHalfACharacter) {
  EXPECT_EQ(ParseJson(R"(["\ud83d", "a\udE00b", "\ud83d\ud83d\ude00", "\\ud83d"])"),
            Json(Json::List{"\ufffd", "a\ufffdb", "\ufffd😀", "\\ud83d"}));
  EXPECT_THROW(ParseJson(R"(["\ud83d", "\ud8"])"), JsonError);
}

TEST(Json, TakesOneValueAndLeavesTheRest) {
  std::string_view text = "{\"a\":1} {\"b\":2} tail";
  EXPECT_EQ(TakeJson(text)["a"], Json(1));
  EXPECT_EQ(TakeJson(text)["b"], Json(2));
  EXPECT_EQ(text, "tail");
}

TEST(Json, WritesNumbersAsPeopleDo) {
  const Json json = Json::List{15.0, 0.1f, 0.1, 1e20, -0.00025, 1234567.5f, INFINITY, UINT64_MAX};
  EXPECT_EQ(WriteJson(json), "[15,0.1,0.1,1E+20,-0.00025,1234567.5,null,18446744073709551615]");
  EXPECT_EQ(ParseJson(WriteJson(json))[1], Json(0.1));
}

TEST(Json, WritesCompactOrIndented) {
  Json json;
  json.Set("text", "a/\"b\"\\\n\x01ü");
  json.Set("none", Json::List{});
  json.Set("list", nullptr);
  Json list;
  list.Add(Json::Object{{"x", true}});
  json.Set("list", list);
  EXPECT_EQ(WriteJson(json), R"({"text":"a/\"b\"\\\n\u0001ü","none":[],"list":[{"x":true}]})");
  EXPECT_EQ(WriteJson(json["list"], JsonStyle::Indented), "[\n  {\n    \"x\": true\n  }\n]");
  EXPECT_EQ(ParseJson(WriteJson(json, JsonStyle::Indented)), json);
}

TEST(Json, ATextThatIsNoUtf8IsWrittenSoThatItCanBeRead) {
  EXPECT_EQ(ParseJson(WriteJson(Json("a\xff"))).Text(), "a\ufffd");
}

}  // namespace
}  // namespace engine

#include "engine/json/JsonForm.h"

#include <gmock/gmock.h>

#include "engine/json/MathForms.h"
#include "engine/json/TextForms.h"

namespace engine {
namespace {

enum class Mood { Calm, Glad = 5 };
BOOST_DESCRIBE_ENUM(Mood, Calm, Glad)

struct Answer {
  int status = -1;
};
BOOST_DESCRIBE_STRUCT(Answer, (), (status))

struct Item {
  std::string name = "new";
  float price = 2.5f;
};
BOOST_DESCRIBE_STRUCT(Item, (), (name, price))

struct Shop : Answer {
  std::int64_t id = 0;
  bool open = true;
  Mood mood = Mood::Calm;
  std::string title = "shop";
  std::vector<Item> items;
  std::optional<Item> best;
  std::optional<std::string> note;
  std::map<std::string, int> stock;
  Json extra;
};
BOOST_DESCRIBE_STRUCT(Shop, (Answer), (id, open, mood, title, items, best, note, stock, extra))

/// Keeps the problems, as the reader of a scene would write them down.
struct StrictReader : JsonReader {
  std::vector<std::string> problems;
  void WhenProblem(const std::string& problem) override { problems.push_back(problem); }
  void WhenUnknown() override { Problem("unknown"); }
};

TEST(Record, ReadsWhatFitsAndKeepsTheRest) {
  const auto shop = FromJson<Shop>(ParseJson(R"({
    "id": 9223372036854775807, "status": "7", "open": "yes", "mood": 5, "Title": "other",
    "items": [{"name": 12, "price": "0.1"}, null, {"price": {}}], "unknown": [1],
    "best": [], "note": "", "stock": {"b": 12.5, "a": 1}, "extra": {"any": []}})"));
  EXPECT_EQ(shop.id, INT64_MAX);
  EXPECT_EQ(shop.status, 7);
  EXPECT_TRUE(shop.open);
  EXPECT_EQ(shop.mood, Mood::Glad);
  EXPECT_EQ(shop.title, "shop");
  ASSERT_EQ(shop.items.size(), 3u);
  EXPECT_EQ(shop.items[0].name, "12");
  EXPECT_EQ(shop.items[0].price, 0.1f);
  EXPECT_EQ(shop.items[2].name, "new");
  EXPECT_EQ(shop.items[2].price, 2.5f);
  EXPECT_FALSE(shop.best);
  EXPECT_EQ(shop.note, "");
  EXPECT_THAT(shop.stock, testing::ElementsAre(std::pair("a", 1), std::pair("b", 12)));
  EXPECT_TRUE(shop.extra["any"].IsList());
}

TEST(Record, NullEmptiesTextsAndListsAndKeepsNumbers) {
  Shop shop;
  shop.items.resize(2);
  shop.best.emplace();
  FromJson(ParseJson(R"({"status": null, "title": null, "items": null, "best": null})"), shop);
  EXPECT_EQ(shop.status, -1);
  EXPECT_EQ(shop.title, "");
  EXPECT_TRUE(shop.items.empty());
  EXPECT_FALSE(shop.best);
}

TEST(Record, WritesMembersInDeclaredOrder) {
  Shop shop;
  shop.items.push_back({"é", 15});
  EXPECT_EQ(WriteJson(ToJson(shop)),
            R"({"status":-1,"id":0,"open":true,"mood":0,"title":"shop",)"
            R"("items":[{"name":"é","price":15}],"best":null,"note":"","stock":{},"extra":null})");
}

TEST(Record, TellsTheReaderWhereAValueDoesNotFit) {
  StrictReader reader;
  Shop shop;
  FromJson(ParseJson(R"({"items": [{}, {"price": "dear"}], "mood": "Sad", "status": 3000000000,
                         "stock": {"a": []}, "Best": 1, "id": 1.5, "note": null})"),
           shop, reader);
  EXPECT_THAT(
      reader.problems,
      testing::ElementsAre("items[1].price: expected a number of its range",
                           "mood: unknown name \"Sad\"", "status: expected a number of its range",
                           "stock.a: expected a number of its range", "Best: unknown"));
}

TEST(Record, WholeNumbersStopAtTheirRange) {
  const auto read = [](const char* text) { return FromJson<std::int8_t>(ParseJson(text)); };
  EXPECT_EQ(read("-128.9"), -128);
  EXPECT_EQ(read("127.9"), 127);
  EXPECT_EQ(read("128"), 0);
  EXPECT_EQ(read("-129"), 0);
  EXPECT_EQ(read("1e300"), 0);
  EXPECT_EQ(read("\"12.7\""), 12);
  EXPECT_EQ(FromJson<std::uint64_t>(Json("18446744073709551615")), UINT64_MAX);
  EXPECT_EQ(FromJson<float>(Json(1e39)), 0);
}

TEST(MathForms, ReadFieldsAndBareNumbers) {
  const auto read = [](auto value, const char* text) {
    FromJson(ParseJson(text), value);
    return value;
  };
  EXPECT_EQ(read(Vector3{}, R"({"x": 1, "z": 3})"), (Vector3{1, 0, 3}));
  EXPECT_EQ(read(Vector3{9, 9, 9}, "[1, 2]"), (Vector3{1, 2, 9}));
  EXPECT_EQ(read(Quaternion{}, "[0, 0, 0, 1]"), Quaternion::identity);
  EXPECT_TRUE(Same(read(Quaternion{}, "[0, 90, 0]"), Quaternion::Euler(0, 90, 0)));
  EXPECT_EQ(read(Color{}, "[1, 0, 0]"), Color::red);
  EXPECT_EQ(read(Color{}, "\"#f00\""), Color::red);
  EXPECT_EQ(read(AnimationCurve{}, "[[1, 5], [0, 3]]").Evaluate(0), 3);
  EXPECT_EQ(WriteJson(ToJson(Quaternion::identity)), R"({"x":0,"y":0,"z":0,"w":1})");
  const Gradient gradient{{{Color::red, 0}, {Color::blue, 1}}, {{0.5f, 0}}};
  EXPECT_EQ(FromJson<Gradient>(ToJson(gradient)).Evaluate(1), gradient.Evaluate(1));
}

TEST(TextForms, KeepDatesAndAmounts) {
  EXPECT_EQ(FromJson<Decimal>(Json("-12.00000001")), -*Decimal::Parse("12.00000001"));
  EXPECT_EQ(FromJson<Decimal>(Json(2.5)), *Decimal::Parse("2.5"));
  EXPECT_EQ(ToJson(*Decimal::Parse("0.10")), Json("0.1"));
  const DateTime date({2026, 12, 18, 9, 30});
  EXPECT_EQ(FromJson<DateTime>(Json("2026-12-18 09:30:00")), date);
  EXPECT_EQ(FromJson<DateTime>(ToJson(date)), date);
  EXPECT_EQ(FromJson<DateTime>(Json("soon")), DateTime());
}

}  // namespace
}  // namespace engine

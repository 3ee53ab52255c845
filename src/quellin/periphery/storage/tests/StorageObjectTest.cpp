/*
 * Checks, without a cloud, how values become JSON and texts and how StorageObject, StorageItem and
 * Value hold them. The types below nest records, lists, maps and optionals to reach the
 * specialisations of StoredForm, and one type refuses to be written, so that error paths can be
 * tested. Most tests make a round trip: a value is stored, and the result is read back or compared
 * as text.
 */
#include "quellin/periphery/storage/StorageObject.h"

#include <gmock/gmock.h>

#include <map>
#include <numeric>

namespace quellin::periphery::storage {
namespace {

using engine::Vector3;
using testing::HasSubstr;
using testing::StartsWith;
using testing::ThrowsMessage;
using enum StorageObjectMutationType;

const StorageObjectId kId{"level", 42};

struct Place {
  Vector3 at;
  static constexpr engine::JsonName jsonNames[] = {{"at", "position"}};
};
BOOST_DESCRIBE_STRUCT(Place, (), (at))

struct Camp : Place {
  // Beside the field of its base, a list of records and a map with int keys whose values may be
  // null.
  std::vector<Place> tents;
  std::map<int, std::optional<engine::Color32>> flags;
};
BOOST_DESCRIBE_STRUCT(Camp, (Place), (tents, flags))

struct Unwritable {
  // Error messages use this text for a key that cannot be written; the comparison below lets the
  // type be a key of std::map.
  std::string ToString() const { return "odd"; }
  auto operator<=>(const Unwritable&) const = default;
};

}  // namespace

// A template is specialised in a namespace that encloses it, so the unnamed one is closed first.
// This must also come before the first use of the form.
template <>
struct StoredForm<Unwritable> {
  static bool Read(engine::JsonReader&, const engine::Json&, Unwritable&) { return false; }
  static engine::Json Write(Unwritable) { throw std::runtime_error("no ink"); }
};

namespace {

TEST(StoredForm, WritesEngineValuesAsTextsAtEveryDepth) {
  const std::string text =
      R"({"position":"1,2,3","tents":[{"position":"0.5,0,0"}],"flags":{"7":"1,2,3,4","8":null}})";
  auto camp = FromStoredText<Camp>(text);
  EXPECT_EQ(camp.tents.at(0).at.x, 0.5f);
  // The second of the four numbers in "1,2,3,4".
  EXPECT_EQ(camp.flags.at(7)->g, 2);
  EXPECT_EQ(ToStoredText(camp), text);
  // Two numbers are too few for a Vector3, and the error gets out from within the list.
  EXPECT_THROW(FromStoredText<Camp>(R"({"tents": [{"position": "1,2"}]})"), std::runtime_error);
  EXPECT_THROW(FromStoredText<Camp>("null"), std::runtime_error);
}

TEST(Value, ReadsAsItsOwnTypeUntilItHasBeenStored) {
  EXPECT_EQ(Value(5).As<int>(), 5);
  // A value made from an int reads as that very type; one made from JSON reads as whatever its
  // text fits.
  EXPECT_FALSE(Value(5).As<float>());
  EXPECT_EQ(Value::FromJson("5").As<float>(), 5.f);
  EXPECT_EQ(Value::FromJson("5").As<std::string>(), "5");
  EXPECT_TRUE(Value("5") == Value(5));
  EXPECT_TRUE(Value(5) == 5 && Value("bob") == "bob");
  EXPECT_TRUE(Value("true") != true);
  // As wraps its answer in an optional of its own: null fits an optional string, so the outer one
  // is set, but it does not fit an int.
  EXPECT_TRUE(Value(nullptr).As<std::optional<std::string>>());
  EXPECT_FALSE(Value(nullptr).As<int>());
  EXPECT_FALSE(Value::None.As<int>());
  EXPECT_EQ((StorageItem{"score", 5}.ToString()), "{ score: 5 }");
  EXPECT_THAT([] { return int(Value::FromJson("abc")); },
              ThrowsMessage<std::runtime_error>("Failed not cast abc to int."));
  EXPECT_THAT([] { return Value(Unwritable()); },
              ThrowsMessage<StorageException>(StartsWith("Failed to serialize value of type")));
}

TEST(StorageObject, KeepsItemsAndStoresThemAsTexts) {
  StorageObject object(kId, {{"score", 4}, {"name", "bob"}, {"pos", Value(Vector3{1, 2, 3})}});
  object.Set("score", 5);
  // Setting the score again keeps its place. Each value is a text; the vector's is JSON and so has
  // quotes of its own.
  EXPECT_EQ(engine::WriteJson(object.Data()), R"({"score":"5","name":"bob","pos":"\"1,2,3\""})");
  EXPECT_EQ(object.TryGetValue<int>("score"), 5);
  EXPECT_FALSE(object.TryGetValue<int>("name"));
  EXPECT_FALSE((object.TryGetObject<std::map<std::string, std::string>>()));
  EXPECT_THROW(object.Add({"name", "ann"}), std::invalid_argument);
  // An item goes only if key and value both match: the score is 5 and not 6, so bob alone is
  // removed.
  EXPECT_EQ(object.RemoveItems(std::vector<StorageItem>{{"score", 6}, {"name", "bob"}}), 1);
  EXPECT_THAT([&] { object["name"]; },
              ThrowsMessage<StorageException>(
                  StartsWith("No item with the key 'name' exists in the storage level/42.\n")));
}

TEST(StorageObject, GivesItsObjectAsABaseButNotAsMore) {
  Camp camp;
  camp.at = {1, 2, 3};
  EXPECT_EQ(StorageObject::From(kId, Full, camp).To<Place>().at.y, 2);
  EXPECT_THAT([] { StorageObject::From(kId, Full, Place()).To<Camp>(); },
              ThrowsMessage<StorageException>(StartsWith("Failed to convert loaded data to type")));
}

TEST(StorageObject, SplitsListsAndMapsIntoItemsAndJoinsThemAgain) {
  // The second object is built from the items alone, so To has to join them and cannot hand back
  // the original.
  const auto again = []<class T>(const T& whole) {
    return StorageObject(kId, StorageObject::From(kId, Partial, whole).Items()).template To<T>();
  };
  // Twelve elements give indices of two digits, and as texts "10" sorts before "2"; the order must
  // survive that.
  std::vector<int> dozen(12);
  std::iota(dozen.begin(), dozen.end(), 100);
  EXPECT_EQ(again(dozen), dozen);
  using Names = std::map<int, std::string>;
  // The quotes are part of the name and must not be taken for JSON.
  const Names names{{1, "ann"}, {20, "\"bob\""}};
  EXPECT_EQ(again(names), names);

  const auto joining = [](std::vector<StorageItem> items) {
    return [=] { StorageObject(kId, items).To<Names>(); };
  };
  // Both texts read as the int 1, so the second key is a repetition.
  EXPECT_THAT(joining({{"1", "a"}, {"1.0", "b"}}),
              ThrowsMessage<StorageException>(HasSubstr("repeats")));
  EXPECT_THAT(joining({{"one", "a"}}),
              ThrowsMessage<StorageException>(HasSubstr("dictionary key 'one' to type int.\n")));
  const std::map<Unwritable, int> odd{{Unwritable(), 1}};
  EXPECT_THAT([&] { StorageObject::From(kId, Partial, odd); },
              ThrowsMessage<StorageException>(HasSubstr("key 'odd' to JSON.\nno ink")));
}

}  // namespace
}  // namespace quellin::periphery::storage

/*
 * Pins down the text and JSON that lobby filters, attributes and request options turn into, mostly
 * by comparing whole strings, so a changed key order, spacing or null makes a test fail. The
 * filter tests build conditions through chained calls and read them back; the attribute tests
 * cover typed reading and merging; the option tests run the request builders through one table.
 * Where a problem is logged instead of thrown, a CaughtLines object made beforehand collects the
 * lines to compare. Each test builds its own data, so none depends on another having run.
 */
#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "quellin/periphery/lobbies/LobbyOptions.h"

namespace quellin::periphery::lobbies {
namespace {

using enum FilterOperator;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StrEq;
using testing::ThrowsMessage;

// End leaves the "or" group and goes back to the "and" around it, which is why availableSlots
// lands outside the parentheses. The outermost group stays open and still prints in full.
TEST(LobbyFilter, GroupsNestAndEnd) {
  // clang-format off
  const auto filter = LobbyFilter().WithAnd().WithRegion(Equals, {"eu", "us"})
      .WithOr().WithIntAttribute(Between, IntAttributeIndex::n3, 5)
               .WithIsPrivateLobby(NotEquals, false).End()
      .WithAvailableSlots(GreaterOrEqualThan, 2);
  // clang-format on
  EXPECT_EQ(filter.ToString(),
            "region =  [eu, us] and (n3 between  5 or private !=  False) and availableSlots >=  2");
  // A single value is wrapped in an array too, so 5 becomes [5], while a list such as the regions
  // is not wrapped a second time. Groups carry a null key and hold their children in "value".
  EXPECT_EQ(WriteJson(filter.ToJson()),
            R"({"op":"and","key":null,"value":[{"op":"=","key":"region","value":["eu","us"]},)"
            R"({"op":"or","key":null,"value":[{"op":"between","key":"n3","value":[5]},)"
            R"({"op":"!=","key":"private","value":[false]}]},)"
            R"({"op":">=","key":"availableSlots","value":[2]}]})");
  // A filter without conditions is still an object, with all three members null.
  EXPECT_EQ(WriteJson(LobbyFilter().ToJson()), R"({"op":null,"key":null,"value":null})");
}

TEST(LobbyFilter, CopiesOfAGroupAreTheSameGroup) {
  LobbyFilter filter;
  // WithOr changes the filter it is called on, and the copy refers to that same group. The tag
  // added through the copy and the slug added through the original therefore appear in both, in
  // the order they were added.
  auto copy = filter.WithOr();
  copy.WithTag(Any, {"a"});
  filter.WithSimulatorSlug(Equals, "b");
  EXPECT_EQ(filter.ToString(), "tag any  a or simSlug =  b");
  EXPECT_EQ(copy.ToString(), filter.ToString());
}

TEST(LobbyFilter, RefusesWhatMakesNoSense) {
  auto comparison = LobbyFilter().WithMaxPlayers(LessThan, 4);
  const auto fails = [](const char* why) { return ThrowsMessage<std::logic_error>(StrEq(why)); };
  EXPECT_THAT([&] { comparison.WithAnd(); },
              fails("Can't add a filter group to a non-filter group."));
  EXPECT_THAT([&] { comparison.WithTag(Equals, {}); },
              fails("Can't nest a filter inside another non-filter group."));
  // Just the exception type is checked here, so the wording of this message may change freely.
  EXPECT_THROW(comparison.End(), std::logic_error);
  // The refused calls above must leave the comparison as it was: a throw may not come after a
  // partial change.
  EXPECT_EQ(comparison.ToString(), "maxPlayers <  4");
  // The outermost group has no group around it to return to, so ending it is an error.
  EXPECT_THAT([] { LobbyFilter().WithAnd().End(); },
              fails("End must be used within a nested filter group."));
  EXPECT_THAT(
      [] { LobbyFilter().WithIsPrivateLobby(LessThan, true); },
      fails("Filter Operator LessThan can only be Equals or NotEquals for boolean filters"));
}

TEST(CloudAttribute, IsANumberOrATextAndSaysWhenItIsMistaken) {
  // Has to exist before the mistaken reads below, since it is what their log lines are compared
  // from.
  const engine::CaughtLines lines;
  const CloudAttribute level("lvl", 5, IntAttributeIndex::n2, IntAggregator::Max, true);
  EXPECT_EQ(QuellinJson::SerializeObject(level),
            R"({"key":"lvl","val":5,"pub":true,"idx":"n2","aggr":"max"})");
  // The quoted "5" stays text: the kind follows the JSON type, not what the characters look like.
  // With "pub" left out, the result equals an attribute built without a visibility and differs
  // from one built with false.
  const auto text = QuellinJson::DeserializeObject<CloudAttribute>(R"({"key":"n","val":"5"})");
  EXPECT_EQ(text, CloudAttribute("n", "5"));
  EXPECT_NE(text, CloudAttribute("n", "5", false));
  EXPECT_EQ(level.GetLongValue(), 5);
  EXPECT_EQ(text.GetStringValue(), "5");
  // Reading the wrong kind does not throw; it gives 0 or an empty string and logs one line. The
  // two matching reads before it log nothing, so exactly two lines are expected, in the order of
  // the calls.
  EXPECT_EQ(text.GetLongValue(), 0);
  EXPECT_EQ(level.GetStringValue(), "");
  EXPECT_THAT(lines.Texts(), ElementsAre("Invalid Cast: Attribute n is not a long value.",
                                         "Invalid Cast: Attribute lvl is not a string value."));
}

TEST(CloudAttribute, ChangesKeepTheirPlaceAndNewOnesComeLast) {
  CloudAttributes stored{{"a", 0}, {"b", 0}};
  // "a" is changed twice and the first change wins, giving 1 and not 2. It keeps its place at the
  // front, while the unknown "c" goes to the end although it was listed first.
  MergeAttributes(stored, {{"c", 3}, {"a", 1}, {"a", 2}});
  const CloudAttributes merged{{"a", 1}, {"b", 0}, {"c", 3}};
  EXPECT_EQ(stored, merged);
  // Source and target are the same list here, so merging must cope with reading what it is writing
  // to.
  MergeAttributes(stored, stored);
  EXPECT_EQ(stored, merged);
}

TEST(LobbyOptions, BodiesHaveNullForWhatWasNotGivenAndListsAsTheyAre) {
  const CreateLobbyOptions create{.name = "Den",
                                  .maxPlayers = 4,
                                  .password = "p",
                                  .playerAttributes = {{"k", "v"}},
                                  .region = "eu"};
  const FindLobbyOptions find{.sort = {{SortOptions::numPlayers, true}}};
  // Members that were not set are written as null, not left out.
  const std::string mine = R"([{"key":"k","val":"v","pub":null,"idx":null,"aggr":null}])";
  // Each row pairs a built body with its exact text. Absent lists must give null and empty ones
  // [], as the rows that differ in just that show. The find body takes its player limit, region
  // and attributes from the create options but leaves out their name and password. A session's
  // max_players falls back to the lobby's 8 unless the options give their own, such as 4.
  const std::pair<std::string, std::string> cases[] = {
      {FetchLobbiesRequest({}), R"({"filters":null,"limit":10,"public_only":true,"sort":null})"},
      {FindLobbyRequest(find, create),
       R"({"tag":null,"max_players":4,"region":"eu","sim_slug":null,"filters":null,)"
       R"("sort":[{"key":"numPlayers","desc":true}],"lobby_attr":null,"player_attr":)" +
           mine + "}"},
      {LobbyCreationRequest(create),
       R"({"tag":null,"name":"Den","max_players":4,"unlisted":false,"password":"p",)"
       R"("region":"eu","sim_slug":null,"lobby_attr":null,"player_attr":)" +
           mine + "}"},
      {FetchLobbiesRequest(
           {.lobbyFilters = std::vector<LobbyFilter>(), .sort = std::vector<LobbySortOption>()}),
       R"({"filters":[],"limit":10,"public_only":true,"sort":[]})"},
      {JoinLobbyRequest({}, {}), R"({"secret":null,"attributes":null})"},
      {JoinLobbyRequest(CloudAttributes(), {}), R"({"secret":null,"attributes":[]})"},
      {StatsRequest({"a"}, {}), R"({"tags":["a"],"regions":null})"},
      {SendMessageRequest({"hi"}, {}), R"({"messages":["hi"],"targets":null})"},
      {SendMessageRequest({"hi"}, std::vector<LobbyPlayer>()),
       R"({"messages":["hi"],"targets":[]})"},
      {StartGameSessionRequest({}, {.maxPlayers = 8}),
       R"({"max_players":8,"unlist_lobby":true,"close_lobby":false,"sim_payload":null})"},
      {StartGameSessionRequest({4, false, true, "x"}, {.maxPlayers = 8}),
       R"({"max_players":4,"unlist_lobby":false,"close_lobby":true,"sim_payload":"x"})"},
  };
  for (const auto& [body, expected] : cases) EXPECT_EQ(body, expected);
}

TEST(LobbyOptions, AFourthFilterIsSentWithAWarning) {
  const engine::CaughtLines lines;
  // Four filters exceed the limit of three, yet all four stay in the body; the excess is only
  // logged.
  const auto body = FetchLobbiesRequest({.lobbyFilters = std::vector<LobbyFilter>(4)});
  EXPECT_EQ(engine::ParseJson(body)["filters"].Items().size(), 4u);
  EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("Maximum amount of Lobby Filters are three")));
}

TEST(LobbyOptions, ARoomFillsInWhatWasNotGiven) {
  const cloud::RoomData room{
      .host = {.region = "eu"}, .maxPlayers = 8, .kv = {{"name", "Hall"}}, .simSlug = "sim"};
  const auto told = [&](const CreateLobbyOptions& given) {
    // The name, region and slug are dereferenced unchecked, so ForRoom has to have filled in all
    // three.
    const auto options = given.ForRoom(room);
    return *options.name + *options.region + std::to_string(options.maxPlayers) +
           *options.simulatorSlug;
  };
  EXPECT_EQ(told({}), "Halleu8sim");
  // Given values win one by one: the slug was not given, so it still comes from the room.
  EXPECT_EQ(told({.name = "Den", .maxPlayers = 2, .region = "us"}), "Denus2sim");
}

}  // namespace
}  // namespace quellin::periphery::lobbies

/*
 * Builds a small scene from JSON, with a stand, its item display and a panel for owner and renter,
 * and drives it against canned web answers. List publishes one stand record, has the list
 * component fetch it and then reopens stand and panel, so each check sees what a visitor would
 * find. The tests cover where a stand is put, who may change it, when a rent begins and ends, and
 * which views the panel shows. Time comes from a shared clock that the fixture sets to 11:00. The
 * last test builds its row of stands by hand instead.
 */
#include "commerce/collectables/StandRent.h"
#include "commerce/collectables/tests/CollectablesTest.h"
#include "content/AddressablesConfig.h"
#include "engine/loop/Clock.h"
#include "engine/physics/Collider.h"

namespace zevrin::commerce::collectables {
namespace {

using namespace std::chrono_literals;
using engine::Vector3;
using testing::Contains, testing::ElementsAre;

// 42 is the number that CommerceTest::SignIn gives the signed-in person, so a stand of kAda is his
// own. The other two are strangers to him.
constexpr int kAda = 42, kOther = 7, kThird = 8;

struct Stands : CollectablesTest {
  Stands() {
    // Eleven lies inside the rent from 10 to 12 that List writes, so a renter given there is the
    // present one.
    SetTime(11h);
    // The two shapes are opposite, 2:1 and 1:2, so that the height of the display tells which
    // picture it has been fitted to.
    Picture("/wide.png", 4, 2);
    Picture("/tall.png", 2, 4);
    web.Answer("POST /api/v1/stand/*", "{}");
    Build(R"({"objects": [
      {"name": "Lists", "components": [
        {"type": "Heard"}, {"type": "NFTStandsCollectionRequest"},
        {"type": "NFTCollectionBehaviour"}]},
      {"name": "Stand", "position": [9, 9, 9], "components": [
        {"type": "StandNFTRentBehaviour", "stand_uid": "first", "standNFT": "Display",
         "standsCollection": "Lists",
         "onRented": [{"to": "Lists", "call": "Hear", "with": "rented"}],
         "onDeactivated": [{"to": "Lists", "call": "Hear", "with": "deactivated"}]}],
       "children": [{"name": "Display", "active": false, "scale": [2, 9, 1], "components": [
        {"type": "MeshRenderer"}, {"type": "BoxCollider"}, {"type": "CachedTextureDownloader"},
        {"type": "StandNFT", "displayRenderer": ".", "textureDownloader": ".",
         "nftCollectionHolder": "Lists"}]}]},
      {"name": "Panel", "components": [
        {"type": "InputField"}, {"type": "Label"},
        {"type": "NFTStandRentUI", "standNFTRentBehaviour": "Stand", "rentPriceInputField": ".",
         "rentCostText": "Cost", "nftDisplayUI": "Look", "nftManageUI": "Manage",
         "unavailableUI": "Unavailable", "setPriceUI": "SetPrice", "rentUI": "Rent",
         "setNftUI": "SetItem", "OwnerButton": "Owner", "RenterButton": "Renter"}],
       "children": [{"name": "Look"}, {"name": "Manage", "children": [
         {"name": "Unavailable"}, {"name": "SetPrice"}, {"name": "Rent"}, {"name": "SetItem"}]}]},
      {"name": "Cost", "components": [{"type": "Label"}]},
      {"name": "Owner", "components": [{"type": "Button"}]},
      {"name": "Renter", "components": [{"type": "Button"}]}]})");
    // Item 5 is the one that List puts on the stand by its catalogue number. Item 6 is there to be
    // switched to by name.
    Find<NFTCollectionBehaviour>("Lists").UpdateCollection(
        {{5, "Wide", "", "https://pictures.test/wide.png", "", 0},
         {6, "Tall", "", "https://pictures.test/tall.png", "", 0}});
  }

  // The day is the same as in the rent dates of List, so a test needs to give only the time of
  // day.
  static void SetTime(std::chrono::seconds time) {
    engine::FrameClock::SetUtc(std::chrono::sys_days(std::chrono::March / 4 / 2026) + time);
  }
  static StandNFTRentBehaviour& Stand() { return Find<StandNFTRentBehaviour>("Stand"); }
  static NFTStandRentUI& Panel() { return Find<NFTStandRentUI>("Panel"); }

  /// Whoever has rented it has it from 10 to 12.
  void List(int owner, int price, int renter = 0, const std::string& properties = "") {
    // The rents begin with an empty entry, so each record that is read here also has a null in its
    // list.
    StandDescription stand{.id = 3,
                           .uid = "first",
                           .owner = owner,
                           .price = price,
                           .properties = properties,
                           .catalog_nft_id = 5,
                           .rents = {std::nullopt}};
    // A renter of 0 stands for nobody, and then the null entry is the only one.
    if (renter != 0) {
      // The in_place makes an optional that holds a rent. A plain emplace_back() would add an
      // empty one, which must not be written through.
      auto& rent = stand.rents.emplace_back(std::in_place);
      rent->id = 1;
      rent->user_id = renter;
      rent->rent_start_at = "2026-03-04 10:00:00";
      rent->rent_end_at = "2026-03-04 12:00:00";
    }
    Data("GET /api/v1/stand/all", '[' + WriteJson(engine::ToJson(stand)) + ']');
    Find<NFTStandsCollectionRequest>("Lists").GetCollection();
    // The answer arrives while the world runs, so the stand is reopened only after that and finds
    // the new record.
    world.Seconds(1.2);
    Reopen();
  }

  static void Reopen() {
    // Off and on again makes the stand apply its record anew, after which the panel is drawn from
    // the stand.
    Stand().SetEnabled(false);
    Stand().SetEnabled(true);
    Panel().UpdateUI();
  }
};

TEST_F(Stands, AStandGoesWhereItsRecordSaysAndShowsItsItem) {
  // Three kinds of bad properties: no JSON at all, a JSON string whose content breaks off, and one
  // that holds a list instead of an object. After each of them the stand is still at the 9, 9, 9
  // of the scene.
  for (const auto* unreadable : {"x", R"("{")", R"("[]")"}) List(kAda, 5, 0, unreadable);
  EXPECT_EQ(Stand().GetTransform().Position(), Vector3(9, 9, 9));
  // The properties are JSON inside a JSON string, hence the double escaping. The rotation gives
  // only w, and the position is applied all the same.
  List(kAda, 5, 0, R"("{\"position\":{\"x\":1,\"y\":2,\"z\":3},\"rotation\":{\"w\":1}}")");
  EXPECT_EQ(Stand().GetTransform().Position(), Vector3(1, 2, 3));

  const auto& display = Stand().standNFT->GetTransform();
  // The width of 2 is kept and the height follows the picture: 4 by 2 gives 2 * 2 / 4 = 1, and 2
  // by 4 gives 2 * 4 / 2 = 4. The 9 from the scene is replaced.
  EXPECT_TRUE(Until([&] { return display.LocalScale() == Vector3(2, 1, 1); }));
  Panel().SetNFTItemName("Tall");
  Panel().ApplyNFTNameToStand();
  EXPECT_TRUE(Until([&] { return display.LocalScale() == Vector3(2, 4, 1); }));
  // No item has this name. The line that is logged still gives the 5 of the record beside the name
  // that wasn't found.
  Panel().SetNFTItemName("Round");
  Panel().ApplyNFTNameToStand();
  EXPECT_THAT(world.lines.Texts(),
              Contains("[StandNFT] couldn't find item to display id:5 name:Round"));
}

TEST_F(Stands, OnlyItsOwnerChangesIt) {
  // Tries each way of changing the stand and returns what was posted. Price and properties are
  // joined, as each request is expected to carry just one of them.
  const auto change = [this] {
    Panel().UpdateRentPrice("5");
    Panel().UpdateRentPrice("7");
    Stand().GetTransform().SetPosition({4, 0, 0});
    Stand().SaveProperties();
    Panel().Deactivate();
    world.Frames(3);
    std::vector<std::string> sent;
    for (const auto& request : web.Requests()) {
      if (request.method != "POST") continue;
      sent.push_back(request.Form().Get("price") + request.Form().Get("properties"));
    }
    return sent;
  };
  // On a stranger's stand none of the acts sends anything, and the price isn't changed locally
  // either.
  List(kOther, 5);
  EXPECT_THAT(change(), ElementsAre());
  EXPECT_EQ(Stand().rentPrice(), 5);

  // Five acts make three requests: a price of 5 is what the stand has already, so only 7 is sent,
  // then the new place, and taking the stand off the market is sent as a price of 0. Setting the
  // position sends nothing until SaveProperties.
  List(kAda, 5);
  EXPECT_THAT(
      change(),
      ElementsAre("7", R"({"position":{"x":4,"y":0,"z":0},"rotation":{"x":0,"y":0,"z":0,"w":1}})",
                  "0"));
  Panel().Activate();
  EXPECT_THAT(Take(), ElementsAre("deactivated", "deactivated"));

  // The place is spoilt on purpose. No list is fetched in between, so the 4, 0, 0 and the inactive
  // state must come from the record as the client changed it after saving.
  Stand().GetTransform().SetPosition({});
  Reopen();
  EXPECT_EQ(Stand().GetTransform().Position(), Vector3(4, 0, 0));
  EXPECT_FALSE(Stand().isActive());

  // A refused price must not count as set, or the next try with the same 9 would be taken for no
  // change.
  web.Answer("POST /api/v1/stand/*", 503);
  Panel().UpdateRentPrice("9");
  world.Frames(3);
  EXPECT_THAT(Take(), ElementsAre("toast noanswer"));
  web.Answer("POST /api/v1/stand/*", "{}");
  for (int i = 0; i < 2; ++i) {
    Panel().UpdateRentPrice("9");
    world.Frames(3);
  }
  // The refused request is one and the first round of the loop is the other. The second round
  // sends nothing, because 9 is the price by then.
  EXPECT_EQ(std::ranges::count(web.Requests(), "stand_id=3&price=9", &engine::HttpRequest::body),
            2);
}

TEST_F(Stands, ARentLastsFromItsFirstToItsLastSecond) {
  List(kOther, 5, kThird);
  // Who is neither owner nor renter can't click the display while somebody else has the stand.
  EXPECT_FALSE(Find<engine::Collider>("Display").IsEnabled());
  // Both ends belong to the rent: at 12:00:00 it still holds, a second later it doesn't.
  const std::pair<std::chrono::seconds, bool> cases[] = {
      {10h - 1s, false}, {10h, true}, {12h, true}, {12h + 1s, false}};
  for (const auto& [time, isRented] : cases) {
    SetTime(time);
    Panel().Rent();
    // Rent says something at once when the stand is free and stays silent while it is rented, so
    // an empty list means rented.
    EXPECT_EQ(Take().empty(), isRented) << time.count();
  }
  // Three days at a price of 5 cost 15. Text that is no number leaves the last cost standing.
  Panel().UpdateRentDaysCost("3");
  Panel().UpdateRentDaysCost("many");
  EXPECT_EQ(Text("Cost"), "15");
}

TEST_F(Stands, ThePanelShowsEachWhatHeCanDo) {
  // The viewer is always kAda. A price of 0 means that the stand isn't for rent, and a present
  // renter takes the choice away from the owner too. Views come before buttons in the expected
  // text, in the order of the two loops below.
  const struct {
    int owner, price, renter;
    std::string seen;
  } cases[] = {{kAda, 5, 0, "SetPrice Owner "}, {kAda, 5, kOther, "Unavailable "},
               {kOther, 0, 0, "Unavailable "},  {kOther, 5, 0, "Rent "},
               {kOther, 5, kThird, "Look "},    {kOther, 5, kAda, "SetItem Renter "}};
  for (const auto& [owner, price, renter, expected] : cases) {
    List(owner, price, renter);
    std::string seen;
    for (const std::string view : {"Look", "Unavailable", "SetPrice", "Rent", "SetItem"}) {
      if (IsSeen(view)) seen += view + ' ';
    }
    for (const std::string button : {"Owner", "Renter"}) {
      if (Find<engine::Button>(button).interactable) seen += button + ' ';
    }
    EXPECT_EQ(seen, expected);
  }
  EXPECT_EQ(Panel().rentPriceInputField->Text(), "5");
}

TEST_F(CollectablesTest, ARowOfStandsIsHiddenUntilItHasItsItems) {
  auto& row = engine::SceneObject::Make("Row");
  auto& keeper = engine::SceneObject::Make("Keeper");
  // The keeper is off while its fields are filled, so that the upload first wakes with its row and
  // address in place.
  keeper.SetActive(false);
  auto& upload = keeper.Add<UploadStandId>();
  upload.NFTCollectionStands = &row;
  upload.urlJSON = "spaces/Hall/stands.json";
  keeper.SetActive(true);
  for (int i = 0; i < 3; ++i) {
    upload.standNFTs.emplace_back(&row.Add<StandNFT>());
    upload.standNFTs.back()->nftCollectionHolder = &world.Add<NFTCollectionBehaviour>();
  }
  const std::string own = content::AddressablesConfig::GetRemoteLoadPath() + "/" + upload.urlJSON;
  // An answer without a list of stands leaves the row hidden.
  web.Answer(own, R"({"message": "Gone"})");
  world.Frames(4);
  EXPECT_EQ(Asked(own), 1);
  EXPECT_FALSE(row.IsActive());

  web.Answer("/other.json", R"({"stands": [{"name": "a", "id": 11}, {"id": 12}]})");
  upload.SetIDsToStands("https://event.test/other.json");
  world.Frames(3);
  EXPECT_TRUE(row.IsActive());
  // The second record has no name and is used all the same. There are three stands for two
  // records, and the one left over has -1 for its item.
  EXPECT_EQ(upload.standNFTs[1]->collectionItemID, 12);
  EXPECT_EQ(upload.standNFTs[2]->collectionItemID, -1);
}

}  // namespace
}  // namespace zevrin::commerce::collectables

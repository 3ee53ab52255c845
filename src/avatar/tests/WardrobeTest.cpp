/*
 * Runs the wardrobe, its buttons, the naming of a player and the saving of an avatar against a
 * faked web. Events are wired to a diary, whose Take() hands over what was written since the last
 * call, so a test can compare what was announced and in which order. Answers are given before the
 * frames that need them, and some frames must pass before they take effect. Changes made directly
 * on the wardrobe show without a frame in between.
 */
#include "avatar/AvatarStateRequests.h"
#include "avatar/ZevButtonVariantBehaviour.h"
#include "avatar/ZevProfileWardrobeHandler.h"
#include "avatar/ZevWardrobeAPI.h"
#include "avatar/tests/FigureTest.h"
#include "engine/ui/Button.h"
#include "engine/web/FakeWeb.h"
#include "session/SessionTypes.h"
#include "session/ZevConfig.h"

namespace zevrin::avatar {
namespace {

using session::ZevConfig;
using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

struct WardrobeTest : FigureTest {
  WardrobeTest() {
    session::RegisterSessionTypes();
    diary = &world.Add<Diary>();
  }

  // The token is set before the profile because SetProfile tells its listeners at once: the last
  // step of GivesANameToWhoHasNone reads "Eve" with no frame in between.
  void SignIn(const std::string& name = "Ada", const std::string& email = "ada@home.test") {
    ZevConfig::ZevAuthorizationToken = "token-of-ada";
    ZevConfig::SetProfile({.user_id = 7, .name = name, .email = email});
  }

  /// A wardrobe with a hat, a cape and a crown; the crown is special.
  ZevWardrobeAPI& Open() {
    auto& wardrobe = world.Add<ZevWardrobeAPI>("Wardrobe");
    auto& panel = SceneObject::Make("Special Avatar Subtype Panel").GetTransform();
    for (const char* name : {"Hat", "Cape", "Crown"}) {
      // Comparing with a std::string compares the letters; two const char* would compare
      // addresses.
      const bool isSpecial = name == std::string("Crown");
      auto& item = SceneObject::Make(name, isSpecial ? &panel : nullptr);
      item.Add<Button>().OnClick.Wired().push_back({diary, "Write", name});
      wardrobe.gameObjectsList.push_back(&item);
    }
    wardrobe.onItemAdded.Wired().push_back({diary, "Write"});
    wardrobe.onItemsAvailabilityChanged.Wired().push_back({diary, "Write", "updated"});
    return wardrobe;
  }
  static std::string Shown(const ZevWardrobeAPI& wardrobe) {
    std::string names;
    for (const auto& item : wardrobe.gameObjectsList) names += item->IsActive() ? item->name : "";
    return names;
  }

  FakeWeb web;
  Ref<Diary> diary;
};

TEST_F(WardrobeTest, ShowsWhatThePlayerOwns) {
  // The catalog turns ids into titles: 7 is the hat, 8 the crown, and the cape has no entry. The
  // backpack also holds 9, which the catalog lacks; it is reported and skipped, and 7 and 8 still
  // count.
  web.Answer("GET /api/v1/catalog",
             R"({"data": [{"id": 7, "title": "Hat"}, {"id": 8, "title": "Crown"}]})");
  web.Answer("GET /api/v1/backpack-common",
             R"({"data": [{"catalog_id": 9}, {"catalog_id": 7}, {"catalog_id": 8}]})");
  // A bare plus in a query can be read as a space, so the address must go out with %2B for it and
  // %40 for the at sign.
  SignIn("Ada", "ada+1@home.test");
  auto& wardrobe = Open();
  world.Frames();
  EXPECT_EQ(Shown(wardrobe), "") << "until the answer is there";
  diary->Take();
  world.Frames(5);
  EXPECT_EQ(Shown(wardrobe), "HatCrown");
  // Names come from onItemAdded and from clicks on an item's button. The crown's second entry is
  // such a click; the hat, outside the special panel, gets none.
  EXPECT_THAT(diary->Take(), ElementsAre("Hat", "Crown", "Crown", "updated"))
      << "the crown is worn";
  EXPECT_THAT(world.lines.Texts(),
              Contains("[ZevWardrobeAPI] Item.id '9' is not found in itemsIDs"));
  ASSERT_EQ(web.Requests().size(), 2u);
  EXPECT_THAT(web.Requests()[1].address, HasSubstr("?email=ada%2B1%40home.test"));

  // The hat is owned already, so this makes two entries. The first removal leaves one and the hat
  // stays; the second leaves none and hides it.
  wardrobe.SetItemAvailable("Hat");
  wardrobe.SetItemUnavailable("Hat");
  EXPECT_TRUE(ZevWardrobeAPI::IsItemAvailable("Hat")) << "it was there twice";
  wardrobe.SetItemUnavailable("Hat");
  EXPECT_EQ(Shown(wardrobe), "Crown");
  wardrobe.SetAllItemsAvailable();
  EXPECT_EQ(Shown(wardrobe), "HatCapeCrown");
}

TEST_F(WardrobeTest, BearsABackendThatFails) {
  SignIn();
  const struct {
    const char* catalog;
    // This text is looked for in the log and also picks the expected count: an id given twice
    // still leaves one item, the other answers leave none.
    const char* complaint;
  } cases[] = {{R"({"data": [{"id": 7, "title": "Hat"}, {"id": 7, "title": "Cap"}]})", "twice"},
               {R"({"data": null})", "no data"},
               {"oops", "catalog"}};
  web.Answer("GET /api/v1/backpack-common", R"({"data": [{"catalog_id": 7}]})");
  for (const auto& each : cases) {
    web.Answer("GET /api/v1/catalog", each.catalog);
    auto& wardrobe = Open();
    world.Frames(5);
    EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr(each.complaint)));
    EXPECT_EQ(wardrobe.availableItems.size(), each.complaint == std::string("twice") ? 1u : 0u);
    // The wardrobe goes at once, so that the next Open() does not meet an instance that already
    // exists.
    DestroyNow(&wardrobe.Owner());
  }
  web.Answer("GET /api/v1/catalog", 404);
  Open();
  world.Frames(5);
  EXPECT_THAT(world.lines.Texts(),
              Contains(HasSubstr("/api/v1/catalog: HTTP Error: HTTP/1.1 404")));
}

TEST_F(WardrobeTest, StaysShutForStrangersAndThereIsOnlyOne) {
  auto& wardrobe = Open();
  wardrobe.availableItems = {"Cape"};
  world.Frames(3);
  EXPECT_EQ(Shown(wardrobe), "Cape");
  EXPECT_THAT(web.Requests(), IsEmpty());
  world.Add<ZevWardrobeAPI>("Second");
  EXPECT_THAT(world.lines.Texts(), Contains("Second (ZevWardrobeAPI) instance already exists!"));
  EXPECT_EQ(ZevWardrobeAPI::instance, &wardrobe);
}

TEST_F(WardrobeTest, AButtonCanBeUsedWhileItsThingIsOwned) {
  auto& wardrobe = Open();
  wardrobe.SetItemAvailable("Hat");
  auto &hat = world.Add<Button>(), &cape = world.Add<Button>();
  hat.Owner().Add<ZevButtonVariantBehaviour>().zevButtonID = "Hat";
  cape.Owner().Add<ZevButtonVariantBehaviour>().zevButtonID = "Cape";
  world.Frames();
  EXPECT_TRUE(hat.interactable);
  EXPECT_FALSE(cape.interactable);
  wardrobe.SetItemAvailable("Cape");
  wardrobe.SetItemUnavailable("Hat");
  EXPECT_FALSE(hat.interactable);
  EXPECT_TRUE(cape.interactable);
}

TEST_F(WardrobeTest, GivesANameToWhoHasNone) {
  auto& object = SceneObject::Make("Name");
  // Kept inactive until requests and event are wired, so that the handler is not enabled with
  // empty references.
  object.SetActive(false);
  auto& handler = object.Add<ZevProfileWardrobeHandler>();
  handler.getProfileApiRequest = &object.Add<session::GetProfileApiRequest>();
  handler.patchProfileApiRequest = &object.Add<session::PatchProfileApiRequest>();
  handler.OnPublicNameSet.Wired().push_back({diary, "Write"});
  object.SetActive(true);
  const struct {
    const char* name;
    const char* email;
    const char* shown;
    bool isSaved;
  } cases[] = {{"Ada", "a@home.test", "Ada", false},
               {"", "bob@home.test", "bob", true},
               {"", "carol", "carol", true},
               {"", "", "", false}};
  for (const auto& each : cases) {
    web.Answer("GET /api/v1/profile", R"({"data": {"user_id": 1, "name": ")" +
                                          std::string(each.name) + R"(", "email": ")" + each.email +
                                          "\"}}");
    // Requests pile up over the cases, so the count is relative: one for reading the profile, one
    // more where a name is saved.
    const std::size_t asked = web.Requests().size();
    handler.getProfileApiRequest->Send();
    world.Frames(4);
    EXPECT_THAT(diary->Take(), ElementsAre(each.shown));
    ASSERT_EQ(web.Requests().size(), asked + (each.isSaved ? 2 : 1)) << each.email;
    if (!each.isSaved) continue;
    EXPECT_EQ(web.Requests().back().Form().Get("name"), each.shown);
  }
  SignIn("Eve");
  EXPECT_THAT(diary->Take(), ElementsAre("Eve"));
}

TEST_F(WardrobeTest, SavesTheAvatarAsItIs) {
  auto& avatar = world.Add<AvatarCustomizationAPI>();
  avatar.loadOnStart = false;
  avatar.BodyVariant.Set(1);
  auto& post = world.Add<PostAvatarApiRequest>();
  post.avatarCustomizationAPI = &avatar;
  post.Send();
  world.Frames(2);
  EXPECT_EQ(post.AvatarSettings, R"({"Body":1,"BodS":0,"RPM":"","RPM1":"","RPM2":"","RPM3":"",)"
                                 R"("RPM4":"","RPM5":""})");
  ASSERT_EQ(web.Requests().size(), 1u);
  // Decoded, this piece reads {"Body":1, and so the JSON above travels in the query.
  EXPECT_THAT(web.Requests()[0].address, HasSubstr("set?data_state=%7B%22Body%22%3A1%2C"));
}

}  // namespace
}  // namespace zevrin::avatar

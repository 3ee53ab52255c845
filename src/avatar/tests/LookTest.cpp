/*
 * Dresses avatars from web answers, both those of others through a link and one's own through the
 * account. A fake web holds the answers, and the tests let frames or seconds pass so that requests
 * and retries can run. Whatever goes wrong must end in a defined look: the loader falls back to
 * variant 0, while the keeper holds on to what it has and asks again.
 */
#include "avatar/AvatarLoader.h"
#include "avatar/LookKeeper.h"
#include "avatar/tests/FigureTest.h"
#include "engine/web/FakeWeb.h"
#include "session/Environment.h"
#include "session/ZevConfig.h"

namespace zevrin::avatar {
namespace {

using session::ZevConfig;

struct LookTest : FigureTest {
  FakeWeb web;
};

TEST_F(LookTest, OthersAreDressedAsTheirLinkSays) {
  auto& hats = world.Add<VariantSelector>("Hats");
  for (const char* hat : {"None", "Cap", "Crown"}) SceneObject::Make(hat, &hats.GetTransform());
  auto& loader = world.Add<AvatarLoader>();
  loader.parts = {{"Hat", &hats}};
  // No part is called Wings, and the rest of the answer must still count.
  web.Answer("http://a.test/good", R"({"data": {"Hat": 2, "Wings": 7}})");
  web.Answer("http://a.test/odd", R"({"data": {"Hat": "tall"}})");
  web.Answer("http://a.test/cut", "{\"data\"");
  // Well-formed and with a valid Hat, so nothing but its length can be the reason to refuse it.
  // The file link below likewise has a good answer and fails by its kind.
  web.Answer("http://a.test/long", R"({"data": {"Hat": 2, ")" + std::string(5000, 'x') + "\": 1}}");
  web.Answer("file:///look", R"({"data": {"Hat": 2}})");
  for (const char* bad : {"http://a.test/odd", "http://a.test/cut", "http://a.test/long",
                          "http://a.test/nothing", "file:///look", "", "Hat"}) {
    // Putting the crown on first makes the fall back to 0 visible. Otherwise a 0 left from the
    // round before would pass.
    loader.avatarUrl = "http://a.test/good";
    loader.Load();
    world.Frames(3);
    EXPECT_EQ(hats.SelectedVariant(), 2);
    loader.avatarUrl = bad;
    loader.Load();
    world.Frames(3);
    EXPECT_EQ(hats.SelectedVariant(), 0) << bad;
  }
  web.Answer("GET " + session::ApiUrl("/looks/7"), R"({"data": {"Hat": 1}})");
  loader.avatarUrl = "/looks/7";
  loader.Load();
  world.Frames(3);
  EXPECT_EQ(hats.SelectedVariant(), 1) << "a link without a machine leads to the backend";
}

TEST_F(LookTest, WhatSomebodyWearsIsKeptWithHisAccount) {
  auto& hat = Assets::Make<SharedInt>("Hat");
  auto& link = Assets::Make<SharedText>("Link");
  auto& object = SceneObject::Make("Keeper");
  // Inactive until parts and link are set, so the keeper doesn't start without them.
  object.SetActive(false);
  auto& keeper = object.Add<LookKeeper>();
  keeper.parts = {{"Hat", &hat}};
  keeper.link = &link;
  object.SetActive(true);

  web.Answer("GET /api/v1/avatar/look", 502);
  ZevConfig::SetProfile({.user_id = 7});
  world.Frames(3);
  EXPECT_EQ(hat.Get(), 0);
  web.Answer("GET /api/v1/avatar/look", R"({"data": {"look": {"Hat": 2}, "link": "http://a/2"}})");
  world.Seconds(6);
  EXPECT_EQ(hat.Get(), 2);
  EXPECT_EQ(link.Get(), "http://a/2");

  web.Answer("POST /api/v1/avatar/look", R"({"data": {"look": {"Hat": 1}, "link": "http://a/1"}})");
  hat.Set(3);
  hat.Set(1);
  world.Seconds(1);
  // The failed GET, the repeated GET and one POST. Hat went to 3 and 1 before a frame ran, so just
  // the last value is sent, and taking in the loaded look sent nothing back.
  ASSERT_EQ(web.Requests().size(), 3u) << "once for both";
  EXPECT_EQ(web.Requests()[2].Form().Get("look"), R"({"Hat":1})");
  EXPECT_EQ(link.Get(), "http://a/1");

  web.Answer("POST /api/v1/avatar/look", "<html>");
  hat.Set(2);
  world.Seconds(1);
  EXPECT_EQ(link.Get(), "http://a/1");
  web.Answer("POST /api/v1/avatar/look", R"({"data": {"look": {"Hat": 2}, "link": "http://a/2"}})");
  world.Seconds(6);
  EXPECT_EQ(link.Get(), "http://a/2") << "it tries again";

  ZevConfig::SetProfile({});
  EXPECT_EQ(hat.Get(), 0) << "the next person isn't he";
  EXPECT_EQ(link.Get(), "");
}

}  // namespace
}  // namespace zevrin::avatar

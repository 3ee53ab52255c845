#include <gmock/gmock.h>

#include "avatar/AvatarStateKeeper.h"
#include "avatar/AvatarTypes.h"
#include "avatar/ZevAvatarApiRequestHandler.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneFile.h"
#include "engine/testing/TestWorld.h"
#include "engine/web/FakeWeb.h"
#include "session/SessionTypes.h"
#include "session/ZevConfig.h"
#include "ui/UiTypes.h"

namespace zevrin::avatar {
namespace {

using namespace engine;
using session::ZevConfig;
using testing::ElementsAre, testing::IsEmpty;

std::string TextOf(const AvatarValues& state) {
  return WriteJson(ToJson(state));
}

/// The program's own object that keeps the avatar.
struct AvatarStateTest : testing::Test {
  AvatarStateTest() {
    ui::RegisterUiTypes();
    session::RegisterSessionTypes();
    RegisterAvatarTypes();
    Assets::AddFolder(ASSETS);
    avatar = Copy(*Template("templates/AvatarState")).Get<AvatarCustomizationAPI>();
    web.Answer("POST /api/v1/avatar/state/set", [this](const HttpRequest& request) {
      posted.push_back(request.Query().Get("data_state"));
      return "{}";
    });
    world.Frames();
  }

  void Keeps(const std::optional<AvatarValues>& state) {
    web.Answer("GET /api/v1/avatar/state/get",
               R"({"data": {"data_state": )" + (state ? TextOf(*state) : "null") + "}}");
  }
  void SignIn(int user) {
    ZevConfig::SetProfile({.user_id = user});
    world.Frames(3);
  }
  /// What is posted when he closes the panel with that body.
  std::vector<std::string> Choose(int body) {
    avatar->BodyVariant.Set(body);
    Assets::Load<SharedEvent>("events/ClothesChosen")->Raise();
    world.Frames(6);
    return std::exchange(posted, {});
  }

  TestWorld world;
  FakeWeb web;
  Ref<AvatarCustomizationAPI> avatar;
  std::vector<std::string> posted;
};

TEST_F(AvatarStateTest, TheModelInUseIsKeptAmongTheSavedOnes) {
  struct Counter : Component {
    int count = 0;
    void Count() { ++count; }
  };
  auto& filled = world.Add<Counter>();
  avatar->Owner().Get<ZevAvatarApiRequestHandler>()->OnEverythingFilled.Add(&filled,
                                                                            &Counter::Count);
  const struct {
    const char* what;
    AvatarValues kept, taken;
  } cases[] = {
      {"saved nowhere", {0, 0, "L", "a", "", "c"}, {2, 0, "L", "a", "L", "c"}},
      {"saved already", {2, 0, "L", "", "L"}, {2, 0, "L", "", "L"}},
      {"the last place", {2, 0, "L", "a", "b", "c", "d"}, {2, 0, "L", "a", "b", "c", "d", "L"}},
      {"no place", {2, 0, "M", "a", "b", "c", "d", "e"}, {2, 0, "M", "a", "b", "c", "d", "e"}}};
  for (const auto& each : cases) {
    Keeps(each.kept);
    SignIn(7);
    EXPECT_EQ(TextOf(AvatarValues::Of(*avatar)), TextOf(each.taken)) << each.what;
    EXPECT_EQ(Preferences::Text("ReadyPlayerMeURL"), each.kept.RPM);
    EXPECT_EQ(std::exchange(filled.count, 0), 1);
  }
}

TEST_F(AvatarStateTest, AChoiceIsSavedWithoutLosingTheSavedLinks) {
  Keeps({{2, 0, "L", "a"}});
  SignIn(7);
  EXPECT_THAT(Choose(2), ElementsAre(TextOf({2, 0, "L", "a", "L"})));
  EXPECT_THAT(Choose(1), ElementsAre(TextOf({1, 0, "", "a", "L"})));
  EXPECT_EQ(Preferences::Int("BodyVariant"), 1);

  Keeps({{1, 3, "", "", "b"}});
  SignIn(8);
  EXPECT_THAT(Choose(0), ElementsAre(TextOf({0, 3, "", "", "b"})));
}

TEST_F(AvatarStateTest, NothingIsSavedBeforeTheStateHasBeenRead) {
  web.Answer("GET /api/v1/avatar/state/get", 503);
  SignIn(7);
  EXPECT_THAT(Choose(1), IsEmpty());
  Keeps({{0, 0, "", "a"}});
  EXPECT_THAT(Choose(1), ElementsAre(TextOf({1, 0, "", "a"}))) << "his choice has waited";

  web.Answer("GET /api/v1/avatar/state/get", 503);
  SignIn(8);
  Keeps({{1, 0}});
  EXPECT_THAT(Choose(0), IsEmpty()) << "he has chosen nothing";
  EXPECT_EQ(avatar->BodyVariant.Get(), 1);
}

TEST_F(AvatarStateTest, TheNextPersonGetsNothingOfTheLastOne) {
  Keeps({{2, 0, "L", "a"}});
  SignIn(7);
  Keeps({});
  SignIn(0);
  EXPECT_EQ(avatar->BodyVariant.Get(), 0);
  EXPECT_THAT(Choose(0), IsEmpty());
  SignIn(8);
  EXPECT_THAT(Choose(1), ElementsAre(TextOf({1, 0})));
}

}  // namespace
}  // namespace zevrin::avatar

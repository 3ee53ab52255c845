/*
 * Tests the basic course of a Meeting: an object added in one scene appears in the other with its
 * state, follows changes and goes when it is destroyed or its client leaves. Each test adds guests
 * on one side and waits with Until for the other side to show them. NamesIn turns a scene into a
 * list of names, so that order and parents can be compared at once.
 */
#include "quellin/bridge/tests/Meeting.h"

namespace quellin::bridge {
namespace {

using testing::ElementsAre, testing::IsEmpty;

// Only the direct parent is put in front, as in Ann/Hat; a parent must have a badge itself.
std::vector<std::string> NamesIn(const Meeting::Side& side) {
  std::vector<std::string> names;
  for (const Badge* badge : side.Badges()) {
    const auto* parent = badge->GetTransform().Parent();
    names.push_back((parent ? parent->Owner().Get<Badge>()->name + "/" : "") + badge->name);
  }
  return names;
}

TEST(Meeting, AnObjectOfOneSceneIsInTheOtherAsLongAsItLives) {
  Meeting meeting;
  Badge& ann = meeting.Add(meeting.here, "Ann");
  ann.GetTransform().SetPosition({1, 2, 3});
  ASSERT_TRUE(meeting.Until([&] { return !meeting.there.Badges().empty(); }));
  // A reference rather than a pointer, because it is read again after the object has been
  // destroyed.
  const engine::Ref<Badge> other = meeting.there.Badges().front();
  EXPECT_TRUE(meeting.Until([&] { return other->name == "Ann"; }));
  EXPECT_EQ(other->GetTransform().Position(), engine::Vector3(1, 2, 3));
  EXPECT_FALSE(other->Sync().HasStateAuthority());

  ann.size = 7;
  EXPECT_TRUE(meeting.Until([&] { return other->size == 7; }));
  engine::Destroy(&ann.Owner());
  EXPECT_TRUE(meeting.Until([&] { return !other; }));
  EXPECT_THAT(meeting.lines.Texts(), IsEmpty());
}

TEST(Meeting, WhoBringsMassesOfObjectsIsLeftOutAndNobodyElse) {
  Meeting meeting;
  auto& config = *engine::Template("templates/Guest")->Get<QuellinSync>()->quellinSyncConfig;
  // Set on the shared config before anybody enters, so it applies to the four sides made below.
  config.mostPerClient = 2;
  const auto enter = [&](const std::string& name) {
    const auto side = meeting.MakeSide(
        name, [](QuellinBridge& bridge) { bridge.enableClientConnections = true; });
    side.bridge->Connect(meeting.room);
    EXPECT_TRUE(meeting.Until([&] { return side.bridge->IsConnected(); }));
    meeting.Add(side, name);
    meeting.Pass(30);
    return side;
  };
  const auto ann = enter("Ann"), crook = enter("Crook");
  for (int i = 0; i < 100; ++i) meeting.Add(crook, "One of a hundred");
  meeting.Pass(3 * 60);
  const auto ben = enter("Ben"), eve = enter("Eve");
  meeting.Pass(3 * 60);
  for (const auto& side : {ann, ben, eve}) {
    std::vector<std::string> names;
    for (const Badge* badge : side.Badges()) names.push_back(badge->name);
    EXPECT_THAT(names, testing::IsSupersetOf({"Ann", "Ben", "Crook", "Eve"}));
    EXPECT_LT(names.size(), 40u);
  }
  // Ann, Ben and Eve have one each and Crook 101, which makes 104. This side has client
  // connections turned off and therefore gets them all.
  EXPECT_EQ(meeting.here.Badges().size(), 104u) << "it isn't told who is there";
  // Three lines, one for each of Ann, Ben and Eve, who are the ones leaving objects out.
  EXPECT_THAT(meeting.lines.Texts(),
              testing::Contains(testing::HasSubstr("far more objects than people do")).Times(3));
}

TEST(Meeting, ChildrenComeAfterTheirParentsAndGoWithThem) {
  Meeting meeting;
  Badge& ann = meeting.Add(meeting.here, "Ann");
  meeting.Add(meeting.here, "Hat", &ann.GetTransform());
  EXPECT_TRUE(meeting.Until([&] { return NamesIn(meeting.there) == NamesIn(meeting.here); }));
  EXPECT_THAT(NamesIn(meeting.there), ElementsAre("Ann", "Ann/Hat"));
  engine::Destroy(&ann.Owner());
  EXPECT_TRUE(meeting.Until([&] { return meeting.there.Badges().empty(); }));
}

TEST(Meeting, WhoLeavesTakesHisObjectsAlongAndFindsAllWhenHeComesBack) {
  Meeting meeting;
  meeting.Add(meeting.here, "Ann");
  meeting.Add(meeting.there, "Ben");
  EXPECT_TRUE(meeting.Until(
      [&] { return meeting.here.Badges().size() == 2 && meeting.there.Badges().size() == 2; }));
  meeting.here.bridge->Disconnect();
  EXPECT_TRUE(meeting.Until(
      [&] { return meeting.here.Badges().size() == 1 && meeting.there.Badges().size() == 1; }));
  EXPECT_THAT(NamesIn(meeting.here), ElementsAre("Ann"));
  EXPECT_THAT(NamesIn(meeting.there), ElementsAre("Ben"));
  meeting.here.bridge->Client()->Reconnect();
  // Both scenes list their own guest first, since the other one is made anew after the return.
  EXPECT_TRUE(meeting.Until([&] {
    return NamesIn(meeting.here) == std::vector<std::string>{"Ann", "Ben"};
  }));
  EXPECT_TRUE(meeting.Until([&] {
    return NamesIn(meeting.there) == std::vector<std::string>{"Ben", "Ann"};
  }));
}

}  // namespace
}  // namespace quellin::bridge

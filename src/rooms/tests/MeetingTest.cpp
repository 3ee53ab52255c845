#include "rooms/tests/Meeting.h"

#include "engine/ui/Label.h"
#include "player/GlidelCapsulePawn.h"
#include "rooms/Chat.h"
#include "rooms/QuellinPlayerSync.h"
#include "rooms/ZevChatGui.h"

namespace zevrin::rooms {
namespace {

using testing::ElementsAre;

TEST(Meeting, TheFirstMakesTheRoomOfTheSpaceAndTheSecondJoinsIt) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  EXPECT_THAT(ann.launcher->currentRoomName(), testing::StartsWith("Rooftop_X"));
  EXPECT_EQ(ben.launcher->currentRoomData().uniqueId, ann.launcher->currentRoomData().uniqueId);

  ASSERT_TRUE(ann.Sees("Ben"));
  ASSERT_TRUE(ben.Sees("Ann"));
  auto& seen = *ben.Sees("Ann");
  EXPECT_EQ(seen.Owner().name, "Ann");
  EXPECT_EQ(seen.GetTransform().Find("Name")->Owner().Get<engine::Label>()->text, "Ann");
}

void ExpectThatOthersSeeHowSomebodyWalks() {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  auto& pawn = *ann.avatar->Owner().Get<player::GlidelCapsulePawn>();
  pawn.SetKinematic(true);
  auto& place = pawn.GetTransform();
  const auto& seen = engine::Ref(ben.Sees("Ann"))->GetTransform();
  for (int step = 0; step < 120; ++step) {
    place.SetPosition({step / 60.0f, 0, 0});
    meeting.Pass(1 / 60.0);
    const float behind = place.Position().x - seen.Position().x;
    ASSERT_THAT(behind, testing::AllOf(testing::Ge(0), testing::Le(0.4))) << "in step " << step;
  }
  pawn.SetLookRotation(engine::Quaternion::Euler(0, 90, 0));
  meeting.Pass(1);
  EXPECT_LT(engine::Distance(seen.Position(), place.Position()), 0.01);
  const auto look = seen.Owner().Get<player::GlidelCapsulePawn>()->LookRotation();
  EXPECT_LT(engine::Angle(look, pawn.LookRotation()), 1);
}

TEST(Meeting, OthersSeeHowSomebodyWalks) {
  ExpectThatOthersSeeHowSomebodyWalks();
}

TEST(Meeting, OthersSeeHowSomebodyWalksByInputFrames) {
  Meeting::RegisterTypes();
  auto& avatar = *engine::Template("templates/Avatar");
  avatar.Add<QuellinPlayerSync>().controlledPawn = avatar.Get<player::AbstractPawn>();
  auto& bindings = avatar.Get<quellin::sync::QuellinSync>()->bindings;
  for (auto& binding : std::span(bindings).first(4)) {  // where it is, looks and goes
    binding.predictionMode = quellin::bindings::PredictionMode::Always;
  }
  ExpectThatOthersSeeHowSomebodyWalks();
}

TEST(Meeting, LinesOfTheChatReachTheOthersOnce) {
  Meeting meeting;
  meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  ben.avatar->Owner().Get<Chat>()->SetEnabled(false);  // the window belongs to Ann
  ZevChatGui::OnUserMessageSent.Raise("Grüß Gott, мир, 世界");
  meeting.Pass(0.5);
  const std::string line = "Ann: Grüß Gott, мир, 世界";
  EXPECT_THAT(ZevChatGui::messages, ElementsAre(line, line));  // hers and his
}

TEST(Meeting, OnlyModeratorsMuteAndRemove) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  const auto eve = meeting.Enter("Eve");
  ann.avatar->SetModeratorRights(true);
  meeting.Pass(0.5);

  eve.Sees("Ben")->Mute(true);
  eve.Sees("Ben")->Kick();
  ann.Sees("Eve")->Mute(true);
  meeting.Pass(0.5);
  EXPECT_FALSE(ben.avatar->isMuted);
  EXPECT_TRUE(ben.bridge->IsConnected());
  EXPECT_TRUE(eve.avatar->isMuted);
  EXPECT_TRUE(ben.Sees("Eve")->isMuted);

  eve.avatar->SetModeratorRights(true);
  meeting.Pass(0.5);
  ann.Sees("Eve")->Kick();
  ann.Sees("Ben")->Kick();
  meeting.Pass(1);
  EXPECT_TRUE(eve.bridge->IsConnected());
  EXPECT_FALSE(ben.bridge->IsConnected());
  EXPECT_FALSE(ann.Sees("Ben"));
}

}  // namespace
}  // namespace zevrin::rooms
